#pragma once

#include <vector>

#include "engine/graphics/Camera.h"

namespace KIVRA {

/// Looks for places in the picture where nobody stands in anybody, and each face is seen.
class FreePlace {
public:
    /// `ahead` leads away from the camera on the ground on which all stand. `covered`: shares of the picture with
    /// something over them.
    FreePlace(const engine::Camera& camera, engine::Vector3 ahead, engine::Vector3 up,
              const std::vector<engine::Rect>& covered);

    /// They stay where they stand.
    void Add(const engine::SceneObject& others) { others_.push_back(GroupOf(others)); }
    /// The way of each from where they are to their place. Whoever can stay stays; else they stand beside each other, in
    /// turns to the right and to the left, and farther away where that isn't enough. What has no body for fingers stays.
    std::vector<engine::Vector3> WaysOf(const std::vector<engine::SceneObject*>& newcomers);

private:
    // All as the camera sees it: x to the right, z away from it.

    struct Person {
        engine::Vector3 middle;
        engine::Vector3 head;
        float radius = 0;
    };
    struct Group {
        std::vector<Person> people;
        /// Their bones, and around their heads.
        std::vector<engine::Vector3> points;
    };
    struct Place {
        engine::Vector3 way;
        /// 0: all is well.
        int trouble = 0;
    };
    Group GroupOf(const engine::SceneObject& object) const;
    static Group Moved(Group group, engine::Vector3 way);
    Place Find(const Group& group, float behind) const;
    int Trouble(const Group& group) const;
    int Outside(const Group& group) const;
    static int Covers(const Group& group, const Group& other);
    int StandsIn(const Group& group, const Group& other) const;
    float Apart(engine::Vector3 one, engine::Vector3 other) const;

    engine::Matrix4 view_;
    /// Of what is seen, half its width and height at a distance of one.
    engine::Vector2 half_;
    engine::Vector3 ahead_;
    engine::Vector3 right_;
    struct Box {
        engine::Vector2 min;
        engine::Vector2 max;
    };
    std::vector<Box> covered_;
    std::vector<Group> others_;
};

}  // namespace KIVRA
