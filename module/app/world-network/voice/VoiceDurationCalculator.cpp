/*
 * Adds up the seconds that the user speaks, apart for the room and for private chat, and reports
 * each sum. `startTime_` marks the stretch that is running, `spoken_` holds finished ones, and
 * Book moves them into the total of a mode. A change of chat, a pause and a report all book first,
 * so that time lands in the mode it was spoken in.
 */
#include "module/app/world-network/voice/VoiceDurationCalculator.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(VezeZurozu::Net::VoiceDurationCalculator, "VezeZurozu.Net.VoiceDurationCalculator",
                 area, worldDispatcher, localPlayerSpeaking, isPrivateChat)

namespace VezeZurozu::Net {

void VoiceDurationCalculator::OnCreate() {
    if (auto referrer = World::Connector::referrerInfo()) region_ = referrer->region;
    if (auto* rooms =
            worldDispatcher ? worldDispatcher->QueryEvent<World::RoomInfoEvent>() : nullptr) {
        rooms->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
            // The last known map stays, so that a later report can still name it.
            if (!room) return;
            mapType_ = qwcommonpb::MapType_Enum_Name(room->maptype());
            mapCode_ = room->mapcode();
        });
    }
    if (localPlayerSpeaking) {
        localPlayerSpeaking->OnChanged.Add(*this, [this](bool speaks) { OnSpeaking(speaks); });
    }
    if (isPrivateChat) {
        // Booked to the mode that has just ended: when a private chat begins, the time so far was
        // normal.
        isPrivateChat->OnChanged.Add(*this, [this](bool began) { Book(began ? Normal : Private); });
    }
}

void VoiceDurationCalculator::OnSpeaking(bool speaks) {
    // A repeated start keeps the first time.
    if (speaks && !startTime_) startTime_ = engine::Time::Real();
    if (speaks || !startTime_) return;
    spoken_ += engine::Time::Real() - *startTime_;
    startTime_.reset();
}

void VoiceDurationCalculator::Book(Mode mode) {
    bool speaks = startTime_.has_value();
    // Stopping closes the running stretch. Someone who speaks since 10 and is booked at 14 gets 4
    // seconds, and measuring goes on from 14.
    OnSpeaking(false);
    total_[mode] += std::exchange(spoken_, 0);
    OnSpeaking(speaks);
}

void VoiceDurationCalculator::OnPause(bool paused) {
    if (!paused) return OnSpeaking(localPlayerSpeaking && localPlayerSpeaking->value());
    // What passes in a pause is no speech.
    Book(Now());
    // Book has started measuring again if the user was speaking.
    startTime_.reset();
}

void VoiceDurationCalculator::SendDuration() {
    Book(Now());
    constexpr const char* names[] = {"voice_normal", "voice_1on1"};
    for (Mode mode : {Normal, Private}) {
        // The total is emptied as it is read, so that a report on quitting and another on
        // destroying don't count the same speech twice.
        auto ms = static_cast<int32_t>(std::exchange(total_[mode], 0) * 1000);
        if (ms < 1) continue;
        engine::Json report = engine::Json::Object();
        report.Set("chatmode", names[mode]).Set("ms", ms).Set("region", region_);
        report.Set("duid", QuveloService::DUID());
        if (!mapType_.empty()) report.Set("maptype", mapType_);
        if (!mapCode_.empty()) report.Set("place", mapCode_);
        QuveloAnalytics::CustomEvent(area, report);
    }
}

}  // namespace VezeZurozu::Net
