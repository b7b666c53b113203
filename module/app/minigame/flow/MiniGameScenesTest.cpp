/*
 * Drives the small games' scenes from link to home against a simulated shell and content server.
 * The fixture starts the app and publishes two games with the same bundle. Follow opens a link,
 * answers the popups on the way and returns the scene it ends in, leaving their texts in asked.
 * The tests then check stored version, orientation, frame rate and messages for the good path, a
 * refusal, a full phone and a missing server.
 */
#include <gtest/gtest.h>

#include "engine/assets/Bundle.h"
#include "engine/base/DiskRoom.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/device/Screen.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/Links.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/shell/Module.h"

namespace {

using Lines = std::vector<std::string>;
using engine::Orientation;

/// The module at home, and a content server whose games consist of one empty controller.
class MiniGameScenesTest : public testing::Test {
protected:
    MiniGameScenesTest() {
        engine::Screen::SetSize(750, 1624);
        // Set before the app starts up in the loop below, which gives up the wait only when the
        // application is initialized.
        world.shell.Answer("isNullContent", false);
        EXPECT_TRUE(world.RunUntil([] {
            return QuveloApplication::Instance() && QuveloApplication::Instance()->IsInitialized();
        }));
        QuveloService::hosts().CDN = "https://cdn.test";
        engine::BundleWriter writer;
        const std::string text = R"({"name": "Game"})";
        writer.Add("controller.template", std::vector<uint8_t>(text.begin(), text.end()));
        // What rounds to nothing isn't asked for.
        std::vector<uint8_t> noise(60'000);
        // Random bytes hardly compress, so the bundle stays near 60,000 bytes however it is
        // written.
        for (uint8_t& byte : noise) byte = uint8_t(engine::Random::Range(0, 256));
        writer.Add("noise.bytes", noise);
        std::vector<uint8_t> bundle = writer.Write("game");
        for (const char* game : {"game1", "game4"}) {
            // This text ends up in the preference MINIGAME-GAME4 and is compared there on the next
            // visit.
            Publish(game, "Version.json", "7");
            Publish(game, "game", std::string(bundle.begin(), bundle.end()));
            // Doubled braces come out as single ones. The size must be that of the published
            // bundle, since a file of another size counts as changed and is fetched again on the
            // next visit.
            Publish(
                game, "AssetVersion.json",
                engine::Format(R"({{"data":[{{"fileName":"{0}/prefab/controller",)"
                               R"("bundleName":"game","assetName":"controller","size":{1}}}]}})",
                               game, bundle.size()));
        }
    }
    void Publish(const std::string& game, const std::string& file, const std::string& text) {
        world.http.Answer("https://cdn.test/assets/common/minigame/" + game + "/android/" + file,
                          text);
    }
    static std::string Scene() { return engine::Scenes::Active().Name(); }
    /// Follows the link and answers what the user is asked, until a scene is reached that isn't the way.
    std::string Follow(const std::string& link, bool agrees = true) {
        asked.clear();
        Links::OpenWithUrl(link, true);
        // Waits for the loading scene first. On a second visit the game's scene is still active,
        // and the loop below would otherwise end at once.
        EXPECT_TRUE(world.RunUntil([] { return Scene() == "minigameload"; }));
        EXPECT_TRUE(world.RunUntil([&] {
            Answer(agrees);
            return Scene() == "minigamemain" || Scene() == "home";
        }));
        world.Step();
        return Scene();
    }
    void Answer(bool agrees) {
        auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
        // A box is answered one step after it is first seen: the first call stores it in seen and
        // returns, and the next finds the same pointer and presses a button. A closing box is left
        // alone, so no question is recorded twice.
        bool isNew = std::exchange(seen, box) != box;
        if (!box || isNew || box->IsClosing()) return;
        asked.push_back(box->descriptionTextUI->text);
        agrees ? box->OnOk() : box->OnCancel();
    }

    engine::TestWorld world{ModuleOptions()};
    Lines asked;
    MessageBox* seen = nullptr;
};

TEST_F(MiniGameScenesTest, LeadsIntoTheGameAndHomeAgain) {
    // Read before the first visit, which sets it to 30.
    const int rate = engine::Screen::FrameRate();
    // A little over 60,000 bytes divided by 1,048,576 is about 0.057, which is shown as 0.06.
    const Lines question{"This needs 0.06 MB. Download it now?"};
    EXPECT_EQ(Follow("quvelo://minigameload:4", false), "home");
    EXPECT_EQ(asked, question);
    // A refusal returns before the version is stored, so the next visit asks the same question.
    EXPECT_EQ(NativePreference::GetString("MINIGAME-GAME4"), "");

    EXPECT_EQ(Follow("quvelo://minigameload:4"), "minigamemain");
    EXPECT_EQ(asked, question);
    EXPECT_EQ(NativePreference::GetString("MINIGAME-GAME4"), "7");
    EXPECT_TRUE(engine::Scenes::Find("Game"));
    EXPECT_EQ(engine::Screen::FrameRate(), 30);
    // A second link leads in anew, and keeps what was saved.
    EXPECT_EQ(Follow("quvelo://minigameload:4"), "minigamemain");
    // Version "7" is stored now and the bundle lies there in its full size, so there is nothing to
    // download or to ask.
    EXPECT_EQ(asked, Lines());
    // The refused visit has already led home once. Reading the calls here keeps that one out of
    // the count below.
    world.shell.Calls();
    Links::OpenWithUrl("quvelo://home", true);
    ASSERT_TRUE(world.RunUntil([] { return Scene() == "home"; }));
    // The home scene may be active before the settings are back, so a moment passes before they
    // are compared.
    world.Run(0.1);
    EXPECT_EQ(engine::Screen::FrameRate(), rate);
    EXPECT_EQ(
        std::ranges::count(world.shell.Calls(), "zombie.NativeProxyZombie.onReturnFromZombie()"),
        1);
}

TEST_F(MiniGameScenesTest, WithoutANumberTheGameIsPlayedWideAndThePhoneTurnsBack) {
    const engine::Vector2 size = QuveloScreen::Size();
    EXPECT_EQ(Follow("quvelo://minigameload"), "minigamemain");
    EXPECT_EQ(QuveloScreen::orientation(), Orientation::LandscapeLeft);
    // The base width of 750 becomes the height, and the ratio of 1624 to 750 gives the width.
    EXPECT_EQ(QuveloScreen::Size(), engine::Vector2(1624, 750));
    // Loads the way out directly, without a link home.
    engine::Scenes::Load("minigameunload");
    ASSERT_TRUE(world.RunUntil([] { return Scene() == "home"; }));
    world.Run(0.1);
    EXPECT_EQ(QuveloScreen::orientation(), Orientation::Portrait);
    EXPECT_EQ(QuveloScreen::Size(), size);
}

TEST_F(MiniGameScenesTest, WhoHasNoRoomForItReadsThatThePhoneIsFull) {
    // All that can be loaded again has gone already.
    engine::DiskRoom::Make(uint64_t(1) << 62);
    // Less than the bundle's 60,000 bytes, so the download fails for want of room and not for the
    // network.
    engine::detail::SetDiskRoom(50'000);
    world.Expect("the game's assets");
    EXPECT_EQ(Follow("quvelo://minigameload:4"), "home");
    EXPECT_EQ(asked.back(), "Your phone is full. Free up some space, then try again.");
    // The limit is global, so it must not stay for the tests that follow.
    engine::detail::SetDiskRoom(-1);
}

TEST_F(MiniGameScenesTest, WithoutTheContentServerTheUserIsToldAndComesHome) {
    // This covers the whole server, replacing what the constructor published. Either a 404 or an
    // empty body makes Ask return "", and CheckIfNeedUpdate then stops before it asks for the
    // list.
    world.http.Answer(
        "https://cdn.test",
        engine::HttpResponse{
            .status = 404, .failure = engine::HttpResponse::Failure::Status, .error = "404"});
    Publish("game4", "Version.json", "");
    world.Expect("Version.json");
    EXPECT_EQ(Follow("quvelo://minigameload:4"), "home");
    // One message and no question about a download, since the size is never learned.
    EXPECT_EQ(asked, Lines{"There is no connection. Please try again later."});
}

TEST_F(MiniGameScenesTest, ShowsTheAvatarWhileTheGameComes) {
    // The start doesn't wait for clothes for ever.
    ASSERT_TRUE(world.RunUntil([] { return !MainAvatar::MainContext()->IsContentLoading(); }, 60));
    world.shell.Answer("findContentJson", R"({"id":"POSE"})");
    // Requests stay unanswered from here, which keeps the loading scene on the screen until the
    // picture is taken.
    world.http.Hold();
    Links::OpenWithUrl("quvelo://minigameload:4", true);
    ASSERT_TRUE(world.RunUntil([this] { return !world.http.Requests().empty(); }));
    // Gives the loading view half a second to appear and settle before it is compared.
    world.Run(0.5);
    engine::ExpectReadable("Loading");
    engine::ExpectPicture(world.Picture(), "module/app/minigame/flow/pictures/Loading.png");
}

}  // namespace
