#include "engine/assets/Resources.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <optional>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Type.h"
#include "engine/jobs/Jobs.h"

namespace engine {

// --- Formats

namespace {

/// Never freed: filled before `main`.
std::vector<AssetFormat>& Formats() {
    static auto* formats = new std::vector<AssetFormat>();
    return *formats;
}

/// Files whose assets are being made, the outermost first.
Global<std::vector<std::string>> making;

}  // namespace

AssetFormat::Register::Register(const AssetFormat& format) { Formats().push_back(format); }

const AssetFormat* AssetFormat::Find(std::string_view path) {
    auto found = std::ranges::find_if(
        Formats(), [path](const AssetFormat& format) { return path.ends_with(format.ending); });
    return found == Formats().end() ? nullptr : &*found;
}

bool AssetFormat::Fits(const std::type_info& wanted) const {
    return IsA(type, wanted) || IsA(wanted, type);
}

std::vector<const AssetFormat*> AssetFormat::For(const std::type_info& type) {
    std::vector<const AssetFormat*> fitting;
    for (const AssetFormat& format : Formats()) {
        if (format.Fits(type)) fitting.push_back(&format);
    }
    std::ranges::sort(fitting, {}, &AssetFormat::ending);
    return fitting;
}

Result<Shared<Asset>> AssetFormat::Make(const Result<Finish>& read, AssetSource& source,
                                        const std::string& id) {
    if (!read) return read.Error();
    if (std::ranges::find(*making, id) != making->end()) return Error{"contains itself"};
    making->push_back(id);
    struct End {
        ~End() { making->pop_back(); }
    } end;
    Result<Shared<Asset>> made = (*read)(source);
    if (made && (*made)->name.empty()) (*made)->name = source.name;
    return made;
}

// --- Resources

namespace {

struct Loaded {
    std::filesystem::path folder = "content";
    /// By file; not held.
    std::map<std::string, Ref<Asset>, std::less<>> assets;
};
Global<Loaded> loaded;

struct ContentFile {
    std::string path;
    const AssetFormat* format;
    std::string name;
};

/// Only what lies inside of the content's folder.
bool IsInside(std::string_view path) {
    std::filesystem::path plain = std::filesystem::path(path).lexically_normal();
    return !path.empty() && plain.is_relative() && *plain.begin() != "..";
}

std::optional<ContentFile> FindFile(std::string_view path, const std::type_info& type) {
    if (!IsInside(path)) return std::nullopt;
    std::string whole = (loaded->folder / path).string();
    for (const AssetFormat* format : AssetFormat::For(type)) {
        std::string file = whole + std::string(format->ending);
        // A name that no file can have is missing, too.
        std::error_code missing;
        if (std::filesystem::is_regular_file(file, missing))
            return ContentFile{file, format, std::string(path)};
    }
    return std::nullopt;
}

Result<AssetFormat::Finish> Read(const ContentFile& file) {
    std::ifstream stream(file.path, std::ios::binary);
    std::vector<uint8_t> bytes{std::istreambuf_iterator<char>(stream), {}};
    if (!stream) return Error{"can't be read"};
    return file.format->read(bytes);
}

class ContentSource : public AssetSource {
public:
    using AssetSource::AssetSource;
    Shared<Asset> Find(std::string_view path, const std::type_info& type) override {
        return Resources::Load(path, type);
    }
};

Shared<Asset> Present(const ContentFile& file) {
    auto found = loaded->assets.find(file.path);
    return found == loaded->assets.end() ? nullptr : Shared<Asset>(found->second.Get());
}

Shared<Asset> Finish(const ContentFile& file, const Result<AssetFormat::Finish>& read) {
    // It may have come while a worker was reading.
    if (Shared<Asset> present = Present(file)) return present;
    ContentSource source(std::filesystem::path(file.name).filename().string());
    Result<Shared<Asset>> asset = AssetFormat::Make(read, source, file.path);
    if (!asset) {
        Log::Error(file.path + ": " + asset.Error().text);
        return nullptr;
    }
    loaded->assets[file.path] = asset->ToRef();
    return *asset;
}

}  // namespace

Shared<Asset> Resources::Load(std::string_view path, const std::type_info& type) {
    std::optional<ContentFile> file = FindFile(path, type);
    if (!file) return nullptr;
    if (Shared<Asset> present = Present(*file)) return present;
    return Finish(*file, Read(*file));
}

void Resources::LoadLater(std::string_view path, const std::type_info& type,
                          std::function<void(const Shared<Asset>&)> answer) {
    std::optional<ContentFile> file = FindFile(path, type);
    if (!file) return answer(nullptr);
    if (Shared<Asset> present = Present(*file)) return answer(present);
    Jobs::Run([file = *file] {
        return Read(file);
    }).Then(Always(), [file = *file, answer = std::move(answer)](const auto& read) {
        answer(Finish(file, read));
    });
}

std::vector<std::string> Resources::List(std::string_view folder, const std::type_info& type) {
    std::vector<std::string> paths;
    std::error_code missing;
    if (!IsInside(folder)) return paths;
    std::vector<const AssetFormat*> formats = AssetFormat::For(type);
    for (const auto& entry :
         std::filesystem::directory_iterator(loaded->folder / folder, missing)) {
        std::string name = entry.path().filename().string();
        for (const AssetFormat* format : formats) {
            if (!name.ends_with(format->ending)) continue;
            name.resize(name.size() - format->ending.size());
            paths.push_back(std::string(folder) + "/" + name);
            break;
        }
    }
    std::ranges::sort(paths);
    paths.erase(std::unique(paths.begin(), paths.end()), paths.end());
    return paths;
}

std::string Resources::PathOf(const Asset& asset) {
    for (const auto& [file, known] : loaded->assets) {
        if (known.Id() != asset.Id()) continue;
        std::string path = std::filesystem::path(file).lexically_relative(loaded->folder).string();
        return path.substr(0, path.size() - AssetFormat::Find(path)->ending.size());
    }
    return {};
}

std::filesystem::path Resources::Folder() { return loaded->folder; }

void Resources::SetFolder(std::filesystem::path folder) { loaded->folder = std::move(folder); }

}  // namespace engine
