/*
 * Checks the user's settings at three places: the store and its change event, the panel that shows
 * and switches them, and the call that tells the server who may invite.
 */
#include "module/app/world/hud/Settings.h"

#include "module/QUVELO.API/QuveloService.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world/hud/WorldSettingPopup.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using World::WorldSetting;

TEST(WorldSetting, KeepsWhatTheUserSetAndTellsChangesOnly) {
    engine::TestWorld world;
    engine::Scope scope;
    int changes = 0;
    WorldSetting::Changed().Add(scope, [&] { ++changes; });
    // Nothing is set yet, so the language decides whether voices are heard: not in English, but in
    // Korean.
    QuveloService::SetLanguage("English");
    EXPECT_FALSE(WorldSetting::VoiceListenEnabled());
    QuveloService::SetLanguage("Korean");
    EXPECT_TRUE(WorldSetting::VoiceListenEnabled());
    // It has this value already through the language, so neither this nor the switch of language
    // counts as a change.
    WorldSetting::SetVoiceListenEnabled(true);
    EXPECT_EQ(changes, 0);
    WorldSetting::SetNameEnabled(false);
    EXPECT_EQ(changes, 1);
    world.Restart();
    EXPECT_FALSE(WorldSetting::NameEnabled());
    EXPECT_TRUE(WorldSetting::BgmListenEnabled());
    EXPECT_EQ(WorldSetting::InviteSetting(), WorldSetting::InviteMode::ALL);
}

TEST_F(ScreenTest, SettingsAreSwitchedInTheirPanel) {
    auto* panel = WorldBasePopup::Create<WorldSettingPopup>(WorldBasePopup::LAYER::MENU);
    panel->Open();
    world.Run(0.5);
    ExpectLook("module/app/world/hud", "Settings");
    Tap(panel->nameToggle->Object());
    EXPECT_FALSE(WorldSetting::NameEnabled());
    // A setting changed outside the panel has to reach its toggle, too.
    WorldSetting::SetBgmListenEnabled(false);
    EXPECT_FALSE(panel->bgmToggle->isOn);
    std::string first = panel->inviteModeText->text;
    // Three steps go once round the choices, so the last text is the one the panel began with.
    for (const char* next : {"Nobody", "People I follow", "Everyone"}) {
        panel->ToggleInvite();
        EXPECT_EQ(panel->inviteModeText->text, next);
    }
    EXPECT_EQ(panel->inviteModeText->text, first);
}

TEST_F(WorldTest, TheServerLearnsWhoMayInvite) {
    scene.Add<Settings>();
    Begin();
    Come("me");
    auto count = [&] {
        return std::ranges::count_if(
            server.calls, [](const auto& call) { return call.path.contains("SetOption"); });
    };
    EXPECT_EQ(count(), 1);
    // This raises the change event as well, but the invite choice is still the one sent, so no
    // call follows.
    WorldSetting::SetBgmListenEnabled(false);
    EXPECT_EQ(count(), 1);
    WorldSetting::SetInviteSetting(WorldSetting::InviteMode::NO);
    EXPECT_EQ(count(), 2);
}

}  // namespace
}  // namespace QuveloWorld
