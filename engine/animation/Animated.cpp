/*
 * Keeps one list of the players that are switched on and, once a frame, advances them, then tells
 * the pose listeners, then applies the constraints, so that each stage finds the poses written by
 * the one before. An exception from a component is logged, and the others still get their turn.
 */
#include "engine/animation/Animated.h"

#include "engine/animation/Constraint.h"

#include <algorithm>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Scenes.h"

namespace engine::detail {

namespace {

/// Those that left are empty until the next frame, so that the list can be walked meanwhile.
Global<std::vector<Ref<Animated>>> players;

void Guard(Component& component, auto work) {
    try {
        work();
    } catch (...) {
        Log::Error(Describe(&component) +
                   " failed in its motion: " + Describe(std::current_exception()));
    }
}

}  // namespace

void Animated::OnEnable() {
    isNew_ = true;
    players->emplace_back(*this);
    Restart();
}

void Animated::OnDisable() {
    std::ranges::replace(*players, Ref<Animated>(*this), Ref<Animated>());
}

void RunAnimation() {
    std::erase_if(*players, [](const Ref<Animated>& player) { return !player; });
    // By index and with a copied Ref: Advance may switch on further players, which lengthens the
    // list and may move it. Those are reached in this same pass.
    for (size_t i = 0; i < players->size(); ++i) {
        Ref<Animated> player = (*players)[i];
        if (!player) continue;
        float seconds = std::exchange(player->isNew_, false) ? 0 : Time::Delta();
        Guard(*player, [&] { player->Advance(seconds); });
    }
    for (PoseListener* listener : Scenes::All<PoseListener>()) {
        auto* component = dynamic_cast<Component*>(listener);
        if (component->Active()) Guard(*component, [&] { listener->OnPose(); });
    }
    for (Constraint* constraint : Scenes::All<Constraint>()) {
        if (constraint->Active()) Guard(*constraint, [&] { constraint->Apply(); });
    }
}

}  // namespace engine::detail
