#pragma once

#include <optional>
#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Pointer.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldTutorialController.h"

namespace QuveloWorld {

/// The screen of somebody who shoots: points and shots, the aim, and how the last shot went.
class WorldShootingContollerUI : public WorldBasePopup, public engine::PointerListener {
public:
    /// Brings in the picture of the target that was hit.
    engine::Ref<QuveloTween> tween;
    engine::Ref<engine::Label> text_score, text_shot, text_max_shot, point;
    /// Where it was hit.
    engine::Ref<engine::SceneObject> shot;
    engine::Ref<engine::SceneObject> target;
    engine::Ref<engine::SceneObject> transAim;
    engine::Ref<engine::Picture> timer;
    engine::Color colorNormal, colorRed;
    /// While the user aims, and otherwise.
    engine::Ref<engine::SceneObject> go_help_shoot, go_help_info;
    engine::Ref<WorldTutorialController> tutorial;

    /// A finger that nobody else takes.
    engine::Event<int> pressed;

    void Reset();
    void ShowNumbers(int64_t score, int shots) const;
    void ShowMostShots(int shots) const;
    void ShowAim(bool isShown) const;
    void ShowHelpTop(bool isAiming) const;
    /// In design units from the middle; what the aim stands on, as a share of the screen.
    void MoveAim(engine::Vector2 at) const;
    engine::Vector2 AimInView() const;
    /// The other way round.
    engine::Vector2 FromView(engine::Vector2 share) const;
    /// What is left of the time, 1 to 0.
    void SetTimer(float share) const;
    /// `from`: the way from the middle of the target to its edge, 1 at most.
    void ShowHit(engine::Vector2 from);
    /// Nothing is seen of it after a miss.
    void HideHit();

    /// Over the aim. With a text for the first label in it.
    void ShowJudgement(const std::string& key, const std::string& text = {});
    void ShowPoints(int64_t score);
    void ShowFinish() { finish_.Show("Shooting/UIFX_PW_FINISH", Object()); }
    /// Flies from the aim to the number of shots.
    engine::Routine PlayBullet();

    int PointerKinds() const override { return Presses; }
    void OnPress(const engine::PointerEvent& event) override { pressed.Raise(event.finger); }

private:
    using PoolSlot = VezeZurozu::Net::PoolSlot;
    void ShowAt(PoolSlot& slot, const std::string& key, engine::Vector2 at,
                const std::string& text = {});

    bool showsHit_ = false;
    PoolSlot judgement_, points_, bullet_, icon_, load_, finish_;
};

}  // namespace QuveloWorld
