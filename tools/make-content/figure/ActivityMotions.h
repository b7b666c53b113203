#pragma once

#include "engine/base/Json.h"
#include "engine/base/Math.h"

/// How avatars move in duels, when they fish, jump on skis, shoot and drive: layers of "figures/WorldMotions" that are
/// off until somebody does it. Each state has a clip of its own, which an activity may replace.
void AddActivityLayers(engine::Json& layers);

/// What drivers hold, as their seat sees it: a wheel before them, or the grips of a bar that go through the same places.
namespace steering {

constexpr float radius = 0.120F;
inline const engine::Vector3 middle(0, 0.452F, 0.152F);
/// From the wheel's middle to its top.
inline const engine::Vector3 up = glm::normalize(engine::Vector3(0, 0.66F, 0.75F));
/// Where hands lie: so far to the sides of the top.
constexpr float hands = 70;
/// Front wheels turn so far, and what is fixed to them.
constexpr float most = 14;
/// From a seat ahead to the axis of a bar.
constexpr float toTheAxis = 0.54F;

/// On the wheel, to the left of its top.
engine::Vector3 PointAt(float degrees);
/// Which way the wheel runs there, towards the top.
engine::Vector3 WayAt(float degrees);

}  // namespace steering
