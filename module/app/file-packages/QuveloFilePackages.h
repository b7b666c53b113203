#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"

/// Files that are too large to come with the application, or change too often. The service lists them by packages;
/// what was downloaded stays on this device. Main thread.
class QuveloFilePackages {
public:
    using Path = std::filesystem::path;

    struct QuveloFile {
        /// Under which the content has it.
        std::string id;
        std::string name;
        /// Bytes.
        int64_t size = 0;
        int32_t revision = 0;
    };
    /// Only for those who ask for them by name.
    std::vector<QuveloFile> optionals;
    std::vector<QuveloFile> required;
    std::string title;
    int32_t revision = 0;
    /// What is on this device; of each name the last one counts.
    std::vector<QuveloFile> downloaded;

    struct Options {
        /// Asks the service in any case.
        bool ignoreLocalCache = false;
        /// The user is asked before more bytes than these are downloaded.
        int64_t minFileSizeForAsk = 0;
        /// Names of optional files; none stands for all.
        std::vector<std::string> files = {};
    };
    /// Brings the package up to date, as far as that is possible.
    static engine::Routine EnsureFilePackages(std::string id, Options options);

    /// Empty for an id that can't be a folder's name.
    static Path GetPackageDirectory(std::string_view id);
    /// Empty for a name that can't be a file's.
    static Path GetFilePath(std::string_view id, std::string_view fileName);
    /// None unless it was downloaded and is there.
    std::optional<Path> GetDownLoadedFilePath(std::string_view id, std::string_view fileName) const;
    /// Whether this revision, or a newer one, is there.
    bool IsExist(std::string_view id, const QuveloFile& file) const;

    /// As they are on this device.
    static std::optional<QuveloFilePackages> ReadFilePackages(std::string_view id);
    void WriteFilePackages(std::string_view id) const;

private:
    static std::optional<QuveloFilePackages> Parse(std::string_view json);
    const QuveloFile* FindDownloaded(std::string_view name) const;
    void ForgetDownloaded(std::string_view name);
    std::vector<QuveloFile> Missing(std::string_view id,
                                    const std::vector<std::string>& names) const;
    static engine::RoutineOf<std::optional<QuveloFilePackages>> Request(std::string id);
    static engine::RoutineOf<bool> Download(Path path, QuveloFile file);
};
