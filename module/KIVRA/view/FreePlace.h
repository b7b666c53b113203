#pragma once

#include <vector>

#include "engine/graphics/Camera.h"

namespace KIVRA {

/// Looks for places in the picture where nobody stands in anybody, and each face is seen.
class FreePlace {
public:
    /// `ahead` leads away from the camera on the ground on which all stand; `isFloor`: what is farther away there comes to
    /// lie above the picture. `covered`: shares of the picture with something over them. `faces`: those with faces that it
    /// shows itself. Before what lies below these one may stand.
    FreePlace(const engine::Camera& camera, engine::Vector3 ahead, engine::Vector3 up, bool isFloor,
              const std::vector<engine::Rect>& covered, const std::vector<engine::Rect>& faces);

    /// They stay where they stand.
    void Add(const engine::SceneObject& others) { others_.push_back(GroupOf(others)); }
    struct Places {
        /// Of each from where they are.
        std::vector<engine::Vector3> ways;
        /// Of all, in shares of what they have.
        float size = 1;
    };
    /// Who is alone stays if that can be; several stand beside each other in the middle, and where that isn't enough
    /// farther away, or on a floor smaller. What has no body for fingers stays.
    Places PlacesOf(const std::vector<engine::SceneObject*>& newcomers);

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
        engine::Vector3 feet;
        /// Around them, on the picture.
        float left = 0;
        float right = 0;
    };
    struct Place {
        engine::Vector3 way;
        /// 0: all is well.
        int trouble = 0;
    };
    /// Where all stand, and how much is wrong with that.
    struct Row {
        std::vector<engine::Vector3> ways;
        int trouble = 0;
    };
    /// Neither looks further once it is no better than `least`.
    Row BesideEachOther(const std::vector<Group>& groups, float behind, int least);
    Row InTheMiddle(const std::vector<Group>& groups, float behind, int least);
    Group GroupOf(const engine::SceneObject& object) const;
    static void Measure(Group& group);
    static Group Smaller(Group group, float size);
    static Group Moved(Group group, engine::Vector3 way);
    Place Find(const Group& group, float behind) const;
    /// Looks no further once there is so much.
    int Trouble(const Group& group, int most) const;
    int Outside(const Group& group) const;
    int HidesFaces(const Group& group) const;
    static int Covers(const Group& group, const Group& other);
    int StandsIn(const Group& group, const Group& other) const;
    float Apart(engine::Vector3 one, engine::Vector3 other) const;

    engine::Matrix4 view_;
    /// Of what is seen, half its width and height at a distance of one.
    engine::Vector2 half_;
    engine::Vector3 ahead_;
    engine::Vector3 right_;
    bool isFloor_;
    struct Box {
        engine::Vector2 min;
        engine::Vector2 max;
    };
    std::vector<Box> covered_;
    std::vector<Box> faces_;
    std::vector<Group> others_;
    /// Else places are looked for as if it went on at both sides.
    bool endsPicture_ = true;
};

}  // namespace KIVRA
