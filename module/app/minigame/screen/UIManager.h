#pragma once

#include <string_view>

#include "engine/scene/SceneObject.h"

namespace MiniGame {

/// The game's screens, one of each path: "Prefab/MAINUI". They stand on the scene's canvas, the object "CANVAS".
class UIManager {
public:
    /// Shows it, and makes it when it isn't there. Null without its template, or when that has no such component.
    template <typename T>
    static T* CreateUI(std::string_view path, engine::SceneObject* parent = nullptr) {
        engine::SceneObject* screen = Create(path, parent);
        return screen ? screen->Get<T>() : nullptr;
    }
    static void DestoryUI(std::string_view path);
    /// All of them.
    static void ClearPool();

private:
    static engine::SceneObject* Create(std::string_view path, engine::SceneObject* parent);
};

}  // namespace MiniGame
