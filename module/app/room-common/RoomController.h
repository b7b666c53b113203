#pragma once

#include <functional>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"

namespace VezeZurozu::Net {

class RoomFeature;

/// Holds a room's connection and its features, which do all that happens there; it knows none of them. They are
/// components below it. It hands them the room's events once a frame, and ends them when the room is left, whatever
/// the reason.
class RoomController : public QuveloUrlSchemeSceneHandler {
public:
    static constexpr int Order = -200;

    /// Set in the scene; null once the room is left.
    engine::Shared<StreamDispatcherBase> streamDispatcher;

    /// Null outside of rooms.
    static RoomController* Present();
    /// A feature, by its class or an interface, from anywhere; null without the room or the feature.
    template <typename T>
    static T* Find() {
        RoomController* present = Present();
        return present ? present->Get<T>() : nullptr;
    }
    template <typename T>
    T* Get() const {
        for (const auto& feature : features_) {
            if (T* found = engine::As<T>(feature.Get())) return found;
        }
        return nullptr;
    }
    /// In the order of the features.
    template <typename T>
    std::vector<T*> All() const {
        std::vector<T*> all;
        for (const auto& feature : features_) {
            if (T* found = engine::As<T>(feature.Get())) all.push_back(found);
        }
        return all;
    }
    /// Calls a hook of all features that have it. One that throws is logged and leaves the others alone.
    template <typename T, typename... Args>
    void Tell(void (T::*hook)(Args...), std::type_identity_t<Args>... args) const {
        ForEach([&](engine::Component& feature) {
            if (T* hearer = engine::As<T>(&feature)) (hearer->*hook)(args...);
        });
    }
    /// Leaves the room: `Term` of all, then the features, then the connection. Once.
    void Destroy();

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnPause(bool paused) override;
    void OnDisable() override { Destroy(); }

protected:
    /// Short names of classes; "*" stands for all others.
    virtual std::span<const std::string_view> FeatureOrder() const = 0;

private:
    void Gather();
    /// Over a list taken beforehand; features may end meanwhile.
    void ForEach(const std::function<void(engine::Component&)>& tell) const;

    std::vector<engine::Ref<engine::Component>> features_;
    bool hasEnded_ = false;
};

/// Below the controller: makes a feature of each template in a folder of the content.
class RoomFeatures : public engine::Component {
public:
    std::string folder;

    void OnCreate() override;
};

}  // namespace VezeZurozu::Net
