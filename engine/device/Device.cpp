#include "engine/device/Device.h"

#include "engine/base/Ref.h"

namespace engine {

namespace {
Global<Device> device;
}

Device& Device::Now() { return *device; }

}  // namespace engine
