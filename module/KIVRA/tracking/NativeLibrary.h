#pragma once

#include <filesystem>
#include <memory>

#include "module/KIVRA/tracking/ITrackingLibrary.h"

namespace SenseTime {

/// The phone's own library: C functions, found by their names at the first use. Null when there is none.
std::unique_ptr<ITrackingLibrary> OpenNativeLibrary(const std::filesystem::path& file);

}  // namespace SenseTime
