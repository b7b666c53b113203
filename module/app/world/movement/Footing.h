#pragma once

#include <optional>
#include <string>

#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// What a character stands on, and where it stands there, as all devices of the room work it out:
///
/// | Ground | Local position |
/// |---|---|
/// | none, or nothing of the map | the world's; the path is "" |
/// | of size 1 | within the ground's place and turn |
/// | of another size, and every ground of a map that users have built | metres from the ground's origin along the world's axes, as these lay when the character stepped on it; from then on they turn with the ground |
class Footing {
public:
    void StepOn(engine::SceneObject* ground);
    /// Null: nothing, or it is gone.
    engine::SceneObject* Ground() const { return ground_.Get(); }
    /// "" for none and for what isn't part of the map.
    const std::string& Path() const { return path_; }

    engine::Vector3 ToLocal(engine::Vector3 position) const;
    engine::Vector3 ToWorld(engine::Vector3 local) const;

    /// Takes the object along with what the ground has moved and turned since the last time.
    void Carry(engine::SceneObject& object);

private:
    bool HasPlace() const { return ground_ && !path_.empty(); }

    engine::Ref<engine::SceneObject> ground_;
    std::string path_;
    /// Turns the axes back to the world's, for grounds without a place of their own.
    std::optional<engine::Quaternion> axes_;
    uint32_t moves_ = 0;
    /// Where the ground was.
    engine::Matrix4 before_{1};
};

/// The map's object at that path that one can stand on; null for any other.
engine::SceneObject* FindMapGround(const std::string& path);

}  // namespace QuveloWorld
