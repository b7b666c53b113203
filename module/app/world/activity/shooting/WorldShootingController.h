#pragma once

#include "module/app/world-protocol/Forward.h"
#include "module/app/world/activity/shooting/ShootingScore.h"
#include "module/app/world/activity/shooting/WorldShootingContollerUI.h"
#include "module/app/world/camera/CameraView.h"

namespace QuveloWorld {

class ShootingStay;

/// The user's own game at a booth: a finger that rests aims, and fires when it is lifted. Beside the stay; all of it
/// ends with that.
class WorldShootingController : public engine::Component {
public:
    /// A new game, also after the last one.
    void Begin();
    /// The server knows of the last shot.
    void OnShooting(const qwpb::ResShooting& answer);
    /// With the result so far.
    void EndGame() { Start(Finish(false)); }
    int ShotsLeft() const { return score_.ShotsLeft(); }

    void OnCreate() override;
    void OnDestroy() override;

private:
    engine::Routine Prepare();
    void SetUpCamera();

    // --- A shot
    void OnPress(int finger);
    engine::Routine Aim(int finger);
    /// On the next target.
    void PlaceAim();
    /// So far the finger has gone since then.
    void FollowFinger(engine::Vector2 way);
    void Shoot();
    void Hit(const engine::CastHit& hit);
    void ShowShot(const ShootingScore::Shot& shot, engine::Vector3 place);
    engine::Routine GetFreeShot();
    engine::Routine GoOn(bool isNewRecord);
    engine::Routine Finish(bool isNewRecord);

    // --- Targets
    void SpawnTargets(bool returning);
    ShootingTargetController* NextTarget() const;
    void PingTarget();

    WorldShootingObjectArea* Booth() const;
    void ShowNumbers() const;

    engine::Ref<WorldShootingContollerUI> ui_;
    engine::Ref<CameraView> view_;
    engine::Ref<WorldBasePopup> result_;
    ShootingBonus bonus_;
    ShootingScore score_;
    /// Of all games, as the server says.
    int64_t allPoints_ = 0;
    bool isReady_ = false;
    /// Shots that are still on their way to the counter.
    int flying_ = 0;
    /// Where the aim appeared, and how far the finger has taken it.
    engine::Vector2 aim_, moved_;
    VezeZurozu::Net::PoolSlot ping_;
};

}  // namespace QuveloWorld
