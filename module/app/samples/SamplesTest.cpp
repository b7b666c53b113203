/*
 * Runs the sample pages in a test world with prepared HTTP answers, recorded shell calls and
 * simulated fingers. The fixture first waits until the application is initialized and sets the API
 * host. The tests then open a page, act on it and let the world run where work is pending, before
 * they check preferences, popups, pictures or toasts.
 */
#include <gtest/gtest.h>

#include "engine/base/Preferences.h"
#include "engine/device/Input.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/UserSession.h"
#include "module/app/samples/LoginSampleController.h"
#include "module/app/samples/SampleController.h"
#include "module/app/samples/SchemeSampleController.h"
#include "module/app/samples/ShopSampleController.h"
#include "module/app/shell/Module.h"

namespace {

class SamplesTest : public testing::Test {
protected:
    SamplesTest() {
        // Pages are opened through the running application, so no test body starts before it is
        // initialized.
        EXPECT_TRUE(world.RunUntil([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        }));
        // The prepared answers are registered under this same host; with another one the requests
        // wouldn't match them.
        QuveloRuntimeSettings::Active().APIHost = "https://api";
    }
    template <typename T>
    T& Open() {
        T& page = *PopupExtensions::OpenPopuphPage<T>();
        world.Run(0.5);
        return page;
    }
    // As a member it is built before the constructor's body, which already runs it.
    engine::TestWorld world{ModuleOptions()};
};

TEST_F(SamplesTest, DevelopersSignInAndMayBeRemembered) {
    engine::Preferences::SetText("dev_saved_pw", "old");
    engine::Preferences::SetInt("dev_is_remember_id_pw", 1);
    auto& page = Open<LoginSampleController>();
    // Opening the page is enough to empty the plain entry, while the field still receives the old
    // password.
    EXPECT_EQ(engine::Preferences::Text("dev_saved_pw"), "");
    EXPECT_EQ(page.pwInput->Text(), "old");
    page.idInput->SetText("dev");
    page.pwInput->SetText("secret");
    world.http.Answer("https://api/AuthenticationRequest_v2", R"({"errorCode":"wrong"})");
    page.Login();
    world.Run(0.2);
    EXPECT_FALSE(page.IsClosing());
    EXPECT_EQ(QuveloRuntimeSettings::AuthToken(), "");
    // A refused log-in must not store the id that was typed.
    EXPECT_EQ(engine::Preferences::Text("dev_saved_id"), "");

    world.http.Answer("https://api/AuthenticationRequest_v2",
                      R"({"isSuccess":true,"authToken":"token"})");
    world.http.Answer("https://api/AccountUser_v5", R"({"isSuccess":true,"user":{"userId":"u1"}})");
    world.Expect("the log-in failed");
    page.Login();
    world.Run(0.2);
    EXPECT_TRUE(page.Result);
    EXPECT_EQ(QuveloRuntimeSettings::AuthToken(), "token");
    EXPECT_EQ(QuveloUserInfo::Instance().userId, "u1");
    EXPECT_EQ(engine::Preferences::Text("dev_saved_id"), "dev");
    EXPECT_EQ(engine::Preferences::Text("dev_saved_pw"), "");
    // The remembered password ends up among the secrets, and the plain entry stays empty.
    EXPECT_EQ(engine::Preferences::Secret("dev_saved_pw"), "secret");

    // The next guest doesn't go on as the developer.
    UserSession::Logout();
    UserSession::SetAccount(R"({"user":{"userId":"guest"}})");
    EXPECT_TRUE(world.RunUntil([] { return QuveloUserInfo::Instance().userId == "guest"; }, 10));
    EXPECT_EQ(QuveloRuntimeSettings::AuthToken(), "");
}

TEST_F(SamplesTest, LinksGoToTheShellOnceAllPopupsHaveClosed) {
    world.shell.Calls();
    // This text matches neither branch of Run, so the page stays open and can be used for the link
    // below.
    Open<SchemeSampleController>().Run("nothing");
    EXPECT_EQ(Popup::PopupCount(), 1);
    dynamic_cast<SchemeSampleController*>(Popup::ActivePopup())->Run("QUVELO://home");
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
    auto calls = world.shell.Calls();
    EXPECT_EQ(calls.back(), "service.NativeProxyService.onOpenWithUrl(\"QUVELO://home\",true)");
    auto& page = Open<SchemeSampleController>();
    // The new page starts with the link that the former one stored.
    EXPECT_EQ(page.debugObj->Text(), "QUVELO://home");
    world.http.Answer("https://api/temp_reset_quest_v2", "{}");
    // Upper case on purpose: Run compares in lower case, so this takes the same branch as "qr".
    page.Run("QR");
    EXPECT_TRUE(page.IsClosing());
    world.Run(0.1);
    EXPECT_EQ(world.http.Requests().size(), 1U);
}

TEST_F(SamplesTest, FingersInTheRightOrderOpenTheLinkTester) {
    size_t down = 0;
    // Adds or lifts fingers until count are down and only then steps the world. Going from 5 to 3
    // thus never shows 4 in between, which would spoil the recorded order.
    auto touch = [&](size_t count) {
        for (; down < count; ++down)
            engine::Input::Press(int(down), {100 + 50 * float(down), 1600});
        for (; down > count; --down) engine::Input::Release(int(down) - 1);
        world.Step();
        world.Step();
    };
    // Six of the seven counts. The page must stay closed until the last 3 completes the order.
    for (size_t count : {3, 4, 3, 5, 3, 4}) touch(count);
    EXPECT_EQ(Popup::PopupCount(), 0);
    touch(3);
    EXPECT_TRUE(dynamic_cast<SchemeSampleController*>(Popup::ActivePopup()));
    touch(0);
}

TEST_F(SamplesTest, TheShopsPageMovesAndPicturesTheAvatar) {
    // The page switches the avatar's edit mode and takes its pictures, so the avatar has to be
    // there and shown first.
    ASSERT_TRUE(world.RunUntil([] {
        auto* avatar = MainAvatar::MainContext();
        return avatar && avatar->WasShown();
    }));
    // The shop asks what the user has.
    world.http.Answer("https://api/AccountUser_v5", "{}");
    auto& page = Open<ShopSampleController>();
    EXPECT_TRUE(MainAvatar::MainContext()->editMode);
    // Presses all buttons without stepping the world in between. The profile and background are
    // taken before the capture's first wait, so their textures can be checked right away.
    for (auto* button : engine::Scenes::All<HomeMainButton>()) button->button->clicked.Raise();
    EXPECT_TRUE(page.profileImage->texture && page.backgroundImage->texture);
    page.Close();
    world.Run(0.5);
    // Edit mode ends when the page is destroyed, hence the time to run after Close.
    EXPECT_FALSE(MainAvatar::MainContext()->editMode);
}

TEST_F(SamplesTest, RoomsNeedTheLobby) {
    Open<SampleController>();
    // Makes sure that the toast seen at the end comes from the button and not from opening the
    // page.
    EXPECT_FALSE(Toast::IsAnyToastShowing());
    for (auto* button : engine::Scenes::All<HomeMainButton>()) {
        if (button->text->text == "World Quick Enter") button->button->clicked.Raise();
    }
    EXPECT_TRUE(Toast::IsAnyToastShowing());
}

}  // namespace
