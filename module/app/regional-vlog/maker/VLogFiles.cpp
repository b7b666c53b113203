/*
 * Turns names given by services into paths in three cache folders, downloads what is not kept
 * there yet and trims the folders. A name that PathOf turns down gives an address from Find and an
 * error from Bring and BringAnew. These two enter their paths in brought; AutoClearCache copies
 * those paths for a worker, which spares them while it deletes the oldest files.
 */
#include "module/app/regional-vlog/maker/VLogFiles.h"

#include <array>
#include <map>
#include <optional>
#include <set>

#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Download.h"
#include "module/app/regional-vlog/service/VLogServer.h"

namespace QuveloHesparo {

namespace {

using engine::Files;

// The thumbnail folder lies inside this one, so the walk in DeleteOldest counts and clears both
// kinds together.
constexpr const char* previews = "quvelo/assets/vlog";
constexpr const char* templates = "quvelo/vlog/template";
const engine::DiskRoom::Spare spare(templates);

// The folders stand in the order of Kind, whose value is the index; a new kind needs its folder at
// the same place.
std::optional<Files::Path> PathOf(VLogFiles::Kind kind, const std::string& name) {
    static constexpr std::array folders = {"quvelo/assets/vlog/thumbNail", previews, templates};
    return Files::Inside(Files::In(engine::Folder::Cache) / folders[size_t(kind)], name);
}

/// Somebody may show them.
engine::Global<std::map<Files::Path, engine::DiskRoom::Use>> brought;

void DeleteOldest(const Files::Path& folder, const std::set<Files::Path>& except) {
    constexpr uintmax_t most = uintmax_t(200) << 20;
    uintmax_t size = 0;
    std::error_code error;
    std::multimap<std::filesystem::file_time_type, Files::Path> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder, error)) {
        if (!file.is_regular_file(error)) continue;
        size += file.file_size(error);
        files.emplace(file.last_write_time(error), file.path());
    }
    if (error) return;
    for (const auto& [time, file] : files) {
        // The limit holds for each folder by itself: of twelve files with 20 MiB each, 240 in all,
        // the two oldest go and 200 stay.
        if (size <= most) return;
        // It still counts in the size, so younger files may go in its stead.
        if (except.contains(file)) continue;
        size -= std::filesystem::file_size(file, error);
        Files::Delete(file);
    }
}

}  // namespace

std::string VLogFiles::Find(Kind kind, const std::string& name) {
    auto path = PathOf(kind, name);
    return path && Files::Exists(*path) ? path->string() : VLogServer::ResourcesPath() + name;
}

engine::Answer<std::filesystem::path> VLogFiles::Bring(Kind kind, const std::string& name) {
    auto path = PathOf(kind, name);
    if (!path) return {engine::Error{"\"" + name + "\" is no name of a file"}};
    if (!Files::Exists(*path)) return BringAnew(kind, name);
    brought->try_emplace(*path, *path);
    return {*path};
}

engine::Answer<std::filesystem::path> VLogFiles::BringAnew(Kind kind, const std::string& name) {
    auto path = PathOf(kind, name);
    if (!path) return {engine::Error{"\"" + name + "\" is no name of a file"}};
    // Entered before the download, so that a cleaning that starts meanwhile spares the file.
    brought->try_emplace(*path, *path);
    return engine::Download::Start({.url = VLogServer::ResourcesPath() + name, .file = *path});
}

void VLogFiles::AutoClearCache() {
    std::set<Files::Path> except;
    for (const auto& [file, use] : *brought) except.insert(file);
    engine::Jobs::Run([cache = Files::In(engine::Folder::Cache), except = std::move(except)] {
        DeleteOldest(cache / previews, except);
        DeleteOldest(cache / templates, except);
        return true;
    });
}

}  // namespace QuveloHesparo
