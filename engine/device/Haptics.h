#pragma once

#include <cstdint>

#include "engine/base/Event.h"

namespace engine {

/// What the phone can be felt doing.
enum class Haptic : uint8_t { Selection, Warning };

class Haptics {
public:
    static void Play(Haptic haptic) { Played().Raise(haptic); }
    /// For the host, which has nothing to shake, and for tests.
    static Event<Haptic>& Played();
};

}  // namespace engine
