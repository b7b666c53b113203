#pragma once

#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// The user's balances, shown for a moment while a reward flies to them.
class WorldRewardToast : public WorldBasePopup {
public:
    engine::Ref<engine::SceneObject> iconCoin;
    engine::Ref<engine::SceneObject> iconVokk;
};

}  // namespace QuveloWorld
