#pragma once

#include <memory>
#include <string>

#include "engine/assets/Resources.h"
#include "engine/scene/DataAsset.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/base/Debug.h"

namespace VezeZurozu::Net {

/// The object that carries every component singleton through scene changes.
engine::SceneObject& SingletonObject();

/// A component of which there is one, on the "Singleton" object unless it was placed in a scene and
/// registered itself with `SetInstance` when it was created.
template <typename T>
class SingletonComponent : public engine::Component {
public:
    /// Made when there is none.
    static T& instance() {
        if (!*instance_) *instance_ = SingletonObject().template GetOrAdd<T>();
        return **instance_;
    }
    static bool IsCreated() { return bool(*instance_); }
    /// A second one is refused and stays a plain component.
    static void SetInstance(T& newInstance) {
        if (*instance_) {
            Debug::LogErrorFormat("SingletonComponent<{0}> Already Has Instance !!!!",
                                  engine::NameOf<T>());
            return;
        }
        *instance_ = newInstance;
    }
    /// Ends the component at the end of this frame; its object stays.
    static void Dispose() {
        if (*instance_) Destroy(**instance_);
    }

private:
    static inline engine::Global<engine::Ref<T>> instance_;
};

/// A settings asset of the built-in content, under its type's full name; loaded at first use.
template <typename T>
class SingletonAsset : public engine::DataAsset {
public:
    /// Null, without a message, when the content has none.
    static T* instance() {
        if (!*instance_) *instance_ = engine::Resources::Load<T>(engine::NameOf<T>());
        return instance_->Get();
    }
    static bool IsCreated() { return bool(*instance_); }
    static void SetInstance(engine::Shared<T> instance) {
        Dispose();
        *instance_ = std::move(instance);
    }
    static void Dispose() {
        if (*instance_) DestroyNow(**instance_);
        *instance_ = nullptr;
    }

private:
    static inline engine::Global<engine::Shared<T>> instance_;
};

/// A process-wide instance that its owner creates and disposes.
template <typename T>
class Static {
public:
    /// Takes the place of one that is held, without disposing that one.
    static void Create(std::shared_ptr<T> instance) { *instance_ = std::move(instance); }
    static bool IsCreated() { return *instance_ != nullptr; }
    /// Null when there is none, silently.
    static T* Instance() { return instance_->get(); }
    /// Null when there is none, with a warning.
    static T* instance() {
        if (!*instance_) {
            Debug::LogWarning("Static<" + std::string(engine::NameOf<T>()) +
                              ">.instance is null!!");
        }
        return instance_->get();
    }
    static void Dispose() {
        if (auto held = std::exchange(*instance_, nullptr)) held->Dispose();
    }

private:
    static inline engine::Global<std::shared_ptr<T>> instance_;
};

/// A component of which a scene holds one, found by its type or by its type's short name.
class FindObjects {
public:
    /// Whatever was found or set under this short name and still is; null otherwise.
    static engine::Component* Get(const std::string& name);

protected:
    static void Register(engine::Component& component);
};

template <typename T>
class FindObject : public FindObjects {
public:
    using FindObjects::Get;

    /// Null when there is none, or when its own object is switched off.
    static T* Get() {
        if (!*cache_) Keep(engine::Scenes::First<T>(), "[FindObject] NEW: ");
        return *cache_ && (*cache_)->Object().Active() ? cache_->Get() : nullptr;
    }
    /// Scene controllers register themselves when they are created, so that nobody has to search.
    static void Set(T& instance) {
        if (!*cache_) Keep(&instance, "[FindObject] SET: ");
    }

private:
    static void Keep(T* found, const char* told) {
        *cache_ = found;
        if (found) Register(*found);
        Debug::LogWarning((found ? told : "[FindObject] NOT FOUND: ") +
                          std::string(engine::NameOf<T>()));
    }

    static inline engine::Global<engine::Ref<T>> cache_;
};

}  // namespace VezeZurozu::Net
