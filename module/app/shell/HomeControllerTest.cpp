/*
 * Drives links through a running app: a registered user goes to the home scene, then opens its
 * studio link, which must bring up a login popup with the link's parameters. The change to home
 * has to be over first, as the second link is meant for that scene. After a log-out, the shell
 * must not be called to recommend a registration.
 */
#include "module/app/shell/HomeController.h"

#include <gtest/gtest.h>

#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/application/Links.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/creator/KondriQRLoginController.h"
#include "module/app/shell/Module.h"

namespace {

TEST(HomeController, AToolOnAComputerAsksForTheUserByALink) {
    engine::TestWorld world(ModuleOptions());
    world.shell.Answer("canPlay", true);
    ASSERT_TRUE(world.RunUntil([] {
        return QuveloApplication::Instance() && QuveloApplication::Instance()->IsInitialized();
    }));
    QuveloUserInfo::Instance().isRegistered = true;
    Links::OpenWithUrl("quvelo://home", true);
    ASSERT_TRUE(world.RunUntil(
        [] { return engine::Scenes::Active().Name() == "home" && SceneChange::Next().empty(); }));
    Links::OpenWithUrl(
        "quvelo://home/studio?url=https%3A%2F%2Flogin.quvelo.example&api=%2Fv1&udid=pc&type=studio",
        true);
    KondriQRLoginController* login = nullptr;
    ASSERT_TRUE(world.RunUntil(
        [&] { return login = dynamic_cast<KondriQRLoginController*>(Popup::ActivePopup()); }));
    // The escapes are decoded by now, and a slash joins the last two parts: "/v1" and "pc" give
    // "/v1/pc".
    EXPECT_EQ(KondriQRLoginController::Address(login->url, login->api, login->udid),
              "https://login.quvelo.example/v1/pc");
    EXPECT_EQ(login->platformType, QuveloCreatorPlatformType::studio);

    // Nobody is asked again for it after a log-out.
    world.shell.Calls();
    world.shell.CallModule("service.NativeProxyServiceHandler.logout");
    ASSERT_TRUE(world.RunUntil(
        [] { return !QuveloUserInfo::Instance().IsLoggedIn() && SceneChange::Next().empty(); }));
    // Leaves time for a call that would come just after the scene has settled.
    world.Run(0.1);
    for (const std::string& call : world.shell.Calls()) {
        EXPECT_FALSE(call.contains("NativeProxyRegistrationRecommend")) << call;
    }
}

}  // namespace
