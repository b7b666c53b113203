/*
 * Ties one player object to the voice system by its name. OnStart() finds comms_ and subscribes to
 * its start and stop signals, both of which end in OnSpeaking(); that sets localPlayerSpeaking for
 * the user and raises remotePlayerSpeakingEvent for others. Tracking follows the component's
 * enabling and disabling once comms_ is known.
 */
#include "module/app/world-network/voice/VoicePlayer.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/state/StringParams.h"
#include "module/app/world-network/connection/Account.h"

ENGINE_COMPONENT(VezeZurozu::Net::VoicePlayer, "VezeZurozu.Net.VoicePlayer", localPlayerSpeaking,
                 remotePlayerSpeakingEvent)

namespace VezeZurozu::Net {

bool VoicePlayer::IsLocal() const { return Account::IsMe(Object().name); }

void VoicePlayer::OnStart() {
    comms_ = FindObject<VoiceComms>::Get();
    if (!comms_) return;
    comms_->playerStartedSpeaking.Add(
        *this, [this](const std::string& player) { OnSpeaking(player, true); });
    comms_->playerStoppedSpeaking.Add(
        *this, [this](const std::string& player) { OnSpeaking(player, false); });
    // Enabling before this point finds comms_ empty and does nothing, so tracking begins here.
    OnEnable();
}

void VoicePlayer::OnSpeaking(const std::string& player, bool speaks) {
    // The signals name whoever speaks, so each player object drops the news about others.
    if (player != Object().name) return;
    if (IsLocal()) {
        if (localPlayerSpeaking) localPlayerSpeaking->SetValue(speaks);
    } else if (remotePlayerSpeakingEvent) {
        remotePlayerSpeakingEvent->Raise(StringParams::Create('|', player, speaks));
    }
}

void VoicePlayer::OnEnable() {
    if (comms_) comms_->StartTracking(Object());
}
void VoicePlayer::OnDisable() {
    if (comms_) comms_->StopTracking(Object());
    // Whoever leaves in the middle of a word is silent in the next room.
    if (localPlayerSpeaking && IsLocal()) localPlayerSpeaking->SetValue(false);
}

}  // namespace VezeZurozu::Net
