/*
 * Registers the two components and gathers wanted objects by name, walking from every root of each
 * loaded scene.
 */
#include "module/app/world/area/TrackingObject.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::TrackingObject, "QuveloWorld.TrackingObject", kind)
ENGINE_COMPONENT(QuveloWorld::QuestTrackingObject, "QuveloWorld.QuestTrackingObject", kind,
                 collider, cameraDistance)

namespace QuveloWorld {

std::map<std::string, engine::Ref<engine::SceneObject>> ObjectsNamed(
    const std::function<bool(const std::string& name)>& isWanted) {
    std::map<std::string, engine::Ref<engine::SceneObject>> found;
    for (engine::Scene scene : engine::Scenes::Loaded()) {
        for (const auto& root : scene.Roots()) {
            root->Walk([&](engine::SceneObject& object) {
                // `emplace` leaves an entry that is there already, so of two objects named alike
                // the one met first stays.
                if (isWanted(object.name)) found.emplace(object.name, object);
            });
        }
    }
    return found;
}

}  // namespace QuveloWorld
