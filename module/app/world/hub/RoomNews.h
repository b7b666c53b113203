#pragma once

#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/MessageBoxContent.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Tells the user what happens to the room itself, and the services that it was entered.
class RoomNews : public WorldFeature {
public:
    void Init() override;
    void OnMapLoaded() override;

private:
    void OnEntered(const qwcommonpb::RoomInfo& room);
    void OnChangeOwner(const std::string& owner) const;
    void OnNotice(const std::string& message) const;
    engine::Routine ShowNotices(std::vector<MessageBoxContent> notices);
    /// Into the room's log.
    void Log(const std::string& text, bool isJoin) const;

    std::string mapCode_;
    bool wasEntered_ = false;
    /// Statistics wait for how long the way took.
    bool isTimed_ = false;
};

}  // namespace QuveloWorld
