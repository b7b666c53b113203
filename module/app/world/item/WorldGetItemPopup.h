#pragma once

#include "engine/ui/Label.h"
#include "module/app/world/item/RewardPicture.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Tells for a moment what the user has got.
class WorldGetItemPopup : public WorldBasePopup {
public:
    engine::Ref<RewardPicture> picture;
    engine::Ref<engine::Label> messageText;

    static void Show(const Reward::View& reward, float seconds = 2);
};

}  // namespace QuveloWorld
