/*
 * Deletes media files older than a day from three folders, at most once a day. DeleteOldFiles
 * checks the time and hands the folders to a job, which sweeps them one after another.
 */
#include "module/KIVRA/recorder/OldFiles.h"

#include <chrono>
#include <optional>
#include <vector>

#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"
#include "module/KIVRA/recorder/Film.h"

namespace KIVRA {

namespace {

using engine::Files;
using Path = std::filesystem::path;

engine::Global<std::optional<double>> cleared;

// With the error code a missing folder is simply an empty one, and a file whose time can't be read
// is kept.
void DeleteOld(const Path& folder) {
    using Clock = std::filesystem::file_time_type::clock;
    std::error_code fault;
    for (const auto& entry : std::filesystem::directory_iterator(folder, fault)) {
        auto changed = entry.last_write_time(fault);
        if (!fault && changed < Clock::now() - std::chrono::days(1)) Files::Delete(entry.path());
    }
}

}  // namespace

void DeleteOldFiles() {
    constexpr double day = 24 * 60 * 60;
    const double now = engine::Time::Real();
    // The time is noted before the job starts, so further calls within 24 hours return here.
    if (*cleared && now - **cleared < day) return;
    *cleared = now;
    const Path cache = Files::In(engine::Folder::Cache);
    engine::Jobs::Run(
        [folders = std::vector{TempFolder(), cache / "shared", cache / "recordings"}] {
            for (const Path& folder : folders) DeleteOld(folder);
        });
}

}  // namespace KIVRA
