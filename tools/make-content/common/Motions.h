#pragma once

#include <vector>

#include "engine/animation/Clip.h"

/// The figure's clips, for a player on the object that holds the bone "body".
std::vector<engine::Shared<engine::Clip>> Motions();

struct Pose;
/// With strides as long as characters need them in worlds, so that their feet don't slide.
Pose WalkingFast(float t);
Pose RunningFast(float t);
/// On a seat as high as the knees.
Pose Sitting(float t);

/// Once around in a second, for what shows that somebody waits.
engine::Shared<engine::Clip> Turn();
