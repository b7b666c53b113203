#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Routine.h"

/// Decides what becomes of what is open when something else is wanted, and changes scenes, one after the other. What was
/// asked for last counts: another scene takes the place of one that is on its way, and the same one twice is one change.
/// In `shell/SceneLoading.cpp`.
class SceneChange {
public:
    // --- X is wanted while Y is open

    enum class Open : uint8_t { Home, ScreenAtHome, World, OtherPlace, OnTheWay };
    enum class Wanted : uint8_t { OtherPlace, SamePlace, Screen, Quests };
    /// What is done, in this order.
    struct Way {
        /// Waits until the user is where he is on the way to, and then looks anew.
        bool arrives = false;
        /// Closes the screens above, once the user knows what isn't saved.
        bool closes = false;
        bool goesHome = false;
        /// Goes there, opens it, or tells the place that it is wanted again.
        bool follows = false;

        bool operator==(const Way&) const = default;
    };
    static Way WayTo(Wanted wanted, Open open);
    static Open WhatIsOpen();
    /// For links, people and the shell. Of several wishes the last one counts; `refused` hears when another one took its
    /// place, or when the user would rather keep what isn't saved.
    static void Want(Wanted wanted, std::function<void()> follow,
                     std::function<void()> refused = {});
    /// How often something was wanted so far.
    static int Wishes();

    // --- Scenes

    /// With an overlay and the application's events. `before` is waited for first.
    static void To(std::string scene, std::function<engine::Routine()> before = {});
    /// From a scene into the one that it prepared. Not when the user wants to go elsewhere by now.
    static void Onward(std::string scene);
    /// The one on its way; empty when there is none.
    static std::string Next();
    /// The user logs out: wherever he is, the place is left, then `left` is waited for, and the home begins anew. No wish
    /// takes its place.
    static engine::Routine LeadOut(std::function<engine::Routine()> left);

    /// From now on the scene `exit` puts back what others changed: whoever leaves is led through it. False when that
    /// holds already.
    static bool EnterArea(std::string_view entrance, std::string_view exit);
    /// All is put back. True when the user is expected elsewhere, so that nobody needs to lead him home.
    static bool LeaveArea();
};
