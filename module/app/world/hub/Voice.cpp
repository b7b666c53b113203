#include "module/app/world/hub/Voice.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world-network/dispatch/BlockUserRegistry.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-network/voice/VoiceMute.h"
#include "module/app/world/people/IOneToOne.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldToast.h"

namespace QuveloWorld {

using VezeZurozu::Net::BlockUserRegistry;
using VezeZurozu::Net::VoiceBroadcastTrigger;
using VezeZurozu::Net::VoiceMute;
using World::WorldSetting;

/// On the microphone's button: shows whether the user can be heard.
class MicrophoneButton : public engine::Component {
public:
    engine::Ref<engine::Picture> icon;
    engine::Shared<engine::Texture> on, off;

    void OnCreate() override {
        auto read = [] {
            auto* voice = VezeZurozu::Net::RoomController::Find<Voice>();
            return voice && voice->IsSpeakingEnabled();
        };
        engine::Watch(*this, read, [this](bool isOn) { icon->texture = isOn ? on : off; });
    }
};

void Voice::Init() {
    WorldButtonBind::Pressed("Microphone").Add(*this, [this] { OnButton(); });
    VoiceMute::InitialMuteState() = [self = engine::Ref(this)](const std::string& account) {
        return self && self->IsMuted(account);
    };
    WorldSetting::Changed().Add(*this, [this] { MuteAll(); });
    BlockUserRegistry::Changed().Add(*this, [this](const std::string&, bool) { MuteAll(); });
    auto readPartner = [this] {
        auto* talk = Find<IOneToOne>();
        return talk ? talk->Partner() : std::string();
    };
    engine::Watch(*this, readPartner, [this](const std::string& partner) {
        if (privateChatTarget) privateChatTarget->SetValue(partner);
        MuteAll();
    });
}

void Voice::Term() {
    VoiceMute::InitialMuteState() = nullptr;
    if (privateChatTarget) privateChatTarget->SetValue("");
}

void Voice::OnButton() {
    auto* lobby = World::Connector::instance();
    if (!microphone_ && lobby && lobby->NeedRegistration && lobby->NeedRegistration()) return;
    if (!microphone_ && !WorldSetting::VoiceListenEnabled()) {
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Alert_VoiceOFF");
    }
    EnableSpeaking(!microphone_);
}

void Voice::EnableSpeaking(bool enable) {
    if (enable == IsSpeakingEnabled()) return;
    if (enable)
        microphone_ = Object().Add<VoiceBroadcastTrigger>();
    else
        DestroyNow(*microphone_);
    if (auto* server = Static<World::RpcManager>::Instance()) {
        server->ChangeVoiceMode(enable).Then(*this, {}, {});
    }
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.voicechat.setting",
                                             {{"voicesetting", enable ? "on" : "off"}},
                                             AnalyticsType::Ferrow);
}

bool Voice::IsMuted(const std::string& account) const {
    return !WorldSetting::VoiceListenEnabled() || BlockUserRegistry::IsBlocked(account);
}

void Voice::MuteAll() {
    std::string partner = privateChatTarget ? privateChatTarget->value() : "";
    for (VoiceMute* speaker : Object().GetAllBelow<VoiceMute>(true)) {
        const std::string& account = speaker->Object().name;
        bool isLeftOut = !partner.empty() && account != partner;
        speaker->SetMute(isLeftOut || IsMuted(account));
    }
}

}  // namespace QuveloWorld

ENGINE_COMPONENT(QuveloWorld::Voice, "QuveloWorld.Voice", privateChatTarget)
ENGINE_COMPONENT(QuveloWorld::MicrophoneButton, "QuveloWorld.MicrophoneButton", icon, on, off)
