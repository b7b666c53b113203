/*
 * Sets whether one speaker is muted and tells the server through the voice event. The first state
 * comes from InitialMuteState, later ones from `voiceEnableEvent` or from a private chat, which
 * silences everybody but the partner. The state itself lives in the sound source, so the object
 * needs one, beside a VoicePlayback.
 */
#include "module/app/world-network/voice/VoiceMute.h"

#include "engine/base/Record.h"
#include "module/app/state/StringParams.h"
#include "module/app/world-network/events/VoiceEvent.h"

ENGINE_COMPONENT(VezeZurozu::Net::VoiceMute, "VezeZurozu.Net.VoiceMute", dispatcher,
                 voiceEnableEvent, privateChatTarget)

namespace VezeZurozu::Net {

namespace {
engine::Global<std::function<bool(const std::string&)>> initialMuteState;
}

std::function<bool(const std::string&)>& VoiceMute::InitialMuteState() { return *initialMuteState; }

const std::string& VoiceMute::PlayerName() const {
    return Object().Get<VoicePlayback>()->playerName;
}
bool VoiceMute::mute() const { return Object().Get<engine::SoundSource>()->muted; }
void VoiceMute::SetMute(bool muted) {
    Object().Get<engine::SoundSource>()->muted = muted;
    auto* voice = dispatcher ? dispatcher->QueryEvent<VoiceEventBase>() : nullptr;
    if (voice) voice->SendVoiceState(PlayerName(), !muted);
}

void VoiceMute::OnEnable() {
    if (voiceEnableEvent) {
        enabling_ = voiceEnableEvent->handler.Add(
            *this, [this](const std::string& data) { OnVoiceEnabled(data); });
    }
    // Without a function from the screen, everybody is heard at first.
    bool muted = InitialMuteState() && InitialMuteState()(PlayerName());
    prevState_.reset();
    if (privateChatTarget) {
        target_ = privateChatTarget->OnChanged.Add(
            *this, [this](const std::string& account) { OnTargetChanged(account); });
        const std::string& partner = privateChatTarget->value();
        // A private chat with somebody else is already going on: the first state is put aside for
        // its end, and the speaker starts muted.
        if (!partner.empty() && partner != PlayerName()) prevState_ = std::exchange(muted, true);
        PlaceVoice();
    }
    SetMute(muted);
}

void VoiceMute::OnDisable() {
    enabling_.End();
    target_.End();
    // Set directly and not through SetMute, so the server isn't told.
    Object().Get<engine::SoundSource>()->muted = false;
}

void VoiceMute::OnVoiceEnabled(const std::string& data) {
    std::string account;
    bool enabled = false;
    if (StringParams::Parse(data, '|', account, enabled) && account == PlayerName())
        SetMute(!enabled);
}

/// The partner of a private chat is near, however far off their player stands.
void VoiceMute::PlaceVoice() const {
    bool isPartner = privateChatTarget->value() == PlayerName();
    Object().Get<engine::SoundSource>()->spatial = isPartner ? 0 : 1;
}

/// The first state that a private chat took away is the one to come back, however often the partner changes.
void VoiceMute::OnTargetChanged(const std::string& account) {
    PlaceVoice();
    if (account.empty() || account == PlayerName()) {
        if (auto before = std::exchange(prevState_, std::nullopt)) SetMute(*before);
        return;
    }
    // If a heard speaker sees the target go to B and then to C, `false` is kept at B and not
    // overwritten at C; when the target becomes empty or this speaker, they are heard again.
    if (!prevState_) prevState_ = mute();
    SetMute(true);
}

}  // namespace VezeZurozu::Net
