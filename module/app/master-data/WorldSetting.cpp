#include "module/app/master-data/WorldSetting.h"

#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace VezeZurozu::Net::World {

namespace {

engine::Global<engine::Event<>> changed;

void Set(const char* key, int32_t present, int32_t value) {
    if (value == present) return;
    NativePreference::SetInt(key, value);
    NativePreference::Save();
    changed->Raise();
}
bool IsOn(const char* key, bool atFirst = true) {
    return NativePreference::GetInt(key, atFirst ? 1 : 0) == 1;
}

constexpr const char* bgm = "BgmListenEnabled";
constexpr const char* voice = "VoiceListenEnabled";
constexpr const char* bubble = "ChatBubbleEnabled";
constexpr const char* name = "NameEnabled";
constexpr const char* invite = "InviteSetting";
constexpr const char* view = "ViewModeSetting";

}  // namespace

engine::Event<>& WorldSetting::Changed() { return *changed; }

bool WorldSetting::BgmListenEnabled() { return IsOn(bgm); }
bool WorldSetting::VoiceListenEnabled() {
    return IsOn(voice, QuveloService::Language() != "English");
}
bool WorldSetting::ChatBubbleEnabled() { return IsOn(bubble); }
bool WorldSetting::NameEnabled() { return IsOn(name); }
WorldSetting::InviteMode WorldSetting::InviteSetting() {
    return InviteMode(NativePreference::GetInt(invite, int32_t(InviteMode::ALL)));
}
WorldSetting::ViewMode WorldSetting::ViewModeSetting() {
    return ViewMode(NativePreference::GetInt(view, int32_t(ViewMode::TPS)));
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
