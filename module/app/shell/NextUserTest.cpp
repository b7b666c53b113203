/*
 * Checks that nothing of earlier users shows once they have logged out. Phone starts the whole
 * module against faked servers and a faked shell, and gathers calls, requests and the texts on
 * screen as sorted lines. ToldOfDora lets a list of others use the phone before Dora and returns
 * the lines from her turn, and the test expects the same lines with and without those others.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <regex>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/shell/Module.h"

namespace {

using Lines = std::vector<std::string>;

/// What the module tells servers and shell while one user after the other has the phone.
class Phone {
public:
    Phone() {
        world.http.Answer("", R"({"isSuccess":true})");
        world.shell.Answer("canPlay", true);
        world.shell.Answer("canAttendance", false);
        // The calls below need an initialized application to receive them.
        world.RunUntil([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        });
        Call("service.NativeProxyServiceHandler.setCoreHost", "https://core.test");
        LogOut();
    }
    template <typename... Values>
    void Call(const std::string& method, const Values&... values) {
        world.shell.CallModule(method, values...);
    }
    /// Since the last time, and what was seen. In no order: other threads load things.
    Lines Told() {
        Lines told = world.shell.Calls();
        // Durations differ from run to run, so their numbers are cut out: `ms\":153` becomes `ms`.
        // The backslash is there because this JSON stands inside a string of another.
        for (std::string& call : told)
            call = std::regex_replace(call, std::regex(R"(ms\\":\d+)"), "ms");
        // `heard_` stays where the last call stopped, so a request is told once.
        for (; heard_ < world.http.Requests().size(); ++heard_) {
            const engine::HttpRequest& request = world.http.Requests()[heard_];
            told.push_back(request.method + " " + request.url);
            for (const auto& [name, value] : request.headers)
                told.back() += " " + name + "=" + value;
        }
        std::ranges::move(std::exchange(seen_, {}), std::back_inserter(told));
        std::ranges::sort(told);
        return told;
    }
    /// Signs in, looks at everything that the home has, and goes to that place.
    void Use(const std::string& id, const std::string& more, const std::string& place) {
        Call("service.NativeProxyServiceHandler.setAuthToken", id + "'s");
        // `more` goes in right after the name and so has to be empty or begin with a comma, as
        // `allFields` does.
        Call("service.NativeProxyServiceHandler.setAccountUser",
             R"({"user":{"userId":")" + id + R"(","name":")" + id + "\"" + more + "}}");
        world.Run(0.5);
        // A song left by the user before would show here. Then this user leaves one of their own,
        // for the next to trip over.
        EXPECT_EQ(NativePreference::GetString("song"), "");
        NativePreference::SetString("song", id);
        seen_.push_back(MainAvatar::MainContext()->Metadata.ToJSON());
        Call("play.NativeProxyPlayHandler.open", true);
        Look();
        Call("emoji.NativeProxyEmojiHandler.open");
        Look();
        Call("scene.NativeProxySchemeSceneHandler.open", "quvelo://" + place);
        world.Run(2);
    }
    void LogOut() {
        Call("service.NativeProxyServiceHandler.logout");
        // The home scene alone isn't enough: a scene change still waiting would lead away from it
        // again.
        EXPECT_TRUE(world.RunUntil([] {
            return engine::Scenes::Active().Name() == "home" && SceneChange::Next().empty();
        }));
        world.Run(1);
    }

    engine::TestWorld world{ModuleOptions()};

private:
    void Look() {
        world.Run(1);
        for (const engine::Label* label : engine::Scenes::All<engine::Label>())
            seen_.push_back("\"" + label->text + "\"");
    }

    size_t heard_ = 0;
    Lines seen_;
};

constexpr const char* allFields =
    R"(,"isRegistered":true,"characterId":"c1","coin":500,"vokk":20,"email":"a@a.test")";

Lines ToldOfDora(const Lines& placesOfOthers) {
    Phone phone;
    for (size_t i = 0; i < placesOfOthers.size(); ++i) {
        // Users with an even index have all the fields and the others none, so both full and
        // sparse accounts come before Dora.
        phone.Use("user" + std::to_string(i), i % 2 == 0 ? allFields : "", placesOfOthers[i]);
        phone.LogOut();
    }
    // Drops what the others rightly caused. Counts and durations are then sent on purpose, and the
    // next Told() must be empty: statistics still held from the others would appear there.
    phone.Told();
    QuveloAnalytics::SendEventCount();
    QuveloAnalytics::SendAllDuration();
    EXPECT_EQ(phone.Told(), Lines()) << "of others";
    phone.Use("dora", "", "home");
    phone.LogOut();
    return phone.Told();
}

TEST(NextUser, IsAsOnANewPhone) {
    // The second call starts a Phone that nobody has used, and what it tells is the measure for
    // the first.
    EXPECT_EQ(ToldOfDora({"home", "gate", "dovdov", "gamesystem/me.quvelo.sample.minigame"}),
              ToldOfDora({}));
}

}  // namespace
