#pragma once

#include <string>

#include "engine/ui/Label.h"
#include "module/app/world/item/RewardPicture.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Asks whether to use an item, with how many there are, or to pay for some, with what they cost.
class WorldItemPopup : public WorldBasePopup {
public:
    /// Keys of the worlds' texts; the message gets the item's name.
    struct ItemContent {
        std::string itemKey;
        std::string message;
        std::string confirm;
        std::string cancel;
    };
    /// The message also gets how many there are, the bonus included.
    struct CostContent : ItemContent {
        int itemCount = 1;
        int bonusCount = 0;
    };

    engine::Ref<RewardPicture> picture;
    engine::Ref<engine::Label> messageText;
    engine::Ref<engine::Label> countText;
    engine::Ref<engine::Label> confirmText;
    engine::Ref<engine::Label> cancelText;

    /// Nobody agrees to an item that isn't known.
    static End Ask(const ItemContent& content);
    static End Ask(const CostContent& content);

private:
    /// Null when there is no such item.
    static WorldItemPopup* Make(const ItemContent& content);
    /// How many there are, or what so many cost.
    engine::Routine ShowCount(std::string itemKey, int bought);
};

}  // namespace QuveloWorld
