#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Animated.h"
#include "engine/animation/MotionGraph.h"

namespace engine {

/// Replaces a clip of the graph for one player.
struct ClipOverride {
    Shared<Clip> clip;
    Shared<Clip> with;

    friend bool operator==(const ClipOverride&, const ClipOverride&) = default;
};

/// A component beside a player that hears of its states, before the pose is written: of all, or only of those
/// that carry it.
class MotionListener {
public:
    virtual ~MotionListener() = default;
    virtual void OnStateBegin(std::string_view /*state*/, int /*layer*/) {}
    virtual void OnStateFrame(std::string_view /*state*/, int /*layer*/) {}
    virtual void OnStateEnd(std::string_view /*state*/, int /*layer*/) {}
};

/// Plays a graph on its object and what is below it. Objects are found by path, once, when the graph begins.
class MotionPlayer : public detail::Animated {
public:
    /// Another one resets parameters and layer weights.
    Shared<MotionGraph> graph;
    /// Empty plays the originals.
    std::vector<ClipOverride> overrides;
    float speed = 1;
    /// Off for crowds: a figure that no camera saw keeps its time but writes no bones.
    bool writesUnseen = true;

    MotionPlayer();
    ~MotionPlayer() override;

    /// The state begins at this share of its length; `Evaluate(0)` shows it at once. False for an unknown
    /// state.
    bool Play(std::string_view state, int layer = 0, float time = 0);
    /// The same, blended in over so many seconds.
    bool Fade(std::string_view state, float seconds, int layer = 0, float time = 0);
    /// Advances and writes the pose now, seen or not.
    void Evaluate(float seconds);

    /// "" without a graph.
    std::string StateName(int layer = 0) const;
    /// 1 after one run, rising.
    float StateTime(int layer = 0) const;
    /// Seconds of one run.
    float StateLength(int layer = 0) const;

    /// 0 for an unknown one; setting that is only logged.
    float Number(std::string_view parameter) const;
    void SetNumber(std::string_view parameter, float value);
    bool Flag(std::string_view parameter) const { return Number(parameter) != 0; }
    void SetFlag(std::string_view parameter, bool value) { SetNumber(parameter, value ? 1 : 0); }
    /// Stays on until a transition uses it.
    void Trigger(std::string_view parameter) { SetNumber(parameter, 1); }
    bool HasParameter(std::string_view parameter) const;

    int LayerCount() const;
    /// -1 for an unknown name.
    int LayerNumber(std::string_view name) const;
    /// The first layer always counts in full. 0 for an unknown one; setting that is only logged.
    float LayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);

private:
    /// Begins the first states anew; parameters and weights stay.
    void Restart() override;
    void Advance(float seconds) override;
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
