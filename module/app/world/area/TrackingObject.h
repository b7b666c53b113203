#pragma once

#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/scene/Scenes.h"

namespace QuveloWorld {

/// Those that are switched on, kind after kind, each kind in the order in which it came.
template <typename T>
std::vector<T*> AllOfKinds(std::initializer_list<std::string_view> kinds) {
    std::vector<T*> found;
    std::vector<T*> all = engine::Scenes::All<T>();
    for (std::string_view kind : kinds) {
        for (T* each : all) {
            if (each->kind == kind) found.push_back(each);
        }
    }
    return found;
}

/// Objects of all loaded scenes by their names, hidden ones too; the first of each name.
std::map<std::string, engine::Ref<engine::SceneObject>> ObjectsNamed(
    const std::function<bool(const std::string& name)>& isWanted);

/// Something of a map that features find by the name of its kind, without knowing the map: a start, a lift, a place
/// for music.
class TrackingObject : public engine::Component {
public:
    std::string kind;

    static std::vector<TrackingObject*> All(std::string_view kind) {
        return AllOfKinds<TrackingObject>({kind});
    }
    /// Null when there is none.
    static TrackingObject* First(std::string_view kind) {
        auto all = All(kind);
        return all.empty() ? nullptr : all.front();
    }
};

/// What has to be seen on a picture for a quest.
class QuestTrackingObject : public engine::Component {
public:
    static constexpr std::string_view LOCAL = "local";
    static constexpr std::string_view REMOTE = "remote";

    std::string kind;
    /// Unless set, the one on its object.
    engine::Ref<engine::Collider> collider;
    /// Farther away it doesn't count as seen.
    float cameraDistance = 100;

    engine::Collider* GetCollider() const {
        return collider ? collider.Get() : Object().Get<engine::Collider>();
    }
};

}  // namespace QuveloWorld
