#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Event.h"

namespace QuveloWorld {

/// What an item does while it is at work. The names stand in tables, too.
enum class ITEM_TYPE : int32_t {
    NONE,
    EFFECT,
    ROCKET_JUMP,
    PARACHUTE,
    SUPER_JUMP,
    ATTACH_ITEM,
    SWITCH_ANIM,
    QUVELO_SCALE,
    EFFECT_SKY
};

/// The feature that knows which items are at work on whom.
class IItems {
public:
    struct ActivatedItem {
        std::string key;
        ITEM_TYPE type;
        /// Real time.
        double since;
        double until;
    };

    virtual ~IItems() = default;
    virtual std::vector<ActivatedItem> GetActivatedList(std::string_view user) const = 0;
    virtual bool Has(std::string_view user, ITEM_TYPE type) const = 0;
    /// The account.
    virtual engine::Event<const std::string&>& OnChanged() = 0;
    /// Asks where needed, then the server; then it works for everybody. Answers once the server has taken it, or that it
    /// wasn't used.
    virtual engine::Answer<> UseItem(const std::string& key, const std::string& target = {}) = 0;
    virtual void DeactivateItem(const std::string& key) = 0;
};

}  // namespace QuveloWorld
