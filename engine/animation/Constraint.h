#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {

/// Keeps its object where others are: in each frame after all poses, in the order in which they were made.
class Constraint : public Component {
public:
    struct Source {
        Ref<SceneObject> object;
        /// Against the other sources'.
        float weight = 1;
    };
    std::vector<Source> sources;
    bool moves = true;
    /// As if it were a child: it turns with the sources, and `offset` with them.
    bool turns = false;
    Vector3 offset;
    Quaternion turn;

    void Apply();
};

}  // namespace engine
