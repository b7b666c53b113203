#pragma once

#include <functional>
#include <string>

#include "engine/scene/Routine.h"

/// What the way into worlds and parties asks of the features that are there. They install their answers at start-up;
/// until then nothing is loaded.
struct EntryFeatures {
    /// The home's cards of that id, unless they are there.
    std::function<engine::Routine(std::string id)> loadCards = [](std::string) {
        return Nothing();
    };
    /// The figure that the user sees becomes his avatar; false when the service hasn't got it.
    std::function<engine::RoutineOf<bool>()> createAvatar = []() -> engine::RoutineOf<bool> {
        co_return false;
    };
    /// How tall avatars are without deformations, once it was measured.
    float defaultHeight = unknownHeight;
    static constexpr float unknownHeight = 1.2F;
    /// Leaving the world leads to the home's main menu, not to its worlds.
    bool exitToMain = false;

    static EntryFeatures& Now();

private:
    static engine::Routine Nothing() { co_return; }
};
