/*
 * Holds the one ACData that callers share through Now.
 */
#include "module/KIVRA/ACData.h"

namespace KIVRA {

namespace {
engine::Global<ACData> data;
}

ACData& ACData::Now() { return *data; }

}  // namespace KIVRA
