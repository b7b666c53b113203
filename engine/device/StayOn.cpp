#include "engine/device/StayOn.h"

namespace engine {

namespace {
/// Some outlive the World.
int living = 0;
}  // namespace

StayOn::StayOn() { ++living; }
StayOn::~StayOn() { --living; }

bool StayOn::Wished() { return living > 0; }

}  // namespace engine
