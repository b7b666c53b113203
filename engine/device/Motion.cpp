/*
 * Keeps the last motion state and finds from its gravity how the phone is held, which it passes on
 * to the screen.
 */
#include "engine/device/Motion.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/base/Ref.h"

namespace engine {

namespace {

struct Phone {
    Motion::State state;
    Orientation held = Orientation::Portrait;
};
Global<Phone> phone;

struct Way {
    Orientation held;
    Vector3 down;
};
// Where gravity points, in the phone's own axes, for each way of holding it.
constexpr std::array ways{
    Way{Orientation::Portrait, {0, -1, 0}}, Way{Orientation::PortraitUpsideDown, {0, 1, 0}},
    Way{Orientation::LandscapeLeft, {-1, 0, 0}}, Way{Orientation::LandscapeRight, {1, 0, 0}}};

}  // namespace

const Motion::State& Motion::Now() { return phone->state; }
Orientation Motion::Held() { return phone->held; }

void Motion::Set(const State& state) {
    phone->state = state;
    auto likeness = [&](const Way& way) { return glm::dot(way.down, state.gravity); };
    const Way& way = *std::ranges::max_element(ways, {}, likeness);
    // For gravity of length 1 this means within 60 degrees. {-0.1, 0.3, -0.95} reaches only 0.3,
    // so the last orientation stays, though the new state is kept.
    constexpr float flat = 0.5F;
    if (likeness(way) < flat) return;
    phone->held = way.held;
    Screen::Turn(way.held);
}

void Motion::Hold(Orientation orientation) {
    auto way = std::ranges::find(ways, orientation, &Way::held);
    // The other members of the state go back to their defaults.
    if (way != ways.end()) Set({.gravity = way->down});
}

}  // namespace engine
