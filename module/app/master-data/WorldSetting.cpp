/*
 * Reads and writes a handful of user preferences, each kept under two keys, one for worlds and one
 * for parties. One shared flag picks the key at every read and write, so the same getters and
 * setters serve both. A setter first asks its getter for the present value, and stores, saves and
 * raises the event only when the new one differs. Switching the flag raises the same event, since
 * the values may then read differently.
 */
#include "module/app/master-data/WorldSetting.h"

#include <utility>

#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace VezeZurozu::Net::World {

namespace {

engine::Global<engine::Event<>> changed;
engine::Global<bool> isOfParties;

struct Setting {
    engine::HeldKey ofWorlds;
    engine::HeldKey ofParties;
};
const engine::Key& KeyOf(const Setting& setting) {
    return *isOfParties ? setting.ofParties : setting.ofWorlds;
}
// The present value comes from the getter, defaults included, so choosing the default while
// nothing is kept writes nothing. Listeners are told last and therefore read the new value.
void Set(const Setting& setting, int32_t present, int32_t value) {
    if (value == present) return;
    NativePreference::SetInt(KeyOf(setting), value);
    NativePreference::Save();
    changed->Raise();
}
int32_t Get(const Setting& setting, int32_t atFirst) {
    return NativePreference::GetInt(KeyOf(setting), atFirst);
}
bool IsOn(const Setting& setting, bool atFirst = true) {
    // Only a kept 1 means on; another number reads as off.
    return Get(setting, atFirst ? 1 : 0) == 1;
}

const Setting bgm{engine::HeldKey("BgmListenEnabled"), engine::HeldKey("PartyBgmListenEnabled")};
const Setting voice{engine::HeldKey("VoiceListenEnabled"),
                    engine::HeldKey("PartyVoiceListenEnabled")};
const Setting bubble{engine::HeldKey("ChatBubbleEnabled"),
                     engine::HeldKey("PartyChatBubbleEnabled")};
const Setting name{engine::HeldKey("NameEnabled"), engine::HeldKey("PartyNameEnabled")};
const Setting invite{engine::HeldKey("InviteSetting"), engine::HeldKey("PartyInviteSetting")};
const Setting view{engine::HeldKey("ViewModeSetting"), engine::HeldKey("PartyViewModeSetting")};

}  // namespace

engine::Event<>& WorldSetting::Changed() { return *changed; }

bool WorldSetting::IsOfParties() { return *isOfParties; }
void WorldSetting::UseThoseOfParties(bool isParty) {
    // The flag is already switched when the event goes out, so listeners read through the new key.
    // The same flag again stays silent.
    if (std::exchange(*isOfParties, isParty) != isParty) changed->Raise();
}

bool WorldSetting::BgmListenEnabled() { return IsOn(bgm); }
bool WorldSetting::VoiceListenEnabled() {
    // This is only the value for when nothing is kept: on in parties in every language, in worlds
    // on unless the language is English.
    return IsOn(voice, *isOfParties || QuveloService::Language() != "English");
}
bool WorldSetting::ChatBubbleEnabled() { return IsOn(bubble); }
bool WorldSetting::NameEnabled() { return IsOn(name); }
WorldSetting::InviteMode WorldSetting::InviteSetting() {
    auto mode = InviteMode(Get(invite, int32_t(InviteMode::ALL)));
    // Kept by another version, maybe.
    bool isKnown = mode == InviteMode::FOLLOWING || mode == InviteMode::NO;
    // A kept 7, for example, reads as ALL.
    return isKnown ? mode : InviteMode::ALL;
}
WorldSetting::ViewMode WorldSetting::ViewModeSetting() {
    return ViewMode(Get(view, int32_t(ViewMode::TPS)));
}

void WorldSetting::SetBgmListenEnabled(bool value) { Set(bgm, BgmListenEnabled(), value); }
void WorldSetting::SetVoiceListenEnabled(bool value) { Set(voice, VoiceListenEnabled(), value); }
void WorldSetting::SetChatBubbleEnabled(bool value) { Set(bubble, ChatBubbleEnabled(), value); }
void WorldSetting::SetNameEnabled(bool value) { Set(name, NameEnabled(), value); }
void WorldSetting::SetInviteSetting(InviteMode value) {
    Set(invite, int32_t(InviteSetting()), int32_t(value));
}
void WorldSetting::SetViewModeSetting(ViewMode value) {
    Set(view, int32_t(ViewModeSetting()), int32_t(value));
}

}  // namespace VezeZurozu::Net::World
