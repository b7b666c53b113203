#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Event.h"
#include "engine/base/Type.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Names a loaded scene; stays usable as a key when that scene is gone.
class Scene {
public:
    Scene() = default;
    explicit Scene(uint32_t id) : id_(id) {}

    bool Loaded() const;
    /// Also once it is unloaded.
    std::string Name() const;
    std::vector<Ref<SceneObject>> Roots() const;
    uint32_t Id() const { return id_; }

    friend auto operator<=>(const Scene&, const Scene&) = default;

private:
    uint32_t id_ = 0;
};

namespace detail {

/// Components on active objects that are a T, oldest first; from lists kept per class.
struct ActiveQuery {
    explicit ActiveQuery(const std::type_info& wanted) : wanted_(wanted) {}
    Component* First();
    std::vector<Component*> All();

private:
    const std::vector<ComponentClass*>& Fitting();

    const std::type_info& wanted_;
    std::vector<ComponentClass*> fitting_;
    size_t seen_ = 0;
};
template <typename T>
ActiveQuery& QueryFor() {
    static auto* query = new ActiveQuery(typeid(T));
    return *query;
}

/// Scenes to load and unload wait here for the start of a frame.
struct SceneChanges {
    /// The project's first scene, at once.
    static void LoadFirst();
    static void Apply();
    /// Answers those whose `OnStart`s have run.
    static void Answer();
};

}  // namespace detail

class Scenes {
public:
    enum class Mode : uint8_t { Single, Add };

    /// Reads on a worker and takes effect at the start of a later frame. Letter case of names doesn't
    /// matter; an unknown one fails at once and touches nothing. The answer comes after the new
    /// scene's `OnStart`s.
    static Answer<Scene> Load(std::string_view name, Mode mode = Mode::Single);
    /// One that doesn't lie in the built-in content.
    static Answer<Scene> Load(Shared<class Template> content, std::string name, Mode mode);
    static Answer<> Unload(Scene scene);
    static bool Exists(std::string_view name);

    /// Where new objects without a parent go.
    static Scene Active();
    static void SetActive(Scene scene);
    static std::vector<Scene> Loaded();

    /// After the old scene's last hook.
    static Event<const std::string&>& Unloaded();
    static Event<Scene, Scene>& ActiveChanged();

    /// "Name" anywhere or "/A/B" from the roots; active objects only.
    static SceneObject* Find(std::string_view nameOrPath);

    /// The oldest component that is a T and whose object is active; T may be an interface.
    template <typename T>
    static T* First() {
        return dynamic_cast<T*>(detail::QueryFor<T>().First());
    }
    template <typename T>
    static std::vector<T*> All() {
        std::vector<T*> all;
        for (Component* component : detail::QueryFor<T>().All()) {
            all.push_back(dynamic_cast<T*>(component));
        }
        return all;
    }
};

}  // namespace engine

template <>
struct std::hash<engine::Scene> {
    size_t operator()(const engine::Scene& scene) const { return scene.Id(); }
};
