#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/avatar/PausedModes.h"
#include "module/app/world/movement/Movement.h"
#include "module/app/world/shop/ShopGoods.h"

namespace QuveloWorld {

/// Tries something of the shop on the user's avatar, only here and without counting as done. In the end the avatar does
/// and has what it did before.
class TryOn : public engine::Component {
public:
    void Show(const WorldShopData& goods);

    void OnCreate() override;
    void OnDestroy() override;

private:
    void TakeOff();
    void Act(const std::string& gesture) const;
    void Fly(JUMP_STATE state);
    /// Under the user, who sits on it.
    void Ride(const std::string& name);
    void SetSolid(bool isSolid) const;

    /// Who rides something stands meanwhile.
    engine::Ref<PausedModes> paused_;
    /// The one that the avatar was making; "" for none.
    std::string gesture_;
    std::string item_;
    bool flies_ = false;
    VezeZurozu::Net::PoolSlot vehicle_;
    engine::Ref<AvatarMode> riding_;
};

}  // namespace QuveloWorld
