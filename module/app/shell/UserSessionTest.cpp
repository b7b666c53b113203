/*
 * These tests play the shell: they send tokens, accounts and log-outs to a running module and look
 * at what the user, his look, his preferences and the auth token have become. A leaving goes on
 * over several frames, so the tests run the world until the expected user or scene is there before
 * they compare. They cover both what must vanish between two users and what must stay when the
 * same one signs up.
 */
#include "module/app/application/UserSession.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/avatar/StarterLook.h"
#include "module/app/shell/Module.h"
#include "module/app/studio/preview/QuveloExtension.h"

namespace {

using enum QuveloPropertyFlag;

/// The shell signs users in and out.
class UserSessionTest : public testing::Test {
protected:
    // Waits for the application to be initialized, since a log-out takes the way through a scene
    // change only from then on.
    UserSessionTest() {
        world.shell.Answer("canPlay", true);
        world.RunUntil([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        });
    }
    void Tell(const std::string& method, const std::string& value) {
        world.shell.CallModule("service.NativeProxyServiceHandler." + method, value);
    }
    void LogOut() { world.shell.CallModule("service.NativeProxyServiceHandler.logout"); }
    // The home scene may be active while another change is still pending, so both are asked.
    bool IsAtHome() {
        return world.RunUntil([] {
            return engine::Scenes::Active().Name() == "home" && SceneChange::Next().empty();
        });
    }
    static const QuveloUserInfo& User() { return QuveloUserInfo::Instance(); }
    static const Quvelo::QuveloMetadata& Look() { return MainAvatar::MainContext()->Metadata; }

    engine::TestWorld world{ModuleOptions()};
};

TEST_F(UserSessionTest, WhatTheNextAccountDoesntMentionIsntTheLastOnes) {
    Tell("setAuthToken", "ann's");
    Tell("setAccountUser",
         R"({"hasItems":[{"id":"hat","qty":1}],"user":{"userId":"ann","isRegistered":true,
        "coin":500,"email":"ann@a.test","characterId":"c1",
        "character":{"Properties":[{"name":"Hair","value":"@HAR_01"},{"name":"ClothesShoes","value":"@SHO_00"}]}}})");
    EXPECT_EQ(Look().Get(Hair), "@HAR_01");
    NativePreference::SetString("song", "ann's");
    LogOut();
    // Ignored: she is leaving already and no news is waiting.
    LogOut();
    // All this waits until she is out.
    Tell("setAuthToken", "dora's");
    Tell("setAccountUser", R"({"user":{"userId":"dora","isRegistered":true,"name":"Dora"}})");
    // Ann is out, but dora's account is still in the queue.
    EXPECT_EQ(User().userId, "");
    ASSERT_TRUE(IsAtHome());
    // The scene may be there a little before `Leave` gets to the queued news.
    world.Run(0.1);
    EXPECT_EQ(User().userId, "dora");
    EXPECT_EQ(QuveloRuntimeSettings::AuthToken(), "dora's");
    EXPECT_EQ(User().coin, 0);
    EXPECT_EQ(User().email, "");
    EXPECT_FALSE(QuveloAccountUser::HasItem("hat"));
    // Dora's account names no character, so her look is the one made from her id, without ann's
    // hair or shoes.
    EXPECT_EQ(Look().ToJSON(), StarterLook("dora").ToJSON());
    EXPECT_EQ(NativePreference::GetString("song"), "");

    // Also without a log-out; and who comes barefoot stays so.
    Tell("setAccountUser", R"({"user":{"userId":"carl","isRegistered":true,"characterId":"c2",
        "character":{"Properties":[{"name":"Hair","value":"@HAR_04"}]}}})");
    // An account with another id starts the leaving by itself and is applied after it, hence the
    // wait.
    ASSERT_TRUE(world.RunUntil([] { return User().userId == "carl"; }));
    EXPECT_EQ(Look().Get(Hair), "@HAR_04");
    EXPECT_EQ(Look().Get(ClothesShoes), "");
    Tell("setAccountUser", R"({"user":{"userId":"ann","isRegistered":true}})");
    ASSERT_TRUE(world.RunUntil([] { return User().userId == "ann"; }));
    // Preferences belong to a user: ann's song was hidden from dora, not deleted, and is back with
    // ann.
    EXPECT_EQ(NativePreference::GetString("song"), "ann's");
}

TEST_F(UserSessionTest, TheShellsSwitchesAreTheUsers) {
    auto set = [this](const char* name, int32_t value) {
        world.shell.CallModule("service.NativeProxyServiceHandler.setPreference", name, value);
    };
    auto isOn = [] { return PreferenceUtils::SettingsWatermark().Value(); };
    for (const char* user : {"ann", "dora"}) {
        Tell("setAccountUser",
             R"({"user":{"isRegistered":true,"userId":")" + std::string(user) + "\"}}");
        ASSERT_TRUE(world.RunUntil([&] { return User().userId == user; }));
        // Dora must find it off although ann switched it on in the round before.
        EXPECT_FALSE(isOn()) << user;
        set("SettingsWatermark", 1);
        EXPECT_TRUE(isOn()) << user;
        EXPECT_EQ(world.shell.CallModule("service.NativeProxyServiceHandler.getPreference",
                                         "SettingsWatermark"),
                  engine::ShellValue(1));
    }
    set("NativeEngineFramework.Orientation", 3);
    EXPECT_EQ(engine::Preferences::Int("NativeEngineFramework.Orientation"), 3);
    // The shell can't write the auth token by way of a preference.
    EXPECT_THROW(set("QUVELO.SERVICE.AUTHTOKEN", 1), engine::ShellError);
}

// The token "dora's" arrives while ann is still in. At the log-out it differs from the "ann's"
// remembered with her account, so it is put aside and the setting emptied; dora's account brings
// it back.
TEST_F(UserSessionTest, TheNextOnesTokenMayComeBeforeTheLogOut) {
    Tell("setAuthToken", "ann's");
    Tell("setAccountUser", R"({"user":{"userId":"ann","isRegistered":true}})");
    Tell("setAuthToken", "dora's");
    LogOut();
    ASSERT_TRUE(IsAtHome());
    EXPECT_EQ(QuveloRuntimeSettings::AuthToken(), "");
    Tell("setAccountUser", R"({"user":{"userId":"dora","isRegistered":true}})");
    ASSERT_TRUE(world.RunUntil([] { return User().userId == "dora"; }));
    EXPECT_EQ(QuveloRuntimeSettings::AuthToken(), "dora's");
    LogOut();
    ASSERT_TRUE(IsAtHome());
    Tell("setAccountUser", R"({"user":{"userId":"guest"}})");
    ASSERT_TRUE(world.RunUntil([] { return User().userId == "guest"; }));
    // At dora's log-out her token is the remembered one, so nothing was put aside and the guest
    // gets none.
    EXPECT_EQ(QuveloRuntimeSettings::AuthToken(), "");
}

TEST_F(UserSessionTest, WhoLeavesIsOutAlsoWhenNothingCanBeRecorded) {
    // `Leave` sends the counts before it clears `isLeaving`. An error that got out of the sending
    // would keep dora's account in the queue for good.
    world.shell.Answer("onCustomEvent", [](auto) -> engine::ShellValue {
        throw engine::ShellError("there is no tracker");
    });
    Tell("setAccountUser", R"({"user":{"userId":"ann","isRegistered":true}})");
    // Gives the leaving something to send.
    QuveloAnalytics::AppendEventCount("photo");
    LogOut();
    Tell("setAccountUser", R"({"user":{"userId":"dora","isRegistered":true}})");
    EXPECT_TRUE(world.RunUntil([] { return User().userId == "dora"; }));
}

// The guest isn't logged in, so an account with another id is no reason to leave. It is laid over
// what he has: the 7 coins it doesn't mention stay, and so does the hair he took off.
TEST_F(UserSessionTest, AGuestWhoSignsUpKeepsWhatHeHas) {
    Tell("setAccountUser", R"({"user":{"userId":"guest","coin":7}})");
    NativePreference::SetString("song", "mine");
    MainAvatar::MainContext()->Metadata.Set(Hair, "");
    Tell("setAccountUser", R"({"user":{"userId":"dora","isRegistered":true}})");
    EXPECT_EQ(User().userId, "dora");
    EXPECT_EQ(User().coin, 7);
    EXPECT_EQ(NativePreference::GetString("song"), "mine");
    EXPECT_EQ(Look().Get(Hair), "");
    // Still the first scene: no leaving has led him out to "home".
    EXPECT_EQ(engine::Scenes::Active().Name(), "start");
}

TEST_F(UserSessionTest, WhoHasSavedHisFirstAvatarKeepsWhatHeTriesOnAsHeSignsUp) {
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    world.http.Answer("https://api/SaveCharacterRequest",
                      R"({"isSuccess":true,"characterId":"c1"})");
    Tell("setAuthToken", "ann's");
    Tell("setAccountUser", R"({"user":{"userId":"ann"}})");
    // The look is a parameter by value, so the routine owns it across its waits.
    auto save = [](Quvelo::QuveloMetadata look) -> engine::Routine {
        co_await QuveloExtension::SaveMetadata(std::move(look));
    };
    engine::Dispatcher::Start(save(Look().Clone()));
    // The id comes from the server's answer to the saving, not from an account.
    ASSERT_TRUE(world.RunUntil([] { return User().characterId == "c1"; }));
    MainAvatar::MainContext()->Metadata.Set(Hair, "@HAR_03");
    // The account brings the same user and the same character "c1" with the saved hair "@HAR_01".
    // What he has tried on since, "@HAR_03", must not be overwritten by it.
    Tell("setAccountUser", R"({"user":{"userId":"ann","isRegistered":true,"characterId":"c1",
        "character":{"Properties":[{"name":"Hair","value":"@HAR_01"}]}}})");
    EXPECT_EQ(Look().Get(Hair), "@HAR_03");
}

}  // namespace
