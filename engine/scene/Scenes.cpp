#include "engine/scene/Scenes.h"

#include "engine/scene/Life.h"

namespace engine {

using detail::Life;

bool Scene::Loaded() const {
    const detail::SceneRecord* record = Life::FindScene(id_);
    return record && record->loaded;
}

std::string Scene::Name() const {
    const detail::SceneRecord* record = Life::FindScene(id_);
    return record ? record->name : "";
}

std::vector<Ref<SceneObject>> Scene::Roots() const {
    const detail::SceneRecord* record = Life::FindScene(id_);
    if (!record) return {};
    return {record->roots.begin(), record->roots.end()};
}

Scene Scenes::Active() { return Scene(Life::ActiveScene()); }

std::vector<Scene> Scenes::Loaded() {
    std::vector<Scene> loaded;
    for (uint32_t id : Life::SceneIds()) loaded.push_back(Scene(id));
    return loaded;
}

namespace {

SceneObject* FindBelow(SceneObject& object, std::string_view name) {
    if (!object.InScene()) return nullptr;
    if (object.name == name) return &object;
    for (size_t i = 0; i < object.ChildCount(); ++i) {
        if (SceneObject* found = FindBelow(object.Child(i), name)) return found;
    }
    return nullptr;
}

SceneObject* FindPath(SceneObject& root, std::string_view path) {
    size_t slash = path.find('/');
    if (root.name != path.substr(0, slash)) return nullptr;
    SceneObject* found = slash == path.npos ? &root : root.Child(path.substr(slash + 1));
    return found && found->InScene() ? found : nullptr;
}

}  // namespace

SceneObject* Scenes::Find(std::string_view nameOrPath) {
    bool fromRoots = nameOrPath.starts_with('/');
    for (Scene scene : Loaded()) {
        for (const Ref<SceneObject>& root : scene.Roots()) {
            SceneObject* found =
                fromRoots ? FindPath(*root, nameOrPath.substr(1)) : FindBelow(*root, nameOrPath);
            if (found) return found;
        }
    }
    return nullptr;
}

}  // namespace engine
