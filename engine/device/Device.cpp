#include "engine/device/Device.h"

#include "engine/base/Ref.h"

namespace engine {

namespace {
Global<Device> device;
Global<Event<const std::string&>> opened;
}  // namespace

Device& Device::Now() { return *device; }
Event<const std::string&>& Device::Opened() { return *opened; }

}  // namespace engine
