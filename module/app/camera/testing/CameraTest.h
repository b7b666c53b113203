/*
 * Sets up a signed-in user, the shell's answers and the server's answers before a test begins, so
 * that a camera can open and find its avatar. The shell answers either with a value or through a
 * listener passed along with the call, and the two ways must match what the caller expects.
 * Picture checks let loading finish first, then compare both orientations.
 */
#pragma once

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/testing/Pictures.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/studio/testing/AvatarTest.h"

/// A phone that allows everything, and knows a booth of one (VIDEOBOOTH_DANCE) and one of two (VIDEOBOOTH_TOGETHER). The
/// user is signed in, with an avatar called Mina.
class CameraTest : public AvatarTest {
protected:
    CameraTest() {
        world.shell.Answer("checkPermission", "ALLOWED");
        Tell("requestPermission", "onPermission", [](auto) { return std::string("ALLOWED"); });
        Tell("onFindBoothContentsJson", "onFindBoothContentsJson", FindBooths);
        QuveloRuntimeSettings::SetAuthToken("token");
        QuveloRuntimeSettings::Active().APIHost = "https://api";
        // Id and name are the same as in the friends' answer below, so the user's own character is
        // found there.
        QuveloUserInfo::Instance().characterId = "mina";
        QuveloUserInfo::Instance().name = "Mina";
        world.http.Answer("https://api/PhotoBoothFriendsRequest",
                          R"({"isSuccess":true,"myCharacters":
            [{"userId":"me","characterId":"mina","name":"Mina","isActive":true}]})");
        world.http.Answer("https://api/ActionRequest_v3", R"({"isSuccess":true})");
        world.http.Answer("https://api/FollowingBookmarkListRequest", R"({"isSuccess":true})");
        world.http.Answer(
            "https://api/FindCharacters",
            engine::Json::Object()
                .Set("isSuccess", true)
                .Set("characters", engine::Json::List().Add(engine::ToJson(Avatar().Metadata)))
                .Write());
    }

    using Values = std::span<const engine::ShellValue>;
    /// The shell's answer comes through the listener that the call passed.
    void Tell(const std::string& question, const std::string& answer,
              std::function<std::string(Values)> text) {
        world.shell.Answer(question, [answer, text = std::move(text)](Values values) {
            // The listener has to be the last argument. It is told within the call, whose own
            // result stays empty.
            values.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(answer,
                                                                                 {text(values)});
            return engine::ShellValue();
        });
    }
    /// For a moment, and until nothing is being loaded.
    void Wait() {
        // What one round sets off gets time in the next; 0.3 seconds pass in all.
        for (int i = 0; i < 3; ++i) {
            world.Run(0.1);
            world.Settle();
        }
    }
    /// Both orientations, against "pictures/Name.png" and "pictures/NameWide.png" in that folder.
    void ExpectPictures(const std::string& folder, const std::string& name) {
        // Wide first, so the screen is left upright.
        for (bool isUpright : {false, true}) {
            QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                                   : engine::Orientation::LandscapeLeft);
            Wait();
            engine::ExpectPicture(world.Picture(),
                                  folder + "/pictures/" + name + (isUpright ? ".png" : "Wide.png"));
        }
    }
    /// The same, then in every shape.
    void ExpectLook(const std::string& folder, const std::string& name) {
        ExpectPictures(folder, name);
        engine::ExpectFitsEveryPhone(world, name, [this](bool isUpright) { Turn(isUpright); });
    }

private:
    static std::string FindBooths(Values values) {
        std::vector<std::string> ids;
        // Needs at least one argument. If that is no list of texts, or an empty one, the whole
        // catalogue is returned.
        if (values[0].Kind() == engine::ShellKind::Texts)
            ids = values[0].To<std::vector<std::string>>();
        auto all = engine::Json::Parse(engine::Files::ReadText("host/catalogue.json").ValueOr(""));
        engine::Json found = engine::Json::List();
        for (const engine::Json& booth : (*all)["booths"]) {
            // Only the first id counts. One that the catalogue lacks gives an empty list, not an
            // error.
            if (ids.empty() || booth["id"].Text() == ids[0]) found.Add(booth);
        }
        return engine::Json::Object().Set("contents", found).Write();
    }
};
