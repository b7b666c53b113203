#pragma once

#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/scene/DataAsset.h"

namespace engine {

struct MotionParameter {
    enum class Kind : uint8_t { Float, Int, Bool, Trigger };
    std::string name;
    Kind kind = Kind::Float;
    float value = 0;
};

struct MotionCondition {
    enum class Test : uint8_t { If, IfNot, Greater, Less, Equals, NotEqual };
    std::string parameter;
    Test test = Test::If;
    float value = 0;
};

struct MotionTransition {
    std::string to;
    std::vector<MotionCondition> conditions;
    /// Seconds of the blend.
    float duration = 0.25F;
    /// Not before this share of the state has played; below 0: at any time.
    float exitTime = -1;
};

/// A clip of a state that mixes several, full where the state's parameter has this value.
struct MotionBlend {
    Shared<Clip> clip;
    float at = 0;
};

struct MotionState {
    std::string name;
    Shared<Clip> clip;
    /// In place of one clip: several, mixed by a parameter, in rising order.
    std::vector<MotionBlend> blends;
    std::string blendParameter;
    float speed = 1;
    std::vector<MotionTransition> transitions;
    /// Types of components beside the player that hear only of the states that name them.
    std::vector<std::string> listeners = {};
};

struct MotionLayer {
    std::string name;
    /// The first one is where it begins.
    std::vector<MotionState> states;
    /// From whatever state plays.
    std::vector<MotionTransition> fromAny;
    float weight = 1;
    /// Adds what its clips differ from the rest pose.
    bool additive = false;
    /// Only objects at and below these paths; all when empty.
    std::vector<std::string> only;
};

/// States with their clips, in layers, and the parameters that lead from one to the other. A ".data" file.
class MotionGraph : public DataAsset {
public:
    std::vector<MotionParameter> parameters;
    std::vector<MotionLayer> layers;
};

}  // namespace engine
