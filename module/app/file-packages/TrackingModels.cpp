#include <limits>

#include "engine/world/World.h"
#include "module/KIVRA/tracking/SenseTimeLib.h"
#include "module/app/file-packages/QuveloFilePackages.h"

namespace {

using SenseTime::StModelFiles;

/// Nobody is asked, however large it is.
engine::RoutineOf<std::filesystem::path> FetchModel(std::string name) {
    std::string id(StModelFiles::PACK_ID);
    QuveloFilePackages::Options options{.minFileSizeForAsk = std::numeric_limits<int64_t>::max(),
                                        .files = {name}};
    co_await QuveloFilePackages::EnsureFilePackages(id, std::move(options));
    auto package = QuveloFilePackages::ReadFilePackages(id);
    auto file = package ? package->GetDownLoadedFilePath(id, name) : std::nullopt;
    co_return file.value_or(std::filesystem::path());
}

const engine::AtStart install([] { StModelFiles::Installed() = FetchModel; });

}  // namespace
