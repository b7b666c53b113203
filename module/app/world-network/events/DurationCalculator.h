#pragma once

#include <optional>
#include <string>

#include "engine/scene/Component.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"
#include "module/app/world-network/events/MemberEvents.h"

namespace VezeZurozu::Net {

/// Measures how long the user stays in one kind of place, and reports each stretch.
class DurationCalculator : public engine::Component {
public:
    enum class Place : uint8_t { WidthLobby, PrivateRoom, PublicRoom, Party };
    /// At the application's end before it sends the statistics.
    static constexpr int Order = -100;

    /// Where worlds are entered; none in a party.
    engine::Shared<StreamDispatcherBase> worldDispatcher;
    /// Where the user is until a room is told.
    Place defaultPlace = Place::WidthLobby;

    int32_t elapsedMilliseconds() const;
    void ResetDuration();
    /// Reports the present stretch and begins a new one.
    void SendDuration();
    /// In another room, what was not reported yet does not count.
    void OnWorldRoomInfo(const qwcommonpb::RoomInfo* room);

    void OnCreate() override;
    void OnStart() override { ResetDuration(); }
    void OnPause(bool paused) override;
    void OnQuit() override { SendDuration(); }
    void OnDestroy() override { SendDuration(); }

private:
    std::string mapCode_ = "none";
    /// Its id; nothing until one is known.
    std::optional<std::string> room_;
    double startTime_ = 0;
    bool paused_ = false;
};

}  // namespace VezeZurozu::Net
