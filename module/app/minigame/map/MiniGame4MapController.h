#pragma once

#include <deque>
#include <functional>
#include <vector>

#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"

namespace MiniGame {

/// On the map's root: what moves and shows there besides the players.
class MiniGame4MapController : public engine::Component {
public:
    /// The lift's platforms; none on maps without one. The second one tells how high it is.
    std::vector<engine::Ref<engine::SceneObject>> gears;
    engine::Ref<engine::SceneObject> gassWall;

    /// Null without a map.
    static MiniGame4MapController* Instance();

    /// Somebody goes from one place to another by magic: `gone` is called after 0.7 s, `there` after 1.7 s. Whoever
    /// goes starts it.
    static engine::Routine GenerateTransferEffect(engine::Vector3 from, engine::Vector3 to,
                                                  std::function<void()> gone,
                                                  std::function<void()> there);

    /// Hidden doors at places of the table.
    void GenerateTransferDoor(const std::vector<int>& places);
    /// All but those that wait below the ground.
    void ShowTransferDoors() const;
    void HideGassWall() const;

    /// The lift is told to go there, in hundredths of a metre.
    void OnReceivePos(int posY);
    /// One step of its way.
    void UpdateGears();

    void OnCreate() override;

private:
    void MoveGear(size_t gear, float height) const;

    std::vector<engine::Ref<engine::SceneObject>> transferDoorObj_;
    /// Heights that are still to come.
    std::deque<float> syncData_;
    /// The last of them.
    float currentHeight_ = 0;
};

}  // namespace MiniGame
