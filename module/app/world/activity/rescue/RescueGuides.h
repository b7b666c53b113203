#pragma once

#include <map>
#include <string>
#include <string_view>

#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// Marks on buttons of the HUD that the user hasn't found yet. Each is gone for good once it was followed on this device.
class RescueGuides {
public:
    /// After the first animal was saved; at the first visit.
    static constexpr std::string_view RESCUE_GUIDE = "world.game.animal.rescue.guide";
    static constexpr std::string_view FIRST_MANAGE_GUIDE = "world.game.animal.first.manage.guide";
    static constexpr std::string_view FIRST_ACHIEVEMENT_GUIDE =
        "world.game.animal.first.achievement.guide";

    /// Does nothing for one that was followed.
    void CreateGuide(std::string_view button, std::string_view key);
    static bool IsCompletedGuide(std::string_view key);
    bool IsPlayingGuide(std::string_view key) const { return shown_.contains(key); }
    void Complete(std::string_view key);
    void Clear() { shown_.clear(); }

private:
    std::map<std::string, VezeZurozu::Net::PoolSlot, std::less<>> shown_;
};

}  // namespace QuveloWorld
