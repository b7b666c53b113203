#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <utility>

#include "engine/animation/Clip.h"
#include "engine/base/Math.h"
#include "tools/make-content/common/Skeleton.h"

/// A hand that lies on the body, whatever that does. It is told for the left one, on the figure at rest.
struct Touch {
    std::string bone;
    engine::Vector3 wrist;
    /// Where these point.
    engine::Vector3 fingers;
    engine::Vector3 palm;
    engine::Vector3 elbow{-1, 0, -0.6F};
    /// 0 leaves the arm as it is.
    float share = 1;
};

/// How a bone differs from its rest: degrees about the world's axes (x: forward is negative), and for the hips
/// metres.
struct Pose {
    std::map<std::string, engine::Vector3> turns;
    engine::Vector3 hips;
    /// By side.
    std::map<char, Touch> hands;

    /// Both sides alike; turns about y and z are mirrored.
    void Both(const std::string& left, const std::string& right, engine::Vector3 turn);
    void Fingers(char side, float bend,
                 std::initializer_list<const char*> fingers = {"index", "middle", "ring",
                                                               "little"});
};

/// Where a bone of a pose is, and how it is turned from its rest.
struct Posed {
    engine::Vector3 at;
    engine::Quaternion turn;

    /// Where the bone brings what is at that place at rest.
    [[nodiscard]] engine::Vector3 Point(const Bone& bone, engine::Vector3 atRest) const {
        return at + turn * (atRest - bone.at);
    }
};
Posed Find(const Pose& pose, int bone);

/// Soft from one value to the next, with a hold between: pairs of a share of the clip and a value.
float Keyed(float t, std::initializer_list<std::pair<float, float>> keys);
/// From 0 to 1 and back, `times` within the clip.
float Wave(float share, float times = 1, float shift = 0);

/// At rest on both feet, breathing.
Pose Standing(float t);
/// The same with the weight on the right leg: hips and shoulders lean against each other, the free knee is soft.
Pose AtEase(float t);
/// Bends both legs so that the feet are where `AtEase` has them, on tiptoe by so many degrees. Whatever follows it then
/// keeps its feet.
void StandAtEase(Pose& pose, float tiptoe = 0);
/// Bends hips, knees and ankles alike, with the feet on the ground.
void Crouch(Pose& pose, float degrees);
/// Raises who has a foot in the ground, as toes are that point down.
void LiftOffTheGround(Pose& pose);

struct Mood {
    float smile = 80;
    float open = 0;
    float wide = 0;
    float closed = 0;
};

/// A pose for each moment, and the face to it.
struct Motion {
    const char* name;
    /// Seconds.
    float length;
    Pose (*poseAt)(float share);
    Mood mood = {};
    /// Others end where they began, too, and stay there.
    bool loops = true;
};
engine::Shared<engine::Clip> Bake(const Motion& motion);
