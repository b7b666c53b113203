/*
 * Turns objects, and shows and hides them, by the time since the room was made. The rotator works
 * out its angle from that time in each frame, and the active state is looked up ten times a
 * second. As both come from the time and not from earlier steps, somebody who joins late sees the
 * same as the others.
 */
#include "module/app/world/area/motion/RoomClock.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/world-network/connection/RoomElapsed.h"

ENGINE_COMPONENT(QuveloWorld::ObjectSelfRotator, "QuveloWorld.ObjectSelfRotator", axis, speed)
ENGINE_COMPONENT(QuveloWorld::NetworkSyncActiveState, "QuveloWorld.NetworkSyncActiveState", targets,
                 startDelay, activeDuration, inactiveDuration)

namespace QuveloWorld {

void ObjectSelfRotator::OnFrame() {
    // An axis of no length cannot be normalized, so such an object is left alone.
    if (glm::length(axis) == 0) return;
    auto turned = [this](double degrees) {
        return glm::angleAxis(glm::radians(float(degrees)), glm::normalize(axis));
    };
    double elapsed = VezeZurozu::Net::RoomElapsed();
    if (std::isnan(elapsed)) {
        Object().SetLocalRotation(Object().LocalRotation() * turned(speed * engine::Time::Delta()));
    } else {
        // Counted from the first rotation, not the last one, so no errors add up. The remainder by
        // 360 is taken in double, before the angle becomes a float.
        Object().SetLocalRotation(start_ * turned(std::fmod(elapsed * speed, 360)));
    }
}

void NetworkSyncActiveState::OnCreate() {
    // Targets keep the state they have in the scene when nothing is to be shown.
    if (activeDuration <= 0 || targets.empty()) return;
    // Gets through because activeState_ begins as true.
    Show(false);
    constexpr double often = 0.1;
    engine::Every(
        *this, often,
        [this](float) {
            double elapsed = VezeZurozu::Net::RoomElapsed();
            if (!std::isnan(elapsed)) Show(GetActiveState(elapsed));
        },
        0);
}

bool NetworkSyncActiveState::GetActiveState(double elapsed) const {
    double since = elapsed - startDelay;
    if (since < 0) return false;
    // Shown for 5 seconds and hidden for 2, 13 seconds after the delay are 6 into a cycle of 7, so
    // hidden.
    return std::fmod(since, double(activeDuration) + inactiveDuration) <= activeDuration;
}

void NetworkSyncActiveState::Show(bool isActive) {
    // Targets are touched just at a change, not at every look.
    if (std::exchange(activeState_, isActive) == isActive) return;
    for (const auto& target : targets) {
        if (target) target->SetActive(isActive);
    }
}

}  // namespace QuveloWorld
