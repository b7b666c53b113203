/*
 * Ties the toggles and labels of the settings panel to the stored settings. A tap calls a setter
 * of `WorldSetting`, whose change event leads to `Refresh`, which shows all stored values again.
 * The buttons for invites and view go the same way and never write their labels themselves.
 */
#include "module/app/world/hud/WorldSettingPopup.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/people/ObserverController.h"

ENGINE_COMPONENT(QuveloWorld::WorldSettingPopup, "QuveloWorld.WorldSettingPopup", voiceToggle,
                 bgmToggle, chatBubbleToggle, nameToggle, inviteModeText, viewModeText, viewMove,
                 droneToggle)
ENGINE_CALLS(QuveloWorld::WorldSettingPopup, ToggleInvite, ToggleView)

namespace QuveloWorld {

using VezeZurozu::Net::World::WorldSetting;

void WorldSettingPopup::Toggle() {
    if (auto* open = FindActive<WorldSettingPopup>()) return open->Close();
    if (auto* panel = Create<WorldSettingPopup>(LAYER::MENU)) panel->Open();
}

void WorldSettingPopup::OnCreate() {
    bgmToggle->changed.Add(*this, WorldSetting::SetBgmListenEnabled);
    voiceToggle->changed.Add(*this, WorldSetting::SetVoiceListenEnabled);
    chatBubbleToggle->changed.Add(*this, WorldSetting::SetChatBubbleEnabled);
    nameToggle->changed.Add(*this, WorldSetting::SetNameEnabled);
    WorldSetting::Changed().Add(*this, [this] { Refresh(); });
    // With a drone or in parties there is no view to choose, so the row goes.
    engine::Watch(
        *this, [] { return WorldFlags::Is(isObservationDrone) || WorldSetting::IsOfParties(); },
        [this](bool isFixed) { viewMove->SetActive(!isFixed); });
    // The toggle's parent is switched, so what stands beside the toggle goes with it.
    engine::Watch(
        *this, [] { return WorldFlags::Is(isObservationDrone); },
        [this](bool isDrone) { droneToggle->Object().Parent()->SetActive(isDrone); });
    // `Refresh` leaves this toggle out, so it gets its state here, before its listener is added.
    droneToggle->SetSilently(ObserverController::IsShowDrone());
    droneToggle->changed.Add(*this, ObserverController::SetShowDrone);
    Refresh();
}

void WorldSettingPopup::Refresh() {
    // Set silently, because showing a stored value must not call the setters as a tap does.
    bgmToggle->SetSilently(WorldSetting::BgmListenEnabled());
    voiceToggle->SetSilently(WorldSetting::VoiceListenEnabled());
    chatBubbleToggle->SetSilently(WorldSetting::ChatBubbleEnabled());
    nameToggle->SetSilently(WorldSetting::NameEnabled());
    // The place in each list is the number of the enum's value, so both must keep the same order.
    static constexpr const char* invite[] = {"QW_FRIENDS_FOLLOWING",
                                             "QW_Button_Setting_Invite_Info_1",
                                             "QW_Button_Setting_Invite_Info_2"};
    static constexpr const char* view[] = {"QW_Toggle_Setting_Mode_Info_1",
                                           "QW_Toggle_Setting_Mode_Info_2"};
    auto show = [](engine::Label& label, std::span<const char* const> keys, auto value) {
        // A value without a key leaves the old text. A negative one becomes a huge `size_t` and
        // fails here, too.
        if (size_t(value) < keys.size()) {
            label.text = MasterData::WorldLocalization::Get(keys[size_t(value)]);
        }
    };
    show(*inviteModeText, invite, WorldSetting::InviteSetting());
    show(*viewModeText, view, WorldSetting::ViewModeSetting());
}

void WorldSettingPopup::ToggleInvite() {
    constexpr int32_t modes = 3;
    // From 2 it goes on to 3 % 3, which is 0. `modes` has to match the number of invite keys in
    // `Refresh`.
    int32_t next = (int32_t(WorldSetting::InviteSetting()) + 1) % modes;
    WorldSetting::SetInviteSetting(WorldSetting::InviteMode(next));
}

void WorldSettingPopup::ToggleView() {
    bool isFirst = WorldSetting::ViewModeSetting() == WorldSetting::ViewMode::FPS;
    WorldSetting::SetViewModeSetting(isFirst ? WorldSetting::ViewMode::TPS
                                             : WorldSetting::ViewMode::FPS);
}

}  // namespace QuveloWorld
