#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Routine.h"

/// Changes scenes, one after the other. What was asked for last counts: another scene takes the place of one that is
/// on its way, and the same one twice is one change.
class SceneChange {
public:
    /// With an overlay and the application's events. `before` is waited for first.
    static void To(std::string scene, std::function<engine::Routine()> before = {});
    /// From a scene into the one that it prepared. Not when the user wants to go elsewhere by now.
    static void Onward(std::string scene);
    /// The one on its way; empty when there is none.
    static std::string Next();

    /// From now on the scene `exit` puts back what others changed: whoever leaves for another scene than `entrance`
    /// is led through it. False when that holds already.
    static bool EnterArea(std::string_view entrance, std::string_view exit);
    /// All is put back. True when the user is expected elsewhere, so that nobody needs to lead him home.
    static bool LeaveArea();
};
