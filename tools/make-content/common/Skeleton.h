#pragma once

#include <string>
#include <vector>

#include "engine/base/Math.h"

struct Bone {
    std::string name;
    int parent;
    /// In the world, at rest.
    engine::Vector3 at;
    engine::Quaternion turn;
    engine::Vector3 localAt;
    engine::Quaternion localTurn;
};

/// The figure's bones in their fixed order: 106 with the root, which has no name.
const std::vector<Bone>& Skeleton();
int BoneNumber(std::string_view name);
inline engine::Vector3 Joint(std::string_view name) {
    return Skeleton()[size_t(BoneNumber(name))].at;
}

/// The name of the same bone on the right side; bones of the middle keep theirs.
std::string OnTheRight(std::string name);
/// From the figure's object.
std::string PathOf(int bone, const std::vector<Bone>& bones = Skeleton());

/// A bone that only this piece has: it hangs on one of the body's, or on the one before it.
struct LooseBone {
    std::string name;
    std::string parent;
    engine::Vector3 at;
};
