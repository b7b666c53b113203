#pragma once

#include <vector>

#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// A soft spot on the ground below a player; smaller, the higher the player is.
class AvatarShadow : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    /// After whatever carries characters.
    static constexpr int Order = 50;

    /// As long as the source lives.
    void Hide(const engine::Tracked& source) { hiders_.emplace_back(source); }

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnLateFrame() override;

private:
    VezeZurozu::Net::PoolSlot shadow_;
    engine::Ref<engine::SceneObject> figure_;
    engine::Ref<Quvelo::QuveloContext> avatar_;
    std::vector<engine::Ref<const engine::Tracked>> hiders_;
};

}  // namespace QuveloWorld
