#include "module/app/file-packages/QuveloFilePackageExtensions.h"

#include <map>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "module/app/file-packages/QuveloFilePackages.h"

using engine::Files;
using engine::Log;
using Rectangle = engine::Ref<const RoundedRectangle>;

namespace {

struct Cache {
    std::map<std::string, engine::Shared<engine::Texture>, std::less<>> textures;
    std::map<Rectangle, std::set<std::string>> keys;
};
engine::Global<Cache> cached;

std::string KeyOf(std::string_view package, std::string_view file) {
    return std::string(package) + "/" + std::string(file);
}

engine::Result<engine::Image> ReadPicture(const std::filesystem::path& path) {
    auto bytes = Files::Read(path);
    if (!bytes) return bytes.Error();
    return engine::DecodeImage(*bytes);
}

/// Null when it can't be had. One that can't be read is fetched anew next time.
engine::RoutineOf<engine::Shared<engine::Texture>> Load(std::string package, std::string file) {
    constexpr int64_t large = 1024 * 1024 * 1024;
    co_await QuveloFilePackages::EnsureFilePackages(
        package, {.ignoreLocalCache = true, .minFileSizeForAsk = large, .files = {file}});
    auto path = QuveloFilePackages::GetFilePath(package, file);
    if (path.empty() || !Files::Exists(path)) co_return nullptr;
    auto picture = co_await engine::Jobs::Run([path] { return ReadPicture(path); });
    if (picture) co_return engine::Make<engine::Texture>(std::move(*picture));
    Files::Delete(path.parent_path() / "metadata.json");
    Files::Delete(path);
    co_return nullptr;
}

engine::Routine Show(engine::Ref<RoundedRectangle> rectangle, std::string package, std::string file,
                     std::function<void()> complete, bool cache) {
    constexpr int mostRetries = 3;
    std::string key = KeyOf(package, file);
    for (int retry = 0; retry <= mostRetries && rectangle; ++retry) {
        engine::Shared<engine::Texture> texture = co_await Load(package, file);
        if (!texture) {
            Log::Warning(
                engine::Format("Resource [ {0} ] not exist! - retryCount : {1}", file, retry));
            continue;
        }
        cached->textures.emplace(key, texture);
        if (!rectangle) co_return;
        rectangle->texture = texture;
        if (cache) cached->keys[rectangle].insert(key);
        if (complete) complete();
        co_return;
    }
}

}  // namespace

void QuveloFilePackageExtensions::LoadTextureFilePackage(RoundedRectangle& rectangle,
                                                         std::string packageName,
                                                         std::string fileName,
                                                         std::function<void()> completeAction,
                                                         bool cache) {
    auto known = cached->textures.find(KeyOf(packageName, fileName));
    if (cache && known != cached->textures.end()) {
        rectangle.texture = known->second;
        return;
    }
    engine::Dispatcher::Start(Show(rectangle, std::move(packageName), std::move(fileName),
                                   std::move(completeAction), cache));
}

void QuveloFilePackageExtensions::RemoveCachedTextureFilePackage(
    const RoundedRectangle& rectangle) {
    auto keys = cached->keys.find(rectangle);
    if (keys == cached->keys.end()) return;
    for (const std::string& key : keys->second) RemoveCache(key);
}

void QuveloFilePackageExtensions::RemoveCache(std::string_view packageName) {
    std::erase_if(cached->textures,
                  [packageName](const auto& entry) { return entry.first.contains(packageName); });
}

void QuveloFilePackageExtensions::RemoveCache(std::string_view packageName,
                                              std::string_view fileName) {
    cached->textures.erase(KeyOf(packageName, fileName));
}
