/*
 * Measures stretches of real time spent in one place and reports each to the analytics, and those
 * in private or public rooms also to a counter on the server. Room events choose the place and map
 * and restart the clock when the room's id changes; a pause, the quit and the destruction close
 * the running stretch.
 */
#include "module/app/world-network/events/DurationCalculator.h"

#include <utility>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/session/AccountRequests.h"
#include "module/app/state/StringParams.h"
#include "module/app/world-protocol/qw.pb.h"

using VezeZurozu::Net::DurationCalculator;

ENGINE_ENUM(DurationCalculator::Place, WidthLobby, PrivateRoom, PublicRoom, Party)
ENGINE_COMPONENT(DurationCalculator, "VezeZurozu.Net.DurationCalculator", worldDispatcher,
                 defaultPlace)

namespace VezeZurozu::Net {

int32_t DurationCalculator::elapsedMilliseconds() const {
    // The fraction of a millisecond is cut off: 2.0005 seconds give 2000.
    return static_cast<int32_t>((engine::Time::Real() - startTime_) * 1000);
}
void DurationCalculator::ResetDuration() { startTime_ = engine::Time::Real(); }

void DurationCalculator::SendDuration() {
    int32_t ms = elapsedMilliseconds();
    // A pause was reported when it began, and its time counts for nothing.
    if (paused_ || ms <= 0) return;
    std::string place = engine::EnumName(defaultPlace);
    QuveloAnalytics::AppendDuration(StringParams::Create('|', place, mapCode_),
                                    static_cast<float>(ms));
    if (defaultPlace == Place::PrivateRoom || defaultPlace == Place::PublicRoom) {
        using namespace Quvelo::Services::QuveloServiceManager;
        SendAsync(AccumUserCounterRequest("world.playtime", ms));
    }
    // Restarting here keeps a stretch from being counted twice when OnDestroy follows OnQuit.
    ResetDuration();
}

void DurationCalculator::OnWorldRoomInfo(const qwcommonpb::RoomInfo* room) {
    if (!room) return;
    bool isPublic = room->type() == qwcommonpb::Normal;
    if (isPublic || room->type() == qwcommonpb::Secret) {
        defaultPlace = isPublic ? Place::PublicRoom : Place::PrivateRoom;
        mapCode_ = room->mapcode();
    } else {
        // mapCode_ keeps the last room's map, so time in the lobby after "beach" is reported as
        // "WidthLobby|beach".
        defaultPlace = Place::WidthLobby;
    }
    // The same one tells itself again after a broken line.
    if (std::exchange(room_, room->id()) != room->id()) ResetDuration();
}

void DurationCalculator::OnCreate() {
    auto* rooms = worldDispatcher ? worldDispatcher->QueryEvent<World::RoomInfoEvent>() : nullptr;
    if (!rooms) return;
    rooms->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) { OnWorldRoomInfo(room); });
}

void DurationCalculator::OnPause(bool paused) {
    // Must come before paused_ is set, since SendDuration reports nothing while paused.
    if (paused) SendDuration();
    paused_ = paused;
    ResetDuration();
}

}  // namespace VezeZurozu::Net
