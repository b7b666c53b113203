#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "module/app/world/movement/Movement.h"
#include "module/app/world/shop/ShopGoods.h"

namespace QuveloWorld {

/// Tries something of the shop on the user's avatar, only here and without counting as done. In the end the avatar does
/// and has what it did before.
class TryOn : public engine::Component {
public:
    void Show(const WorldShopData& goods);

    void OnCreate() override;
    void OnDestroy() override { TakeOff(); }

private:
    void TakeOff();
    static void Act(const std::string& gesture);
    void Fly(JUMP_STATE state);

    /// The gesture of before; "" for none.
    std::string gesture_;
    std::string item_;
    bool flies_ = false;
};

}  // namespace QuveloWorld
