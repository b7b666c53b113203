#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/base/Ref.h"

namespace engine {

class SceneObject;

/// What a track of a clip moves. The number of its curves follows from it.
enum class TrackKind : uint8_t {
    Position,
    /// x, y, z, w; all zero counts as no rotation.
    Rotation,
    Scale,
    /// A shape of the object's figure, by `name`; 0 to 100.
    Shape,
    /// Whether the object is active: above one half.
    Active,
    /// A listed number of a component, "Label.size".
    Field,
};

struct ClipTrack {
    /// From the player's object; "" is the object itself.
    std::string path;
    TrackKind kind = TrackKind::Position;
    std::string name;
    std::vector<Curve> curves;
};

/// Calls a listed operation on the player's own object when the time passes.
struct ClipEvent {
    float time = 0;
    std::string operation;
    std::string text;
};

/// A motion: curves by object path and field, and events in the order of time.
class Clip : public Asset {
public:
    float length = 1;
    bool loops = true;
    std::vector<ClipTrack> tracks;
    std::vector<ClipEvent> events;

    /// Shows this moment on the object and what is below it; needs no player. Times beyond the ends wrap in a
    /// clip that loops.
    void Sample(SceneObject& object, float time) const;
    float Wrap(float time) const;
};

}  // namespace engine
