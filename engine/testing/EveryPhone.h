#pragma once

#include <functional>
#include <string>

#include "engine/testing/TestWorld.h"

namespace engine {

/// What is open has to be usable on every phone: lays it out on a short one, a long one with a notch and a tablet,
/// upright and lying, also with texts half as long again. There
/// - what can be touched lies where no notch or edge is, or in a list that scrolls there, and nothing covers a part of it,
/// - no word goes on in the next line, and no text lies on another,
/// - letters stand out against a plain ground,
/// - a screen that takes all touches has something to be touched.
/// `turn` does what the module does when the user turns the phone. Draws nothing, except for `KeepLook`.
void ExpectFitsEveryPhone(TestWorld& world, const std::string& name,
                          const std::function<void(bool isUpright)>& turn);
/// Only that letters stand out, on the screen as it is.
void ExpectReadable(const std::string& name);
/// For people who want to look at it: "<name>.jpg" in the folder that LOOKS names in the environment, if it does.
void KeepLook(TestWorld& world, const std::string& name);

}  // namespace engine
