#include "module/app/file-packages/QuveloFilePackages.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/MessageBox.h"

using engine::Files;
using engine::Json;
using engine::Log;
using File = QuveloFilePackages::QuveloFile;

ENGINE_RECORD(File, id, name, size, revision)

/// By hand, as "requires" is a word of C++.
template <>
engine::Type& engine::TypeOf<QuveloFilePackages>() {
    using Package = QuveloFilePackages;
    const auto& files = engine::KindOf<std::vector<File>>();
    static auto* type =
        new engine::Type("QuveloFilePackages", typeid(Package),
                         {{"optionals", &files, offsetof(Package, optionals)},
                          {"requires", &files, offsetof(Package, required)},
                          {"title", &engine::KindOf<std::string>(), offsetof(Package, title)},
                          {"revision", &engine::KindOf<int32_t>(), offsetof(Package, revision)},
                          {"downloaded", &files, offsetof(Package, downloaded)}});
    return *type;
}
ENGINE_DETAIL_REGISTER(QuveloFilePackages)

namespace {

constexpr const char* metadata = "metadata.json";

/// The service chooses the name: only one right inside the folder will do.
std::filesystem::path PlainInside(const std::filesystem::path& folder, std::string_view name) {
    auto path = Files::Inside(folder, name);
    return path && path->parent_path() == folder ? *path : std::filesystem::path();
}

}  // namespace

// --- On this device --------------------------------------------------------------------------------

QuveloFilePackages::Path QuveloFilePackages::GetPackageDirectory(std::string_view id) {
    return PlainInside(Files::In(engine::Folder::Persistent) / "FilePackages", id);
}

QuveloFilePackages::Path QuveloFilePackages::GetFilePath(std::string_view id,
                                                         std::string_view fileName) {
    Path folder = GetPackageDirectory(id);
    return folder.empty() || fileName == metadata ? Path() : PlainInside(folder, fileName);
}

const File* QuveloFilePackages::FindDownloaded(std::string_view name) const {
    auto found = std::find_if(downloaded.rbegin(), downloaded.rend(),
                              [name](const File& file) { return file.name == name; });
    return found == downloaded.rend() ? nullptr : &*found;
}

void QuveloFilePackages::ForgetDownloaded(std::string_view name) {
    std::erase_if(downloaded, [name](const File& file) { return file.name == name; });
}

std::optional<QuveloFilePackages::Path> QuveloFilePackages::GetDownLoadedFilePath(
    std::string_view id, std::string_view fileName) const {
    Path path = GetFilePath(id, fileName);
    if (path.empty() || !FindDownloaded(fileName) || !Files::Exists(path)) return std::nullopt;
    return path;
}

bool QuveloFilePackages::IsExist(std::string_view id, const QuveloFile& file) const {
    const QuveloFile* present = FindDownloaded(file.name);
    return present && present->revision >= file.revision && GetDownLoadedFilePath(id, file.name);
}

std::optional<QuveloFilePackages> QuveloFilePackages::Parse(std::string_view text) {
    auto json = Json::Parse(text);
    if (!json || !json->IsObject()) return std::nullopt;
    return engine::FromJson<QuveloFilePackages>(*json);
}

std::optional<QuveloFilePackages> QuveloFilePackages::ReadFilePackages(std::string_view id) {
    Path folder = GetPackageDirectory(id);
    if (folder.empty() || !Files::Exists(folder / metadata)) return std::nullopt;
    auto text = Files::ReadText(folder / metadata);
    auto read = text ? Parse(*text) : std::nullopt;
    if (!read) Log::Error("the file package " + std::string(id) + " can't be read");
    return read;
}

void QuveloFilePackages::WriteFilePackages(std::string_view id) const {
    Path folder = GetPackageDirectory(id);
    if (folder.empty()) return;
    auto written = Files::Write(folder / metadata, engine::ToJson(*this).Write());
    if (!written) Log::Error(written.Error().text);
}

// --- From the service ------------------------------------------------------------------------------

engine::RoutineOf<std::optional<QuveloFilePackages>> QuveloFilePackages::Request(std::string id) {
    Loading::LoadingScope loading = Loading::Create();
    auto request =
        co_await Quvelo::Services::Send({.request = "filepackages/" + engine::Url::Escape(id),
                                         .parameters = {{"platform", QuveloService::Platform()},
                                                        {"version", QuveloService::Version()},
                                                        {"language", QuveloService::Language()}},
                                         .host = Quvelo::Services::ServiceHost::Service,
                                         .method = "GET"});
    if (!request.ErrorMessage().empty()) co_return std::nullopt;
    co_return Parse(request.Text());
}

std::vector<File> QuveloFilePackages::Missing(std::string_view id,
                                              const std::vector<std::string>& names) const {
    std::vector<QuveloFile> files = required;
    for (const QuveloFile& file : optionals) {
        if (names.empty() || std::ranges::count(names, file.name) > 0) files.push_back(file);
    }
    std::erase_if(files, [&](const QuveloFile& file) {
        bool isUsable = !GetFilePath(id, file.name).empty();
        if (!isUsable) Log::Error("a file package has a file with the name " + file.name);
        return !isUsable || IsExist(id, file);
    });
    return files;
}

engine::RoutineOf<bool> QuveloFilePackages::Download(Path path, QuveloFile file) {
    using Type = QuveloAssetRequest::AssetType;
    // What the loader keeps under that id may be an older revision, and later a second copy.
    QuveloAssetRequest::DeleteCache(file.id);
    auto loaded = co_await QuveloAssetRequest::Create(file.id + "#", Type::Bytes);
    QuveloAssetRequest::DeleteCache(file.id);
    if (!loaded || !loaded->bytes) {
        Log::Error("null bytes");
        co_return false;
    }
    auto bytes = loaded->bytes;
    if (int64_t(bytes->size()) != file.size) {
        Log::Error(engine::Format("{0} has {1} bytes in place of {2}", file.name, bytes->size(),
                                  file.size));
        co_return false;
    }
    auto written = co_await engine::Jobs::Run([path, bytes] { return Files::Write(path, *bytes); });
    if (!written) Log::Error(written.Error().text);
    co_return bool(written);
}

engine::Routine QuveloFilePackages::EnsureFilePackages(std::string id, Options options) {
    if (GetPackageDirectory(id).empty()) co_return;
    std::optional<QuveloFilePackages> package = ReadFilePackages(id);
    if (!package || options.ignoreLocalCache) {
        auto answer = co_await Request(id);
        if (!answer) co_return;
        answer->downloaded = package ? package->downloaded : std::vector<QuveloFile>();
        package = std::move(answer);
        package->WriteFilePackages(id);
    }
    std::vector<QuveloFile> files = package->Missing(id, options.files);
    if (files.empty()) co_return;
    int64_t bytes = 0;
    for (const QuveloFile& file : files) bytes += file.size;
    if (bytes > options.minFileSizeForAsk) {
        std::string megabytes = engine::Format("{0:F2}", double(bytes) / (1024 * 1024));
        if (!co_await MessageBox::Ask("", Localization::Get("QW_Popup_CdnDownload", megabytes),
                                      Localization::OK(), Localization::Cancel())) {
            co_return;
        }
    }
    Loading::LoadingScope loading = Loading::Create();
    for (const QuveloFile& file : files) {
        Path path = GetFilePath(id, file.name);
        Files::Delete(path);
        package->ForgetDownloaded(file.name);
        if (co_await Download(path, file)) package->downloaded.push_back(file);
    }
    package->WriteFilePackages(id);
}
