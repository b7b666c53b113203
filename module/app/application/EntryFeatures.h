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
    /// How tall avatars are without deformations, once it was measured.
    float defaultHeight = unknownHeight;
    static constexpr float unknownHeight = 1.2F;
    /// Leaving the world leads to the home's main menu, not to its worlds.
    bool exitToMain = false;

    static EntryFeatures& Now();

private:
    static engine::Routine Nothing() { co_return; }
};
