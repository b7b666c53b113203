/*
 * Keeps one list of faces and one optional floor, handed out by reference to be changed in place.
 */
#include "engine/device/Sight.h"

#include "engine/base/Ref.h"

namespace engine {

namespace {
Global<std::vector<Sight::Face>> faces;
Global<std::optional<Sight::Ground>> ground;
}  // namespace

std::vector<Sight::Face>& Sight::Faces() { return *faces; }
std::optional<Sight::Ground>& Sight::Floor() { return *ground; }

}  // namespace engine
