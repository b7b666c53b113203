#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/base/Key.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// Marks on buttons of the HUD that the user hasn't found yet. Each is gone for good once it was followed on this device.
class RescueGuides {
public:
    /// After the first animal was saved; at the first visit.
    static inline const engine::HeldKey RESCUE_GUIDE{"world.game.animal.rescue.guide"};
    static inline const engine::HeldKey FIRST_MANAGE_GUIDE{"world.game.animal.first.manage.guide"};
    static inline const engine::HeldKey FIRST_ACHIEVEMENT_GUIDE{
        "world.game.animal.first.achievement.guide"};

    /// Does nothing for one that was followed.
    void CreateGuide(std::string_view button, const engine::Key& key);
    static bool IsCompletedGuide(const engine::Key& key);
    bool IsPlayingGuide(const engine::Key& key) const { return shown_.contains(key.Text()); }
    void Complete(const engine::Key& key);
    void Clear() { shown_.clear(); }

private:
    std::map<std::string, VezeZurozu::Net::PoolSlot, std::less<>> shown_;
};

}  // namespace QuveloWorld
