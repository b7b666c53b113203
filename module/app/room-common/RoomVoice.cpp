/*
 * Switches the user's microphone and decides whose voices he hears. The microphone is a component
 * that exists only while he can be heard, so the reference to it is the state that
 * MicrophoneButton watches. MuteAll applies the rules for listening, blocking and private talk to
 * all speakers below the room; Init ties it to changes of the blocked users.
 */
#include "module/app/room-common/RoomVoice.h"

#include "engine/base/Record.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/voice/VoiceMute.h"

namespace VezeZurozu::Net {

/// On the microphone's button: shows whether the user can be heard.
class MicrophoneButton : public engine::Component {
public:
    engine::Ref<engine::Picture> icon;
    engine::Shared<engine::Texture> on, off;

    void OnCreate() override {
        // Looks for the room at each reading; without one the icon shows the microphone as off.
        auto read = [] {
            auto* voice = RoomController::Find<RoomVoice>();
            return voice && voice->IsSpeakingEnabled();
        };
        engine::Watch(*this, read, [this](bool isOn) { icon->texture = isOn ? on : off; });
    }
};

bool RoomVoice::MayRecord() {
    auto state = NativePermission::CheckPermission(NativePermission::Type::MICROPHONE);
    return state && *state == NativePermission::State::ALLOWED;
}

void RoomVoice::Init() {
    // The function is kept outside of the room, so it holds a Ref and answers false once that is
    // empty.
    VoiceMute::InitialMuteState() = [self = engine::Ref(this)](const std::string& account) {
        return self && self->IsMuted(account);
    };
    BlockUserRegistry::Changed().Add(*this, [this](const std::string&, bool) { MuteAll(); });
}

void RoomVoice::Term() { VoiceMute::InitialMuteState() = nullptr; }

void RoomVoice::EnableSpeaking(bool enable) {
    // Enabling twice would add a second trigger and lose the first; disabling twice would follow
    // an empty reference.
    if (enable == IsSpeakingEnabled()) return;
    if (enable)
        microphone_ = Object().Add<VoiceBroadcastTrigger>();
    else
        DestroyNow(*microphone_);
    TellThatSpeaking(enable);
}

bool RoomVoice::IsMuted(const std::string& account) const {
    return !IsListening() || BlockUserRegistry::IsBlocked(account);
}

void RoomVoice::MuteAll() const {
    std::string partner = Partner();
    for (VoiceMute* speaker : Object().GetAllBelow<VoiceMute>(true)) {
        const std::string& account = speaker->Object().name;
        // With a partner "b", speaker "a" is muted though not blocked, and "b" is still muted if
        // blocked. An empty partner leaves nobody out.
        bool isLeftOut = !partner.empty() && account != partner;
        speaker->SetMute(isLeftOut || IsMuted(account));
    }
}

}  // namespace VezeZurozu::Net

ENGINE_COMPONENT(VezeZurozu::Net::MicrophoneButton, "VezeZurozu.Net.MicrophoneButton", icon, on,
                 off)
