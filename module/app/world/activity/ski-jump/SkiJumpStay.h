#pragma once

#include <functional>
#include <optional>
#include <string>

#include "module/app/world/activity/Activity.h"
#include "module/app/world/activity/ski-jump/WorldSkiJumpController.h"
#include "module/app/world/movement/CharacterSeat.h"

namespace QuveloWorld {

/// Somebody on a ski jump, as everybody sees it.
class SkiJumpStay : public ActivityStay {
public:
    // Seconds.
    static constexpr float SKI_JUMP_WAIT_READY_DURATION = 4;
    static constexpr float SKI_JUMP_WAIT_START_DURATION = 0.4F;
    static constexpr float SKI_JUMP_DOWNHILL_DURATION = 12.4F;
    static constexpr float SKI_JUMP_JUMPING_DURATION = 11;
    static constexpr float SKI_JUMP_FAILED_DURATION = 2.7F;
    static constexpr float SKI_JUMP_JUMP_LATENCY_BUFFER = 1;
    static constexpr float SKI_JUMP_LAND_LATENCY_BUFFER = 0.5F;

    /// On the hill, with those skis. The seed chooses how the avatar flies, for everybody alike.
    void Stand(int64_t seed, const std::string& ski);
    // `since`: that step began so many seconds ago.
    void SlideDown(float since = 0);
    /// By the score of the take-off; without one it has failed.
    void Fly(float score, float since = 0);
    void Land(const std::string& landing, float score, float since = 0);

    /// Null while the map isn't there, or lacks it.
    WorldSkiJumpObjectArea* Area() const { return WorldSkiJumpObjectArea::Find(place); }
    /// It began before the map was there.
    bool MissesHill() const { return Area() && !Object().Get<CharacterSeat>(); }
    /// How it goes on for who sees the hill only later.
    struct Course {
        int64_t seed = 0;
        std::string ski;
        std::function<void(SkiJumpStay& stay, float since)> step;
        double began = 0;
    };
    Course course;
    /// What the avatar does.
    void Animate(std::string_view name, std::string_view effect = {}) const;
    /// Over all other shoes.
    void PutOnSkis() const;
    /// It leaves the ground.
    void LeaveHill();

    void OnDestroy() override;

private:
    void Begin(float since, decltype(Course::step) step, engine::Routine run);
    engine::Routine RunDown(float since);
    engine::Routine RunFlight(float score, float since);
    engine::Routine RunLanding(std::string landing, float score, float since);
    void ShowLanding(const std::string& landing, float score) const;

    bool hasFailed_ = false;
    /// As long as the hill has the shadow.
    std::optional<engine::Scope> onHill_;
};

}  // namespace QuveloWorld
