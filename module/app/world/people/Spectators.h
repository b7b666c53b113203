#pragma once

#include <string>
#include <vector>

#include "engine/ui/Picture.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

class ObserverController;

/// What the user sees who watches in place of playing: another player, or the map from a small drone.
class Spectators : public PlayerFeature {
public:
    enum class OBSERVATION : int32_t { UNSET = -1, NONE, PLAYER, DRONE };
    OBSERVATION Observation() const { return observation_; }

    /// False for one who doesn't play, and while the user does.
    bool TryObservePlayer(const std::string& user);
    /// From where the camera is.
    void PlayDrone();
    void OnClickObserveNext() { Step(1); }
    void OnClickObservePrev() { Step(-1); }
    void OnClickObserveToggle();

    /// Whom the user watches; "" for nobody.
    static std::string Target();

    void Init() override;
    void OnMapLoaded() override;
    void OnPlayer(PlayerInfo& player) override;

private:
    static ObserverController* Observer();
    void SetObservation(OBSERVATION observation);
    void BeginWatching();
    bool TryObserveOwner();
    bool TryObserveRandomPlayer(const std::string& besides = {});
    void FlyFrom(engine::Vector3 position, engine::Vector3 angles);
    void FlyFromSpawnPoint();
    void OnLost(const std::string& user, bool tells);
    void Step(int way);
    void TellView(int32_t view) const;
    static void Describe(std::string_view key, const std::string& name = {});

    OBSERVATION observation_ = OBSERVATION::UNSET;
    bool hasMap_ = false;
};

/// The HUD's buttons for watching.
class ObservationSwitch : public engine::Component {
public:
    /// There while the user watches somebody: the ways to others, and that player's face.
    std::vector<engine::Ref<engine::SceneObject>> targetMovement;
    engine::Ref<engine::Graphic> thumbQuvelo;
    /// There while the user flies: whether he sees the drone.
    engine::Ref<engine::SceneObject> freeMovement;
    engine::Ref<engine::Picture> toggle;
    /// To the drone, and to somebody.
    engine::Shared<engine::Texture> drone, player;

    void OnCreate() override;

private:
    void ShowFace() const;
};

}  // namespace QuveloWorld
