/*
 * Checks how settings are found, what they tell QuveloService, and how the token is kept. Each
 * test makes its TestWorld first; those that need assets also point Resources at the world's
 * folder, so that the files they write there are found.
 */
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/device/Device.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloPlayerBuildSettings.h"
#include "module/QUVELO.API/QuveloService.h"

namespace {

using Settings = QuveloRuntimeSettings;

TEST(QuveloRuntimeSettings, FollowTheModeAndRegion) {
    engine::TestWorld world;
    engine::Resources::SetFolder(world.Folder());
    // The name has to match what ResourceName builds for REAL_DEBUG and China.
    ASSERT_TRUE(engine::Files::Write(world.Folder() / "settings/Real.China.Debug.Runtime.data",
                                     R"({"type":"QuveloRuntimeSettings","region":"China",
                                         "runtimeMode":"REAL_DEBUG","APIHost":"https://china.test",
                                         "frontGatewayProxyAPIHost":"https://gate.test"})"));
    // Nothing is written for INHOUSE and Global, the mode and region at the start, so this is the
    // one without hosts.
    EXPECT_EQ(Settings::Active().APIHost, "");
    Settings::runtimeServiceMode() = Settings::RuntimeServiceMode::REAL_DEBUG;
    Settings::serviceRegion() = Settings::ServiceRegion::China;
    EXPECT_EQ(Settings::Active().APIHost, "https://china.test");
    // The same object twice: without a change of mode or region nothing is loaded again.
    EXPECT_EQ(&Settings::Active(), &Settings::Active());
    Settings::Active().Initialize();
    EXPECT_EQ(QuveloService::hosts().API, "https://gate.test/oapi");
    // China's own value, not the "ChineseSimplified" that other regions use.
    EXPECT_EQ(QuveloService::Language(), "Chinese");
    EXPECT_TRUE(QuveloService::UserAgent().starts_with("android.quvelo_cn/"))
        << "region's own name";
}

TEST(QuveloPlayerBuildSettings, AreFoundAmongTheOtherSettings) {
    engine::TestWorld world;
    engine::Resources::SetFolder(world.Folder());
    // Asked before any file exists. The later call must still find the asset, so this miss may not
    // be remembered.
    EXPECT_FALSE(QuveloPlayerBuildSettings::Active());
    auto write = [&world](const char* name, const char* json) {
        return engine::Files::Write(world.Folder() / "settings" / name, json);
    };
    ASSERT_TRUE(write("A.data", R"({"type":"QuveloRuntimeSettings","webHost":"w"})"));
    ASSERT_TRUE(write("B.data", R"({"type":"QuveloPlayerBuildSettings","ProductName":"Q",
                                    "iOS":{"appleDeveloperTeamID":"T"},"Settings":"settings/A"})"));
    auto settings = QuveloPlayerBuildSettings::Active();
    ASSERT_TRUE(settings);
    EXPECT_EQ(settings->iOS.appleDeveloperTeamID, "T");
    // The reference in B names the other asset by its path without ".data".
    EXPECT_EQ(settings->Settings->webHost, "w");
}

TEST(QuveloRuntimeSettings, AskTheServiceInALanguageThatItKnows) {
    engine::TestWorld world;
    const std::pair<const char*, SystemLanguage> cases[] = {
        {"Korean", SystemLanguage::Korean},
        {"ChineseTraditional", SystemLanguage::ChineseSimplified},
        {"Klingon", SystemLanguage::Unknown}};
    for (const auto& [device, asked] : cases) {
        // The settings stay the same through the loop; DefaultLanguage reads the device at each
        // call.
        engine::Device::Now().language = device;
        EXPECT_EQ(Settings::Active().DefaultLanguage(), asked) << device;
    }
}

TEST(QuveloRuntimeSettings, KeepTheTokenOutOfThePreferences) {
    engine::TestWorld world;
    Settings::SetAuthToken("token-1");
    // Without the restart, a token held only in memory would pass too.
    world.Restart();
    EXPECT_EQ(Settings::AuthToken(), "token-1");
    // An empty token is how signing out is stored.
    Settings::SetAuthToken("");
    EXPECT_FALSE(Settings::Authenticated());
}

}  // namespace
