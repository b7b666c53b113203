#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"

namespace engine {

/// Where the application's files lie.
enum class Folder : uint8_t {
    /// Settings and what users made; kept.
    Persistent,
    /// What can be loaded again; the system may empty it.
    Cache,
    /// Comes with the application; read only.
    Streaming,
    /// The device's gallery.
    Pictures,
};

/// Files, any thread. Large ones belong on a worker: `Jobs::Run([path] { return Files::Read(path); })`.
class Files {
public:
    using Path = std::filesystem::path;

    /// Made when it is missing.
    static Path In(Folder folder);
    /// All but `Streaming` lie below this one: "persistent", "cache", "pictures".
    static void SetRoot(const Path& root);
    static void SetStreaming(const Path& folder);

    /// The path of a name inside the folder; none for a name that would leave it or is empty.
    static std::optional<Path> Inside(const Path& folder, std::string_view name);

    static Result<std::vector<uint8_t>> Read(const Path& path);
    static Result<std::string> ReadText(const Path& path);
    /// Killed at any moment, the old or the new file is there, whole. Missing folders are made.
    static Result<> Write(const Path& path, std::span<const uint8_t> bytes);
    static Result<> Write(const Path& path, std::string_view text);
    /// The same, and only this user can read it.
    static Result<> WritePrivate(const Path& path, std::string_view text);

    static bool Exists(const Path& path);
    /// When a file was made, in milliseconds since 1970; a new name doesn't change it. None where the disk doesn't keep
    /// that, or where nothing is.
    static std::optional<int64_t> Created(const Path& path);
    /// A file, or a folder with all that is in it; false when nothing was there.
    static bool Delete(const Path& path);
};

}  // namespace engine
