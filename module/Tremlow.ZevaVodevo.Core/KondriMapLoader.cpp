/*
 * Loads a map by its code, from a file in the cache or from the application's resources, and puts
 * it into the scene together with its music object. Each LoadMap first clears away the previous
 * map and then starts the routine Load, which goes on over several frames. Progress and outcome
 * are told by callbacks: an empty text for success, else the reason. The helpers at the top turn
 * codes into paths in the cache, and an empty path makes Load turn to the resources.
 */
#include "module/Tremlow.ZevaVodevo.Core/KondriMapLoader.h"
#include "module/Tremlow.ZevaVodevo.Core/KondriBGMManager.h"

#include <algorithm>

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/graphics/StillThings.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(Kondri::KondriMapLoader, "Kondri.KondriMapLoader")

namespace Kondri {

namespace {

/// Users have built them. Nothing here could load them again.
std::filesystem::path MapFolder() { return engine::Files::In(engine::Folder::Cache) / "Map"; }

/// Codes come from servers: they must not lead out of the folder of the maps.
bool IsFileName(const std::string& code) {
    // The length of 3 is given because the set itself contains a zero byte, at which a plain
    // literal would end.
    return !code.empty() && code != "." && code != ".." &&
           code.find_first_of(std::string_view("/\\\0", 3)) == code.npos;
}

/// "" unless the file and its description are there.
std::filesystem::path CachedFile(const Tremlow::PlayMapMeta& map) {
    if (!IsFileName(map.code)) return {};
    auto file = MapFolder() / (map.code + "_" + std::to_string(map.version));
    auto description = file;
    // Appended and not put in place of an extension, as a code may contain a dot: "a.b" in version
    // 3 gives "a.b_3.json".
    description += ".json";
    bool isThere = engine::Files::Exists(file) && engine::Files::Exists(description);
    return isThere ? file : std::filesystem::path();
}

/// "" unless the cache has that map in some version.
std::filesystem::path NewestFile(const std::string& code) {
    Tremlow::PlayMapMeta newest{.code = code, .version = -1};
    std::error_code missing;
    // With an error code, a folder that isn't there gives an empty loop instead of an exception.
    for (const auto& entry : std::filesystem::directory_iterator(MapFolder(), missing)) {
        std::string name = entry.path().filename().string();
        if (!name.starts_with(code + "_")) continue;
        auto version = engine::Text::Read<int32_t>(name.substr(code.size() + 1));
        // Versions are compared as numbers, so 10 is newer than 9, which sorting by name would get
        // wrong.
        if (version) newest.version = std::max(newest.version, *version);
    }
    return CachedFile(newest);
}

}  // namespace

void KondriMapLoader::LoadMap(const Tremlow::PlayMapMeta& map) {
    Unload();
    loading_ = engine::Dispatcher::Start(Load(map.code, CachedFile(map)), *this);
}

void KondriMapLoader::LoadMap(const std::string& code, bool) {
    Unload();
    // Maps that ship with the application come first: for these the cache isn't even searched.
    auto cached = KondriMapUtils::Ships(code) ? std::filesystem::path() : NewestFile(code);
    loading_ = engine::Dispatcher::Start(Load(code, std::move(cached)), *this);
}

void KondriMapLoader::LoadPreviewMap() {
    auto text = engine::Files::ReadText(PathUtils::GetTempMapMetaPath());
    auto json = text ? engine::Json::Parse(*text) : engine::Result<engine::Json>(text.Error());
    // If the description can't be read, a default one takes its place and goes the same way as any
    // other.
    LoadMap(json ? engine::FromJson<Tremlow::PlayMapMeta>(*json) : Tremlow::PlayMapMeta());
}

void KondriMapLoader::Unload() {
    // Stopped before the objects are destroyed, so that a load still under way can't put up its
    // map afterwards.
    loading_.Stop();
    if (root_) Destroy(*root_);
    if (music_) Destroy(*music_);
    root_ = nullptr;
}

// Both parameters are copies, as the routine lives on after its caller has returned and references
// could dangle by then.
engine::Routine KondriMapLoader::Load(std::string code, std::filesystem::path cached) {
    // Thanks to this wait, no result is raised while LoadMap is still running.
    co_await engine::NextFrame{};
    if (!IsFileName(code)) {
        co_return callbackResults.Raise("no map is called \"" + code + "\"");
    }
    engine::Result<engine::Shared<engine::Template>> map = engine::Shared<engine::Template>();
    if (!cached.empty()) {
        auto bundle = co_await engine::Bundle::OpenLater(cached);
        if (!bundle) co_return callbackResults.Raise(bundle.Error().text);
        (*bundle)->mayHold = mayHold;
        callbackProgresses.Raise(0.5F);
        map = co_await (*bundle)->LoadLater<engine::Template>("Map");
    } else {
        map = co_await engine::Resources::LoadLater<engine::Template>("maps/" + code);
    }
    // Two cases end here: loading failed with an error, or it succeeded but found nothing. Objects
    // are created only below, so a failed load leaves none behind.
    if (!map || !*map) {
        const std::string why = map ? "missing or broken" : "broken: " + map.Error().text;
        co_return callbackResults.Raise("the map \"" + code + "\" is " + why);
    }

    music_ = engine::SceneObject::Create("KondriBGMManager");
    music_->Add<KondriBGMManager>();
    root_ = engine::SceneObject::Create("PlayObjectRoot");
    engine::Instantiate(**map, root_.Get());
    root_->Add<engine::StillThings>();
    callbackProgresses.Raise(1);
    callbackResults.Raise("");
}

bool KondriMapUtils::IsExistCache(const Tremlow::PlayMapMeta& map) {
    return !CachedFile(map).empty();
}

bool KondriMapUtils::Ships(const std::string& code) {
    auto maps = engine::Resources::List("maps", typeid(engine::Template));
    // The listed names include the folder, hence the "maps/" in front of the code.
    return std::ranges::count(maps, "maps/" + code) > 0;
}

std::filesystem::path PathUtils::GetTempMapMetaPath() {
    std::error_code ignored;  // whoever reads or writes the file hears of it
    std::filesystem::create_directories(MapFolder(), ignored);
    return MapFolder() / "temp_map_meta.json";
}

}  // namespace Kondri
