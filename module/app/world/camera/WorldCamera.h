#pragma once

#include "module/app/room-common/TouchArea.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world/camera/CameraView.h"
#include "module/app/world/room/WorldFeature.h"

namespace Quvelo {
class QuveloContext;
}

namespace QuveloWorld {

/// Leads the world's camera: by the user's fingers, by the ground that turns below the user, and by the avatar that it
/// looks at. A tap on somebody shows who that is.
class WorldCamera : public PlayerFeature {
public:
    /// Before the camera itself moves.
    static constexpr int Order = 90;

    /// "TPS", "FPS" or "SELF", for what maps do; may be missing.
    engine::Shared<VezeZurozu::Net::StringVariable> viewMode;

    /// What the room is told of how the user looks at it; the same view only once.
    void SendChangeViewMode(int32_t view);

    void Init() override;
    void Begin() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnAvatar(PlayerInfo& player) override;
    void OnLateFrame() override;

private:
    void MeasureOn(const PlayerInfo& player);
    engine::Routine Measure(engine::Ref<Quvelo::QuveloContext> avatar);
    void TellView();
    void OnHit(engine::Collider* character) const;
    void FollowGround();
    void FollowGesture();
    void FollowFingers() const;

    engine::Ref<VezeZurozu::Net::TouchArea> touches_;
    engine::Ref<engine::SceneObject> ground_;
    float groundHeading_ = 0;
    /// The user's object that it has been aimed at.
    engine::Ref<engine::SceneObject> user_;
    bool hasWalked_ = false;
    /// On while the user makes a gesture, which one sees only from outside.
    engine::Ref<CameraView> gesture_;
    std::optional<int32_t> sentView_;
    engine::RoutineHandle measuring_;
};

}  // namespace QuveloWorld
