#pragma once

#include <filesystem>
#include <functional>

#include "engine/base/Answer.h"

namespace KIVRA {

/// What is heard in a sound or a video between these seconds, as an AAC file; to its end when `end` is below 0. The phone's
/// own extractor makes it where the shell has one. An error when nothing is heard there. Cancelled, no file stays.
engine::Answer<std::filesystem::path> CutTrack(std::filesystem::path from, std::filesystem::path to,
                                               double begin, double end,
                                               std::function<void(float)> progress = {});

}  // namespace KIVRA
