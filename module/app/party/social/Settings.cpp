/*
 * Puts the parties' own settings in force while this feature lives, keeps the music's mute in step
 * with them, and lets the "Settings" button toggle the panel.
 */
#include "module/app/party/social/Settings.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world/hud/WorldSettingPopup.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloParty::Settings, "QuveloParty.Settings")

namespace QuveloParty {

using VezeZurozu::Audio::MusicManager;

void Settings::Init() {
    // Comes first, so that apply() below already reads the party's choice about music.
    GameSetting::UseThoseOfParties(true);
    QuveloWorld::WorldButtonBind::Pressed("Settings")
        .Add(*this, QuveloWorld::WorldSettingPopup::Toggle);
    auto apply = [] { MusicManager::instance().SetMute(!GameSetting::BgmListenEnabled()); };
    apply();
    changes_ = GameSetting::Changed().Add(*this, apply);
}

void Settings::Term() {
    // Ended first, so that no later change of the settings mutes the music again.
    changes_.End();
    GameSetting::UseThoseOfParties(false);
    if (MusicManager::IsCreated()) MusicManager::instance().SetMute(false);
}

}  // namespace QuveloParty
