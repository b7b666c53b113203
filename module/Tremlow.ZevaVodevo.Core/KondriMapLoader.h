#pragma once

#include <filesystem>
#include <string>

#include "engine/assets/TypeFilter.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"
#include "module/Tremlow.ZevaVodevo.Core/PlayMapMeta.h"

namespace Kondri {

/// Brings maps that users have built into the scene, one at a time.
class KondriMapLoader : public engine::Component {
public:
    /// From 0 to 1: all is there.
    engine::Event<float> callbackProgresses;
    /// "" or why there is no map; once for each load, never inside the call.
    engine::Event<const std::string&> callbackResults;
    /// What downloaded maps may hold.
    engine::TypeFilter::Test mayHold = nullptr;

    /// From the cache, else from the content. The former map ends.
    void LoadMap(const Tremlow::PlayMapMeta& map);
    /// From the content, else the newest one in the cache. With the world's functions: they are part of every map of ours.
    void LoadMap(const std::string& code, bool useWorldFunc);
    /// The one that its maker is trying out.
    void LoadPreviewMap();
    /// Ends the map, or its loading.
    void Unload();

    /// All that belongs to the map lies below it; null without a map.
    engine::SceneObject* ObjectRoot() const { return root_.Get(); }

    void OnDestroy() override { Unload(); }

private:
    engine::Routine Load(std::string code, std::filesystem::path cached);

    engine::RoutineHandle loading_;
    engine::Ref<engine::SceneObject> root_;
    engine::Ref<engine::SceneObject> music_;
};

struct KondriMapUtils {
    /// Whether it was downloaded, in that version.
    static bool IsExistCache(const Tremlow::PlayMapMeta& map);
    /// Whether it comes with the application.
    static bool Ships(const std::string& code);
};

struct PathUtils {
    /// The description of the map that its maker is trying out. Its folder is made when missing.
    static std::filesystem::path GetTempMapMetaPath();
};

}  // namespace Kondri
