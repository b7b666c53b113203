/*
 * Holds the one event that carries copied text to its listeners.
 */
#include "engine/device/Clipboard.h"

#include "engine/base/Ref.h"

namespace engine {

namespace {
Global<Event<const std::string&>> copied;
}

Event<const std::string&>& Clipboard::Copied() { return *copied; }

}  // namespace engine
