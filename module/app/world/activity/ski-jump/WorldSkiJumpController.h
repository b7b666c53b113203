#pragma once

#include <vector>

#include "engine/scene/Routine.h"
#include "engine/ui/Label.h"
#include "module/app/world/activity/TapScreen.h"
#include "module/app/world/activity/ski-jump/WorldSkiJumpObjectArea.h"
#include "module/app/world/screen/QuveloWorldText.h"

namespace QuveloWorld {

/// A word with a dark edge, to be read on snow.
class WorldSkiJumpWord : public QuveloWorldText {
public:
    void OnFill(engine::UiMesh& mesh) override;
};

/// Tells the user what to do.
class WorldSkiJumpNotice : public engine::Component {
public:
    engine::Ref<engine::Label> noticeText;
    engine::Ref<QuveloUIAnimation> tweenAnimation;

    /// Nothing while one is read.
    void Open(const std::string& notice);
    void Close();
    bool IsOpened() const { return isOpened_; }

private:
    bool isOpened_ = false;
};

/// The screen of the user's own ski jump: he taps in three phases, and it tells how well.
class WorldSkiJumpController : public TapScreen {
public:
    enum class PHASE : int32_t { DOWN, JUMP, LAND };
    /// Their names are what the server knows.
    enum class RESULT : int32_t { NOT_GOOD, GOOD, GREAT, BEAUTIFUL, EXCELLENT, MISS };
    enum class STATE : int32_t { WAIT, DOWNHILL, READY, JUMP, JUMPING, LAND, RESULT };
    struct Outcome {
        RESULT result = RESULT::MISS;
        float magnification = 0;
        int touchCount = 0;
    };

    float resultConstValue = 1;
    engine::Shared<WorldSkiJumpObjectSetting> setting;
    engine::Ref<WorldSkiJumpNotice> notice;
    engine::Ref<engine::SceneObject> readyEffect;
    /// The buttons for take-off and landing.
    engine::Ref<engine::SceneObject> jumpButton;
    engine::Ref<engine::SceneObject> landButton;
    /// The time of a phase, how much of it is over, and the windows in it.
    engine::Ref<engine::SceneObject> area;
    engine::Ref<engine::SceneObject> progress;
    std::vector<engine::Ref<engine::SceneObject>> rects;
    /// In the order of `RESULT`.
    std::vector<engine::Ref<engine::SceneObject>> phaseEffects;

    void UpdateSkiJumpState(STATE state);
    void ShowPhaseResult(RESULT result) const;
    /// To the phase's end. All taps between two of its ticks are one.
    engine::RoutineOf<Outcome> StartEvent(PHASE phase);
    /// So many until now, the last one at that place of the screen.
    engine::Event<int, engine::ScreenPoint> onUpdate;

    static float GetPhaseDuration(const WorldSkiJumpObjectSetting& setting, PHASE phase);
    /// What a first tap at that moment is worth. Seconds; none for no tap.
    static Outcome Judge(const WorldSkiJumpObjectSetting& setting, PHASE phase,
                         std::optional<float> firstTap, int touchCount);

private:
    void OnTap(const engine::PointerEvent& event) override;
    void ShowWindows(PHASE phase) const;

    PHASE phase_ = PHASE::DOWN;
    bool hasInput_ = false;
    engine::ScreenPoint touched_;
};

}  // namespace QuveloWorld
