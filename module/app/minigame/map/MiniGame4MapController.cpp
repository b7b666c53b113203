/*
 * Runs what moves and shows on a map besides the players: the effects of going by magic, the
 * hidden doors, the gas wall and the lift. Doors are made inactive at places of the table and
 * shown later by a call of their own. For the lift, OnReceivePos cuts the way to a told height
 * into small steps and queues them, and UpdateGears takes them from the queue to move the
 * platforms. currentHeight_ is the end of that queue, not where the platforms are now.
 */
#include "module/app/minigame/map/MiniGame4MapController.h"

#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/app/minigame/flow/MiniGameObjectPoolManager.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/room-common/PoolSlot.h"

ENGINE_COMPONENT(MiniGame::MiniGame4MapController, "MiniGame.MiniGame4MapController", gears,
                 gassWall)

namespace MiniGame {

using engine::Routine;
using engine::SceneObject;
using engine::Vector3;

MiniGame4MapController* MiniGame4MapController::Instance() {
    return engine::Scenes::First<MiniGame4MapController>();
}

// --- Going by magic --------------------------------------------------------------------------------

namespace {

// The path is kept as a bare pointer across the waits, so it has to outlive the routine, as a
// literal does.
Routine ShowEffect(const char* path, Vector3 place, double delay) {
    co_await engine::Seconds(delay);
    auto& pool = MiniGameObjectPoolManager::Instance();
    // Lives in the routine, so the effect is held for the half second below and given up when the
    // routine ends.
    VezeZurozu::Net::PoolSlot effect(pool);
    effect.Show(path, pool.Object());
    if (SceneObject* shown = effect.Get()) shown->SetPosition(place);
    co_await engine::Seconds(0.5);
}

}  // namespace

Routine MiniGame4MapController::GenerateTransferEffect(Vector3 from, Vector3 to,
                                                       std::function<void()> gone,
                                                       std::function<void()> there) {
    // 0.2 s of waiting and 0.5 s of showing make the 0.7 s before `gone`. The second effect adds
    // 0.5 s and 0.5 s, so `there` comes at 1.7 s.
    co_await ShowEffect("Fx/EFF_CSM_xiaoshi", from, 0.2);
    gone();
    co_await ShowEffect("Fx/EFF_CSM_chuxian", to, 0.5);
    there();
}

// --- Doors and gas ---------------------------------------------------------------------------------

void MiniGame4MapController::GenerateTransferDoor(const std::vector<int>& places) {
    auto original = MsResourceMgr::Load<engine::Template>("Fx/EFF_CSM");
    if (!original) return engine::Log::Error("there are no doors");
    SceneObject& holder = SceneObject::Create("transferDoorPool", Object());
    for (int id : places) {
        const auto* place = MsConfigData::Find<ZombiePositionVOData>(id);
        if (!place) {
            engine::Log::Error("a door without a place: " + std::to_string(id));
            continue;
        }
        // Switched off while it is being made, so no door is seen before ShowTransferDoors.
        SceneObject& door = Instantiate(*original, &holder, engine::Keep::Local,
                                        [](SceneObject& made) { made.SetActive(false); });
        door.name = std::to_string(id);
        door.SetPosition(Vector3(place->posX, place->posY, place->posZ) / 100.F);
        transferDoorObj_.emplace_back(door);
        // A door without children gets no collider, but it is in the list already and is shown
        // like the others.
        if (door.Children().empty()) continue;
        SceneObject& entrance = *door.Children()[0];
        // Door and entrance both carry the number of the place, so either of them tells where it
        // belongs.
        entrance.name = door.name;
        entrance.Add<engine::Collider>([](engine::Collider& shape) {
            shape.size = {0.4F, 0.4F, 1.4F};
            // A trigger reports who enters without blocking the way.
            shape.trigger = true;
        });
    }
}

void MiniGame4MapController::ShowTransferDoors() const {
    constexpr float lowest = -2;
    for (const auto& door : transferDoorObj_) {
        // A place with posY -300 is at -3 and stays hidden; one at -2 is still shown.
        if (door && door->Position().y >= lowest) door->SetActive(true);
    }
}

void MiniGame4MapController::HideGassWall() const {
    if (gassWall) gassWall->SetActive(false);
}

// --- The lift --------------------------------------------------------------------------------------

namespace {
constexpr size_t reference = 1;
}

void MiniGame4MapController::OnCreate() {
    // Later steps start from here. With fewer than two platforms the height stays 0, and
    // OnReceivePos does nothing.
    if (gears.size() > reference) currentHeight_ = gears[reference]->Position().y;
}

void MiniGame4MapController::MoveGear(size_t gear, float height) const {
    Vector3 place = gears[gear]->Position();
    gears[gear]->SetPosition({place.x, height, place.z});
}

void MiniGame4MapController::OnReceivePos(int posY) {
    if (gears.size() <= reference) return;
    const float target = float(posY) / 100;
    constexpr float farthest = 2.5F;
    // Measured from where the platform is now, not from the end of the queue. Beyond 2.5 m all
    // platforms jump there at once, and the steps still queued are dropped.
    if (std::abs(gears[reference]->Position().y - target) > farthest) {
        syncData_.clear();
        for (size_t gear = 0; gear < gears.size(); ++gear) MoveGear(gear, target);
        currentHeight_ = target;
        return;
    }
    constexpr float speed = 0.2F;
    constexpr float nearEnough = 0.01F;
    // With a fixedStep of 0.02 s a step is 0.004 m, up or down. It has to stay below 0.02 m, twice
    // nearEnough, or the loop could step across the target and never end.
    const float step = std::copysign(speed * engine::Time::fixedStep, target - currentHeight_);
    do {
        // Goes on from the last queued height, so a new target is reached after those told before
        // it.
        currentHeight_ += step;
        syncData_.push_back(currentHeight_);
    } while (std::abs(currentHeight_ - target) >= nearEnough);
}

void MiniGame4MapController::UpdateGears() {
    // Each platform takes the next height from the queue, so one call uses up as many as there are
    // platforms, or what is left.
    for (size_t gear = 0; gear < gears.size() && !syncData_.empty(); ++gear) {
        MoveGear(gear, syncData_.front());
        syncData_.pop_front();
    }
}

}  // namespace MiniGame
