#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/MotionGraph.h"
#include "engine/scene/Component.h"

namespace engine {

/// Replaces a clip of the graph for one player.
struct ClipOverride {
    Shared<Clip> clip;
    Shared<Clip> with;
};

/// A component beside a player that hears of its states.
class MotionListener {
public:
    virtual ~MotionListener() = default;
    virtual void OnStateBegin(std::string_view /*state*/, int /*layer*/) {}
    virtual void OnStateFrame(std::string_view /*state*/, int /*layer*/) {}
    virtual void OnStateEnd(std::string_view /*state*/, int /*layer*/) {}
};

/// A component that changes the pose after all players have written theirs.
class PoseListener {
public:
    virtual ~PoseListener() = default;
    virtual void OnPose() = 0;
};

namespace detail {
/// The World's step: players advance, then pose listeners.
void RunAnimation();
}  // namespace detail

/// Plays a graph on its object and what is below it. Objects are found by path when the graph begins.
class MotionPlayer : public Component {
public:
    /// Another one resets the parameters.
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
    /// Advances and writes the pose now.
    void Evaluate(float seconds);

    /// "" without a graph.
    std::string StateName(int layer = 0) const;
    /// 1 after one run, rising.
    float StateTime(int layer = 0) const;
    float StateLength(int layer = 0) const;

    float Number(std::string_view parameter) const;
    void SetNumber(std::string_view parameter, float value);
    bool Flag(std::string_view parameter) const { return Number(parameter) != 0; }
    void SetFlag(std::string_view parameter, bool value) { SetNumber(parameter, value ? 1 : 0); }
    /// Stays on until a transition uses it.
    void Trigger(std::string_view parameter) { SetNumber(parameter, 1); }
    bool HasParameter(std::string_view parameter) const;

    int LayerCount() const;
    float LayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);

    /// Restarts the default states.
    void OnEnable() override;

private:
    friend struct MotionRunner;
    friend void detail::RunAnimation();
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
