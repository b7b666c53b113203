/*
 * Keeps one screen for each path in a shared map, makes it on first demand and shows it again
 * later.
 */
#include "module/app/minigame/screen/UIManager.h"

#include <map>

#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "module/app/minigame/flow/MsResourceMgr.h"

namespace MiniGame {

using engine::SceneObject;

namespace {

/// By their paths in capitals.
engine::Global<std::map<std::string, engine::Ref<SceneObject>, std::less<>>> screens;

}  // namespace

SceneObject* UIManager::Create(std::string_view path, SceneObject* parent) {
    // The path's case doesn't matter for finding a screen. The entry exists from here on, empty if
    // the template is missing, and the next call tries again.
    engine::Ref<SceneObject>& screen = (*screens)[engine::Text::Upper(path)];
    if (screen) {
        // Without a parent, a screen that is already there stays where it is.
        if (parent) screen->SetParent(parent);
        screen->SetActive(true);
        return screen.Get();
    }
    auto original = MsResourceMgr::Load<engine::Template>(path);
    if (!original) return nullptr;
    if (!parent) parent = engine::Scenes::Find("CANVAS");
    screen = Instantiate(*original, parent);
    return screen.Get();
}

void UIManager::DestoryUI(std::string_view path) {
    auto found = screens->find(engine::Text::Upper(path));
    if (found == screens->end()) return;
    // Copied because erasing the entry would leave found dangling.
    engine::Ref<SceneObject> screen = found->second;
    screens->erase(found);
    if (screen) DestroyNow(*screen);
}

void UIManager::ClearPool() {
    // The map is emptied first, so the loop runs over its own copy even if a dying screen changes
    // the map.
    for (const auto& [path, screen] : std::exchange(*screens, {})) {
        if (screen) DestroyNow(*screen);
    }
}

}  // namespace MiniGame
