#pragma once

#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// Two avatars side by side before the camera, for the user's eyes only. Names, bubbles and the map's sounds are gone and
/// the user stands still meanwhile; its end puts everything back.
class OneToOneStage : public engine::Component {
public:
    /// After characters and their avatars.
    static constexpr int Order = 110;

    /// Set before it begins.
    std::string partner;
    /// Somebody of the map, in place of a player.
    engine::Ref<engine::SceneObject> figure;

    void OnStart() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    /// An avatar that stands elsewhere than its player.
    struct Actor {
        std::string user;
        engine::Ref<engine::SceneObject> figure;
        engine::Vector3 place;
        engine::Vector3 lookAt;
        int layer;
        engine::Ref<engine::SceneObject> model;
        engine::Vector3 usualPlace;
        engine::Quaternion usualTurn;
        int usualLayer = 0;

        void Stand();
        void GoBack();
    };
    void PlaceBehind(engine::Vector3 user, engine::Vector3 toPartner);
    void PlaceBetween(engine::Vector3 user, engine::Vector3 toPartner);

    std::vector<Actor> actors_;
    engine::Vector3 eye_;
    engine::Vector3 lookAt_;
    int cameraLayers_ = -1;
};

}  // namespace QuveloWorld
