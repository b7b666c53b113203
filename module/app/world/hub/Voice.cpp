/*
 * Switches the user's microphone by its button and keeps the room and the statistics informed.
 * Init() ties the button, the listening setting, the watching mode, a new entry and the private
 * partner to the speaking and muting of RoomVoice. Muting is done anew whenever one of the things
 * it may depend on changes. Term() clears the shared partner and reports the final state.
 */
#include "module/app/world/hub/Voice.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/capture/VideoRecorderButton.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Voice, "QuveloWorld.Voice", privateChatTarget)

namespace QuveloWorld {

using World::WorldSetting;

namespace {

void Report(const QuveloAnalyticsExtensions::Parameters& details) {
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.voicechat.setting", details,
                                             AnalyticsType::Ferrow);
}

}  // namespace

void Voice::Init() {
    RoomVoice::Init();
    WorldButtonBind::Pressed("Microphone").Add(*this, [this] { OnButton(); });
    WorldSetting::Changed().Add(*this, [this] { MuteAll(); });
    // Who begins to watch doesn't go on talking.
    engine::Watch(
        *this, [] { return WorldFlags::Is(isObservationNone); },
        [this](bool plays) {
            // Starting to play again doesn't switch the microphone back on; the user has to press
            // the button.
            if (!plays && IsSpeakingEnabled()) EnableSpeaking(false);
        },
        engine::First::Skip);
    // Behind a broken line the room begins anew: it has forgotten who speaks, and who is heard.
    if (auto* entries = Channel<World::LocalPlayerEvent>()) {
        entries->handler.Add(*this, [this](uint16_t) {
            // Uses TellRoom() and not TellThatSpeaking(), since the user has changed nothing that
            // statistics should count. A microphone that is off needs no word.
            MuteAll();
            if (IsSpeakingEnabled()) TellRoom(true);
        });
    }
    // Keeps the feature once it is found and searches again while there is none. Without it the
    // partner is "", as outside of private talks.
    auto readPartner = [this, talk = engine::Ref<IOneToOne>()]() mutable {
        if (!talk) talk = Find<IOneToOne>();
        return talk ? talk->Partner() : std::string();
    };
    engine::Watch(*this, readPartner, [this](const std::string& partner) {
        // Comes before MuteAll(), because Partner() reads this variable and would otherwise still
        // give the former account.
        if (privateChatTarget) privateChatTarget->SetValue(partner);
        MuteAll();
    });
}

void Voice::Term() {
    RoomVoice::Term();
    // The variable is shared, so a partner left in it could outlast this room.
    if (privateChatTarget) privateChatTarget->SetValue("");
    Report({{"finalstatus", IsSpeakingEnabled() ? "on" : "off"},
            {"allowtorecord", MayRecord() ? "ALLOWED" : "DENIED"}});
}

void Voice::OnButton() {
    auto* recorder = engine::Scenes::First<VideoRecorderButton>();
    // Holds for switching off as well as on, as it comes before the state is looked at.
    if (recorder && recorder->IsRecording()) {
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Camera_DisableSetting_Voice");
    }
    bool isOn = IsSpeakingEnabled();
    auto* lobby = World::Connector::instance();
    // The checks from here on are for switching on; switching off passes them all.
    if (!isOn && lobby && lobby->NeedRegistration && lobby->NeedRegistration()) return;
    if (!isOn && !WorldSetting::VoiceListenEnabled()) {
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Alert_VoiceOFF");
    }
    // The permission is asked for when switching on, since isOn ends the condition first.
    if (isOn || MayRecord()) return EnableSpeaking(!isOn);
    WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT", .text = "QW_Alert_MicOff"});
}

bool Voice::IsListening() const { return WorldSetting::VoiceListenEnabled(); }
std::string Voice::Partner() const { return privateChatTarget ? privateChatTarget->value() : ""; }

void Voice::TellRoom(bool isSpeakingEnabled) const {
    if (auto* server = Static<World::RpcManager>::Instance()) {
        // Nothing waits for the answer: both handlers are empty.
        server->ChangeVoiceMode(isSpeakingEnabled).Then(*this, {}, {});
    }
}

void Voice::TellThatSpeaking(bool isEnabled) {
    TellRoom(isEnabled);
    Report({{"voicesetting", isEnabled ? "on" : "off"}});
}

}  // namespace QuveloWorld
