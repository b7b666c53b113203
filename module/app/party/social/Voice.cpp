/*
 * Gives RoomVoice what a party needs: a microphone button, signals that tell others who is
 * speaking, and reports for the statistics. A press on the button goes to OnButton, which switches
 * speaking or explains why it can not. TellThatSpeaking passes the new state on to the server and
 * the statistics, and Term reports how things stood at the end.
 */
#include "module/app/party/social/Voice.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloParty::Voice, "QuveloParty.Voice")

namespace QuveloParty {

namespace {

void Report(const QuveloAnalyticsExtensions::Parameters& details) {
    QuveloAnalyticsExtensions::SendAnalytics("partygame.voicechat.setting", details,
                                             AnalyticsType::Ferrow);
}

}  // namespace

void Voice::Init() {
    RoomVoice::Init();
    QuveloWorld::WorldButtonBind::Pressed("Microphone").Add(*this, [this] { OnButton(); });
    // A change of the settings may have turned listening on or off, so the muting is worked out
    // anew.
    GameSetting::Changed().Add(*this, [this] { MuteAll(); });
    auto* comms = Object().Get<VoiceComms>();
    // Without comms the button and the settings still work, but onSpeaking is never raised from
    // here.
    if (!comms) return;
    comms->playerStartedSpeaking.Add(
        *this, [this](const std::string& user) { onSpeaking.Raise(user, true); });
    comms->playerStoppedSpeaking.Add(
        *this, [this](const std::string& user) { onSpeaking.Raise(user, false); });
}

void Voice::Term() {
    RoomVoice::Term();
    // Listening is read from the settings at this moment, so those of the party must still be in
    // force.
    Report({{"finalstatus", IsListening() ? "on" : "off"},
            {"allowtorecord", MayRecord() ? "ALLOWED" : "DENIED"}});
}

void Voice::OnButton() {
    // Switching off comes before the checks, so it works without registration or permission.
    // Switching on asks for registration first, and a guest is not bothered with the question
    // about the microphone.
    if (IsSpeakingEnabled()) return EnableSpeaking(false);
    auto* lobby = World::Connector::instance();
    // Guests have read why not.
    if (lobby && lobby->NeedRegistration && lobby->NeedRegistration()) return;
    if (MayRecord()) return EnableSpeaking(true);
    QuveloWorld::WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT", .text = "QW_Alert_MicOff"});
}

bool Voice::IsListening() const { return GameSetting::VoiceListenEnabled(); }

void Voice::TellThatSpeaking(bool isEnabled) {
    if (auto* server = Static<Party::RpcManager>::Instance()) {
        // Nothing waits for the server's answer, and neither success nor failure changes anything
        // here.
        server->ChangeVoiceMode(isEnabled).Then(*this, {}, {});
    }
    Report({{"voicesetting", isEnabled ? "on" : "off"}});
}

}  // namespace QuveloParty
