/*
 * Checks the sign-in popup from the making of its address to the message at the end, in a test
 * world with prepared HTTP answers and a list of the requests sent. The fixture sets the allowed
 * domain and the token, Open shows a popup for a fixed host and tool, and Result reads the message
 * box and closes it.
 */
#include <gtest/gtest.h>

#include "engine/device/Screen.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/creator/KondriQRLoginController.h"
#include "module/app/popup/MessageBox.h"

namespace {

class KondriQRLoginTest : public testing::Test {
protected:
    KondriQRLoginTest() {
        canvas.Add<engine::Canvas>();
        TemplateFactory::templateCanvas() = canvas;
        auto& settings = QuveloRuntimeSettings::Active();
        settings.creatorLoginDomains = {"quvelo.example"};
        Localization::Initialize(SystemLanguage::English, settings.localizations);
        QuveloRuntimeSettings::SetAuthToken("secret");
    }
    KondriQRLoginController& Open(const std::string& api) {
        auto& popup = *TemplateFactory::Instantiate<KondriQRLoginController>();
        popup.url = "https://login.quvelo.example";
        popup.api = api;
        // The space shows that the id is escaped: the prepared answers wait at ".../v1/pc%201".
        popup.udid = "pc 1";
        popup.Open();
        world.Run(0.4);
        return popup;
    }
    /// What the box says that shows after a while; closes it.
    std::string Result() {
        world.Run(0.5);
        auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
        // With no message box on top the text is empty, so the caller's comparison fails instead
        // of a null being dereferenced.
        if (!box) return "";
        // Copied before OnOk, which dismisses the box.
        std::string text = box->descriptionTextUI->text;
        box->OnOk();
        // Leaves time for the popup under the box to close too; the tests then count no popups.
        world.Run(1);
        return text;
    }

    // Has to be declared before canvas, whose initializer uses it.
    engine::TestWorld world;
    engine::SceneObject& canvas = world.Create("Canvas");
};

// An empty expectation means that the address is refused. Some rows look harmless in each part and
// only name another host when joined, such as "https:/" with "/evil.example...".
TEST_F(KondriQRLoginTest, TheSessionGoesOnlyToOurOwnTools) {
    struct {
        const char* url;
        const char* api;
        const char* expected;
    } const cases[] = {
        {"https://login.quvelo.example", "/v1", "https://login.quvelo.example/v1/pc%2F1"},
        {"HTTPS://login.quvelo.example", "/v1", "HTTPS://login.quvelo.example/v1/pc%2F1"},
        {"https://login.quvelo.example/", "v1", "https://login.quvelo.example/v1/pc%2F1"},
        {"https:/", "/evil.example\\@login.quvelo.example/v1", ""},
        {"http://login.quvelo.example", "/v1", ""},
        {"https://quvelo.example", "/v1", ""},
        {"https://evilquvelo.example", "/v1", ""},
        {"https://evil.example/login.quvelo.example", "/v1", ""},
        {"https://login.quvelo.example", ".evil.example/v1", ""},
        {"https://login.quvelo.example", "@evil.example/v1", ""},
        {"https://evil.example\\@login.quvelo.example", "/v1", ""},
        {"", "/v1", ""},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(KondriQRLoginController::Address(test.url, test.api, "pc/1").value_or(""),
                  test.expected)
            << test.url << test.api;
    }
    // The first row's address again, refused now because no tool is named.
    EXPECT_FALSE(KondriQRLoginController::Address(cases[0].url, "/v1", ""));
}

TEST_F(KondriQRLoginTest, TellsHowItWent) {
    struct {
        const char* answer;
        const char* expected;
    } const cases[] = {{R"({"code":0})", "You're signed in on your computer."},
                       {R"({"code":6})", "This code has expired. Get a new one."},
                       {R"({"code":3})", "You couldn't be signed in. Try again."},
                       {"", "You couldn't be signed in. Try again."}};
    for (const auto& test : cases) {
        world.http.Answer("https://login.quvelo.example/v1/pc%201", test.answer);
        // Counted anew in each round, since the world keeps the requests of earlier ones.
        size_t before = world.http.Requests().size();
        KondriQRLoginController& popup = Open("/v1");
        popup.OnLoginButtonClicked();
        // The second click must add no request, which the count below checks.
        popup.OnLoginButtonClicked();
        EXPECT_EQ(Result(), test.expected);
        EXPECT_EQ(Popup::PopupCount(), 0);
        ASSERT_EQ(world.http.Requests().size(), before + 1);
    }
    const engine::HttpRequest& request = world.http.Requests().back();
    EXPECT_EQ(request.method + " " + request.body, "POST SERVICE=KONDRI");
    EXPECT_EQ(request.headers.Get("Authorization"), "Bearer \"secret\"");
}

TEST_F(KondriQRLoginTest, ABadLinkSendsNothing) {
    Open("@evil.example/v1").OnLoginButtonClicked();
    EXPECT_EQ(Result(), "You couldn't be signed in. Try again.");
    EXPECT_EQ(Popup::PopupCount(), 0);
    EXPECT_EQ(world.http.Requests().size(), 0U);
}

TEST_F(KondriQRLoginTest, LooksAsItShould) {
    // Set before the popup opens, so that it is laid out for the size of the stored picture.
    engine::Screen::SetSize(750, 1624);
    Open("/v1");
    engine::ExpectReadable("QRLogin");
    engine::ExpectPicture(world.Picture(), "module/app/creator/pictures/QRLogin.png");
}

}  // namespace
