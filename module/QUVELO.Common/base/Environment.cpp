/*
 * Owns the shared Environment, given out by reference so that installed answers reach later
 * callers.
 */
#include "module/QUVELO.Common/base/Environment.h"

#include "engine/base/Ref.h"

namespace VezeZurozu::Net {

namespace {
engine::Global<Environment> environment;
}

Environment& Environment::Now() { return *environment; }

}  // namespace VezeZurozu::Net
