#pragma once

#include <string>
#include <string_view>

#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// What somebody who fishes has in the right hand: the rod, or a fish. It comes again with each new avatar.
class FishingHands : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    /// By its key; "" is everybody's first one.
    void LoadFishingRod(const std::string& rod);
    /// Plays on the rod, while there is one.
    void PlayFishingObjectAnimation(std::string_view clip) const;
    /// In place of the rod, with a glow for its size: "S" to "XL".
    void LoadFishResource(std::string_view species, const std::string& size);
    void Free();
    /// Where the line leaves the rod; null without one.
    engine::SceneObject* Tip() const;

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnDestroy() override { Free(); }

private:
    /// Null without an avatar.
    engine::SceneObject* Hand() const;
    void Show();

    /// Keys in the common pool.
    std::string held_;
    std::string glow_;
    VezeZurozu::Net::PoolSlot heldSlot_;
    VezeZurozu::Net::PoolSlot glowSlot_;
    VezeZurozu::Net::PoolSlot pop_;
};

}  // namespace QuveloWorld
