#pragma once

#include <string>
#include <vector>

#include "engine/ui/Picture.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

namespace QuveloWorld::Game {

/// Somebody who was among the first at the top.
class JumpGameRankSlot : public engine::Component {
public:
    engine::Ref<engine::Graphic> thumb;
    /// Around the user's own.
    engine::Ref<engine::SceneObject> myEffect;
    engine::Ref<QuveloUIAnimation> anim;

    void Show(const std::string& user);

private:
    engine::Routine Load(std::string user);
};

/// The first three of a round. Each new one pushes the others aside.
class JumpGameRankUI : public engine::Component {
public:
    /// From one slot to the next.
    static constexpr float DISTANCE = 81.5F;

    std::vector<engine::Ref<JumpGameRankSlot>> slots;

    void OnCreate() override;
    void OnEnable() override;

private:
    void Refresh(bool isNew);
    engine::Routine Slide(std::vector<float> to);

    std::vector<std::string> shown_;
    engine::RoutineHandle slide_;
};

}  // namespace QuveloWorld::Game
