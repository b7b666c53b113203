/*
 * Holds the one event that tells listeners of each haptic.
 */
#include "engine/device/Haptics.h"

#include "engine/base/Ref.h"

namespace engine {

namespace {
Global<Event<Haptic>> played;
}

Event<Haptic>& Haptics::Played() { return *played; }

}  // namespace engine
