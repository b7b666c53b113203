#pragma once

#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// In the right hand while that is stretched out for a picture: while the motions' "BlendRightHand" is 1.
class SelfieStick : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    /// Null while there is none.
    engine::SceneObject* Stick() const { return stick_.Get(); }

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;

private:
    void Show(bool isShown);

    VezeZurozu::Net::PoolSlot stick_;
    /// Of the present avatar.
    engine::Scope avatar_;
};

}  // namespace QuveloWorld
