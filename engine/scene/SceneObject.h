#pragma once

#include <any>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

class Scene;

/// What stays as it is when an object gets another parent.
enum class Keep : uint8_t { World, Local };

/// Works out an object's local placement from something else, as interface rectangles do.
class Placer {
public:
    virtual ~Placer() = default;
    virtual Vector3 LocalPosition() = 0;
    virtual void SetLocalPosition(Vector3 position) = 0;
    virtual void ParentChanged() {}
};

/// Hears that an object's world placement is no longer the one that was last read.
class Follower {
public:
    virtual ~Follower() = default;
    virtual void OnMoved() = 0;

private:
    friend class SceneObject;
    Follower* next_ = nullptr;
};

/// A thing in a scene: a name, a placement, components and ordered children. Owned by its parent or
/// its scene; everybody else holds a Ref.
class SceneObject final : public Tracked {
public:
    /// In the active scene, without a parent.
    static SceneObject& Create(std::string name = {});
    static SceneObject& Create(std::string name, SceneObject& parent);

    std::string name;
    std::string tag;
    /// 0 to 31.
    int Layer() const { return layer_; }
    void SetLayer(int layer) { layer_ = layer; }
    /// It and all below it.
    void SetLayers(int layer);

    /// Its own switch; `InScene` asks whether it and all above it are active.
    bool Active() const { return active_; }
    void SetActive(bool active);
    bool InScene() const { return inScene_; }

    // --- The tree

    SceneObject* Parent() const { return parent_; }
    /// Under itself or its own child: refused with an error in the log, nothing changes.
    void SetParent(SceneObject* parent, Keep keep = Keep::World);
    size_t ChildCount() const { return children_.size(); }
    SceneObject& Child(size_t index) const { return *children_.at(index); }
    /// A path of names, "A/B" or ".." for the parent; sees hidden objects too.
    SceneObject* Child(std::string_view path) const;
    /// Those there are now, so that they may change meanwhile.
    std::vector<Ref<SceneObject>> Children() const;
    size_t Place() const;
    void SetPlace(size_t index);
    bool IsUnder(const SceneObject& other) const;
    SceneObject& Root();
    /// "/Root/Child/Name".
    std::string Path() const;
    /// Calls for this object and all below it, depth first, over a list taken beforehand.
    void Walk(const std::function<void(SceneObject&)>& visit);

    engine::Scene Scene() const;
    /// Keeps a root object through scene changes.
    void Survive();

    // --- Components

    /// `setup` runs before any hook of the new component; if it throws, there is none.
    template <std::derived_from<Component> T>
    T& Add(const std::function<void(T&)>& setup = nullptr) {
        T& added = static_cast<T&>(Adopt(detail::ClassOf<T>()));
        Begin(added, [&] {
            if (setup) setup(added);
        });
        return added;
    }
    /// One that is only known by its class's name, short or whole; null when no component is called so.
    Component* Add(std::string_view type, const std::function<void(Component&)>& setup = nullptr);
    /// The first component that is a T; T may be an interface. Null if there is none.
    template <typename T>
    T* Get() const {
        for (Component* component : Components()) {
            if (T* found = As<T>(component)) return found;
        }
        return nullptr;
    }
    template <typename T>
    T& GetOrAdd() {
        T* present = Get<T>();
        return present ? *present : Add<T>();
    }
    template <typename T>
    std::vector<T*> GetAll() const {
        std::vector<T*> found;
        for (Component* component : Components()) {
            if (T* fitting = As<T>(component)) found.push_back(fitting);
        }
        return found;
    }
    /// Here or below, depth first; hidden objects only when asked for.
    template <typename T>
    std::vector<T*> GetAllBelow(bool hiddenToo = false) const {
        std::vector<T*> found;
        Gather(hiddenToo, [&found](Component& component) {
            if (T* fitting = As<T>(&component)) found.push_back(fitting);
            return true;
        });
        return found;
    }
    template <typename T>
    T* GetBelow(bool hiddenToo = false) const {
        T* found = nullptr;
        Gather(hiddenToo, [&found](Component& component) {
            found = As<T>(&component);
            return found == nullptr;
        });
        return found;
    }
    /// Here or on the nearest object above.
    template <typename T>
    T* GetAbove() const {
        for (const SceneObject* object = this; object; object = object->parent_) {
            if (T* found = object->Get<T>()) return found;
        }
        return nullptr;
    }
    std::span<Component* const> Components() const { return components_; }

    /// Calls the listed operation of all components here and below, hidden ones included; tells
    /// whether there was one.
    bool Call(std::string_view operation, const std::any& value = {});

    // --- Placement. Local values are kept bit for bit, world values are worked out when asked.

    Vector3 LocalPosition() const;
    void SetLocalPosition(Vector3 position);
    Quaternion LocalRotation() const { return localRotation_; }
    void SetLocalRotation(Quaternion rotation);
    Vector3 LocalScale() const { return localScale_; }
    void SetLocalScale(Vector3 scale);
    /// Degrees; read back as set until the rotation changes another way.
    Vector3 LocalAngles() const;
    void SetLocalAngles(Vector3 degrees);

    Vector3 Position() const;
    void SetPosition(Vector3 position);
    Quaternion Rotation() const;
    void SetRotation(Quaternion rotation);
    Vector3 Angles() const;
    void SetAngles(Vector3 degrees);
    /// As near as there is one when parents are turned and stretched.
    Vector3 Scale() const;
    const Matrix4& ToWorld() const;
    Matrix4 ToLocal() const;

    Vector3 Forward() const;
    Vector3 Up() const;
    Vector3 Right() const;
    Vector3 PointToWorld(Vector3 point) const;
    Vector3 PointToLocal(Vector3 point) const;
    void LookAt(Vector3 point, Vector3 up = {0, 1, 0});

    /// Changes whenever the world placement changed since it was last read.
    uint32_t Moves() const { return moves_; }
    /// The placer, while set, gives the local position; tell with `Moved` when it would answer anew.
    void SetPlacer(engine::Placer* placer);
    engine::Placer* Placer() const { return placer_; }
    void Moved();
    /// Until it is taken off; of one object only.
    void AddFollower(Follower& follower);
    void RemoveFollower(Follower& follower);

    ~SceneObject() override;

private:
    friend class detail::Life;

    explicit SceneObject(std::string name);
    Component& Adopt(detail::ComponentClass& type);
    static void Begin(Component& component, const std::function<void()>& setup);
    void Gather(bool hiddenToo, const std::function<bool(Component&)>& visit) const;

    SceneObject* parent_ = nullptr;
    std::vector<SceneObject*> children_;
    std::vector<Component*> components_;
    uint32_t scene_ = 0;

    engine::Placer* placer_ = nullptr;
    Follower* followers_ = nullptr;
    Vector3 localPosition_{0, 0, 0};
    Quaternion localRotation_{};
    Vector3 localScale_{1, 1, 1};
    mutable Vector3 localAngles_{0, 0, 0};
    mutable Matrix4 toWorld_{};
    mutable bool moved_ = true;
    mutable bool anglesKnown_ = true;
    uint32_t moves_ = 1;
    int layer_ = 0;
    bool active_ = true;
    bool inScene_ = false;
    bool destroyed_ = false;
};

/// A copy with everything below it: listed fields, and links that stay inside the tree lead to the
/// copies. `setup` runs before any hook, and every `OnCreate` before the first `OnEnable`; if it throws,
/// there is no copy. Without a parent it stands in the active scene.
SceneObject& Instantiate(const SceneObject& original, SceneObject* parent = nullptr,
                         Keep keep = Keep::Local,
                         const std::function<void(SceneObject&)>& setup = nullptr);

/// Ends the object or component in the last step of the frame in which the time is up. Until then it
/// is alive and counts, and whatever is moved out of it survives.
void Destroy(SceneObject& object, double seconds = 0);
void Destroy(Component& component, double seconds = 0);
void Destroy(Asset& asset, double seconds = 0);
/// Hooks run in this call and references are false when it returns; the memory stays until the end of
/// the frame, so a component may destroy itself and finish its function.
void DestroyNow(SceneObject& object);
void DestroyNow(Component& component);
void DestroyNow(Asset& asset);

}  // namespace engine
