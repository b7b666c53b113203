#pragma once

#include "module/app/room-common/TouchArea.h"
#include "module/app/world/hub/WorldFeature.h"

namespace QuveloWorld {

/// Leads the world's camera: by the user's fingers, by the ground that turns below the user, and by the avatar that it
/// looks at. A tap on somebody shows who that is.
class WorldCamera : public PlayerFeature {
public:
    /// Before the camera itself moves.
    static constexpr int Order = 90;

    void Init() override;
    void OnAvatar(PlayerInfo& player) override;
    void OnLateFrame() override;

private:
    void OnHit(engine::Collider* character) const;
    void FollowGround();

    engine::Ref<VezeZurozu::Net::TouchArea> touches_;
    engine::Ref<engine::SceneObject> ground_;
    float groundHeading_ = 0;
    bool hasBegun_ = false;
    bool hasWalked_ = false;
};

}  // namespace QuveloWorld
