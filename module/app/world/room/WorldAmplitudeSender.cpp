/*
 * Gathers contact events during a visit in a map and sends them together when Term runs. Speech
 * comes in through the voice component's event, which Init subscribes to; chat and camera are
 * noted by calls from outside. The first note under a key stays, and later ones with the same key
 * change nothing.
 */
#include "module/app/world/room/WorldAmplitudeSender.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/voice/VoiceComms.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/room/IWorldRoom.h"

ENGINE_COMPONENT(QuveloWorld::WorldAmplitudeSender, "QuveloWorld.WorldAmplitudeSender")

namespace QuveloWorld {

void WorldAmplitudeSender::Init() {
    auto* voice = engine::Scenes::First<VoiceComms>();
    if (!voice) return;
    voice->playerStartedSpeaking.Add(*this, [this](const std::string& user) {
        // The event names whoever began to speak, so the others in the room are filtered out here.
        if (user == Account::id()) UserSpeaks();
    });
}

void WorldAmplitudeSender::NoteTalk(const std::string& event) {
    auto* entry = Find<IWorldRoom>();
    const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
    const char* access = room ? AccessName(*room) : "public";
    auto* talk = Find<IOneToOne>();
    const char* chatMode = talk && !talk->Partner().empty() ? "1:1" : "normal";
    // The room type is not part of the key: "qw_voicenormal" and "qw_voice1:1" are two entries,
    // each with the room type of its first note.
    sendLogs_.try_emplace(event + chatMode,
                          Log{event, {{"roomtype", access}, {"chattype", chatMode}}});
}

void WorldAmplitudeSender::CameraShoot(std::string_view view) {
    constexpr const char* event = "qw_camera_shoot";
    sendLogs_.try_emplace(event + std::string(view), Log{event, {{"mode", std::string(view)}}});
}

void WorldAmplitudeSender::Term() {
    // The exchange leaves the member empty before anything is sent, so a second Term doesn't send
    // the same logs again.
    for (const auto& [key, log] : std::exchange(sendLogs_, {})) {
        QuveloAnalyticsExtensions::SendAnalytics(log.event, log.parameters, AnalyticsType::All);
    }
}

}  // namespace QuveloWorld
