#pragma once

#include <optional>

#include "module/app/world-protocol/Forward.h"
#include "module/app/world/activity/Activity.h"
#include "module/app/world/activity/shooting/WorldShootingObjectArea.h"

namespace QuveloWorld {

/// Somebody at a booth of the shooting range.
class ShootingStay : public ActivityStay {
public:
    /// Of this game, as the room has told.
    std::optional<int64_t> points;

    /// At the booth, once that and the avatar are there.
    void Appear();
    void OnDestroy() override;

private:
    void ShowBusy(qwpb::RoomPlayer_Busy busy) const;

    bool isThere_ = false;
};

}  // namespace QuveloWorld
