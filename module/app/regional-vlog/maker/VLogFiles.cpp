#include "module/app/regional-vlog/maker/VLogFiles.h"

#include <array>
#include <optional>

#include "engine/base/Files.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Download.h"
#include "module/app/regional-vlog/service/VLogServer.h"

namespace QuveloHesparo {

namespace {

using engine::Files;

constexpr const char* previews = "quvelo/assets/vlog";

std::optional<Files::Path> PathOf(VLogFiles::Kind kind, const std::string& name) {
    static constexpr std::array folders = {"quvelo/assets/vlog/thumbNail", previews,
                                           "quvelo/vlog/template"};
    return Files::Inside(Files::In(engine::Folder::Cache) / folders[size_t(kind)], name);
}

void DeleteIfLarge(const Files::Path& folder) {
    constexpr uintmax_t most = uintmax_t(200) << 20;
    uintmax_t size = 0;
    std::error_code error;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder, error))
        if (file.is_regular_file(error)) size += file.file_size(error);
    if (!error && size > most) Files::Delete(folder);
}

}  // namespace

std::string VLogFiles::Find(Kind kind, const std::string& name) {
    auto path = PathOf(kind, name);
    return path && Files::Exists(*path) ? path->string() : VLogServer::ResourcesPath() + name;
}

engine::Answer<std::filesystem::path> VLogFiles::Bring(Kind kind, const std::string& name) {
    auto path = PathOf(kind, name);
    if (!path) return {engine::Error{"\"" + name + "\" is no name of a file"}};
    if (Files::Exists(*path)) return {*path};
    return engine::Download::Start({.url = VLogServer::ResourcesPath() + name, .file = *path});
}

void VLogFiles::AutoClearCache() {
    engine::Jobs::Run([folder = Files::In(engine::Folder::Cache) / previews] {
        DeleteIfLarge(folder);
        return true;
    });
}

}  // namespace QuveloHesparo
