/*
 * Holds the one device description and the event for links to open.
 */
#include "engine/device/Device.h"

#include <sys/utsname.h>

#include "engine/base/Ref.h"

namespace engine {

namespace {
Global<Device> device;
Global<Event<const std::string&>> opened;
}  // namespace

Device& Device::Now() { return *device; }
Event<const std::string&>& Device::Opened() { return *opened; }

std::string Device::System() {
    utsname about{};
    // The kernel's name and release, or an empty text when uname fails.
    return uname(&about) == 0 ? std::string(about.sysname) + " " + about.release : "";
}

}  // namespace engine
