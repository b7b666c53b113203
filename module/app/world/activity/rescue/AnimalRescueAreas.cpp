/*
 * Connects the objects placed on the rescue map with AnimalRescue. Triggers and clicks are passed
 * on to it, while goals, locks, rewards and the summary boards listen to its OnRefresh and redraw
 * themselves from the user's data. Since OnRefresh comes for any change, the refreshes compare
 * with what is already shown and start over only where something differs or a new text is cheap.
 * Models are loaded through holders whose callbacks place the object once it is there. The
 * giraffes stand apart: they are dressed once from a seed.
 */
#include "module/app/world/activity/rescue/AnimalRescueAreas.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/world/activity/rescue/AnimalRescue.h"
#include "module/app/world/activity/rescue/AnimalStateController.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueSectionArea,
                 "QuveloWorld.Game.AnimalRescueSectionArea", area, section)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueGoalArea, "QuveloWorld.Game.AnimalRescueGoalArea",
                 areaKey, position, rotation, animalPosition, animalRotation)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueLockArea, "QuveloWorld.Game.AnimalRescueLockArea",
                 key, ani)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueTeleportToSaveArea,
                 "QuveloWorld.Game.AnimalRescueTeleportToSaveArea", key)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueRewardSpawnArea,
                 "QuveloWorld.Game.AnimalRescueRewardSpawnArea", area, section, resKey, pos, rot)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueRankingObjectArea,
                 "QuveloWorld.Game.AnimalRescueRankingObjectArea")
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueSummaryBillboardArea,
                 "QuveloWorld.Game.AnimalRescueSummaryBillboardArea", area)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueTooltipBillboardArea,
                 "QuveloWorld.Game.AnimalRescueTooltipBillboardArea", key, width)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueSummaryBillboard,
                 "QuveloWorld.Game.AnimalRescueSummaryBillboard", textTite, textSummary, textOf)
ENGINE_RECORD(QuveloWorld::Game::AnimalRescueGiraffe::Look, root, resKeys)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueGiraffe, "QuveloWorld.Game.AnimalRescueGiraffe",
                 looks)

namespace QuveloWorld::Game {

using engine::SceneObject;
using MasterData::AnimalRescueMap;
using MasterData::WorldLocalization;

namespace {

AnimalRescue* Rescue() { return RoomController::Find<AnimalRescue>(); }

/// From now on whenever something of the user's has changed.
template <typename Area>
void Follow(Area& area, void (*refresh)(Area&)) {
    AnimalRescue* rescue = Rescue();
    // Without the feature nothing is bound and refresh doesn't run, so refresh functions may use
    // Rescue() without a test.
    if (!rescue) return;
    rescue->OnRefresh.Add(area, [&area, refresh] { refresh(area); });
    // Run once right away, as the user's data may have come before this object started.
    refresh(area);
}

void PlaceAt(SceneObject& object, engine::Vector3 position, engine::Vector3 angles) {
    object.SetLocalPosition(position);
    object.SetLocalAngles(angles);
}

}  // namespace

// --- The way ---------------------------------------------------------------------------------------

void AnimalRescueSectionArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    // Other players run through the same areas, but only the local one moves the user's progress.
    AnimalRescue* rescue = player && player->IsLocal() ? Rescue() : nullptr;
    if (rescue) rescue->OnEnterAnimalRescueAreaSection(area, section);
}

void AnimalRescueGoalArea::OnStart() {
    Follow<AnimalRescueGoalArea>(*this, [](auto& goal) { goal.Refresh(); });
}

void AnimalRescueGoalArea::OnClick() {
    if (AnimalRescue* rescue = Rescue()) rescue->OnClickAnimalRescueGoal(areaKey);
}

// A goal has three looks. Locked or without clear info it shows nothing and has no icon; open with
// 0 clears it shows the cage with its animal; from 1 clear on it shows the treasure box.
void AnimalRescueGoalArea::Refresh() {
    const AnimalRescueUser& user = Rescue()->user;
    const auto* info = user.GetClearInfo(areaKey);
    bool isOpen = info && !user.IsLockedArea(areaKey);
    bool isCaged = isOpen && info->clearcnt() == 0;
    SetIconEnabled(isOpen);
    std::string shown = !isOpen   ? ""
                        : isCaged ? "AnimalRescue/AR_Cage_001"
                                  : "AnimalRescue/AR_TreasureBox_001";
    // Ends here when the look is the same as before, so models aren't loaded again on each
    // refresh.
    if (std::exchange(shown_, shown) == shown) return;
    goal_.Clear();
    animal_.Clear();
    if (!shown.empty()) {
        goal_.Show(shown, Object(),
                   [this](SceneObject& object) { PlaceAt(object, position, rotation); });
    }
    auto reward = isCaged ? MasterData::AnimalRescuePlayReward::GetAnimalReward(areaKey) : nullptr;
    auto animal = reward ? MasterData::AnimalRescueAnimal::Get(reward->reward) : nullptr;
    if (!animal || animal->resource.empty()) return;
    // The id is copied into the callback, which may run after the local row pointer is gone.
    animal_.Show(animal->resource, Object(), [this, id = animal->item_id](SceneObject& object) {
        AnimalStateController::Show(object, id, 1);
        PlaceAt(object, animalPosition, animalRotation);
    });
}

void AnimalRescueLockArea::OnStart() {
    Follow<AnimalRescueLockArea>(*this, [](auto& lock) { lock.Refresh(); });
}

void AnimalRescueLockArea::Refresh() {
    bool isLocked = Rescue()->user.IsLockedArea(key);
    SetIconEnabled(isLocked);
    // While the opening plays the object must stay active, although the area is no longer locked.
    // Open hides it at the end.
    if (isOpening_) return;
    if (isLocked && ani && !ani->Playing()) ani->Play("AreaLock_loop");
    Object().SetActive(isLocked);
}

void AnimalRescueLockArea::OnClick() {
    AnimalRescue* rescue = Rescue();
    if (!rescue || isOpening_) return;
    // Set before the call, because a successful click raises OnRefresh from inside it. Refresh
    // would then find the area unlocked and hide the lock before its animation. The result
    // replaces the mark, so a refused click leaves the lock clickable.
    isOpening_ = true;
    isOpening_ = rescue->OnClickAnimalRescueLockArea(key);
    if (isOpening_) Start(Open());
}

engine::Routine AnimalRescueLockArea::Open() {
    if (ani && ani->Play("AreaLock")) {
        co_await engine::While([this] { return ani->Playing(); });
    }
    isOpening_ = false;
    // Makes up for the hiding that Refresh left out. Without an animation this happens at once.
    Object().SetActive(false);
}

void AnimalRescueTeleportToSaveArea::OnClick() {
    if (AnimalRescue* rescue = Rescue()) rescue->OnClickAnimalRescueTeleportToSave(key);
}

void AnimalRescueRankingObjectArea::OnClick() {
    if (AnimalRescue* rescue = Rescue()) rescue->OnClickAnimalRescueRankingObject();
}

// --- Rewards on the way ----------------------------------------------------------------------------

void AnimalRescueRewardSpawnArea::OnStart() {
    Follow<AnimalRescueRewardSpawnArea>(
        *this, [](auto& area) { area.SetActive(Rescue()->IsAhead(area.area, area.section)); });
}

// Null while nothing is loaded, or when the loaded object has no player below it.
engine::ClipPlayer* AnimalRescueRewardSpawnArea::Motion() const {
    SceneObject* object = shown_.Get();
    return object ? object->GetBelow<engine::ClipPlayer>() : nullptr;
}

void AnimalRescueRewardSpawnArea::SetActive(bool active) {
    // Refreshes come for many reasons; only a change between shown and hidden does something.
    if (std::exchange(isActivated_, active) == active) return;
    // A reward may come back while it is still vanishing. Without the stop, Vanish would go on and
    // clear the object that is just being set to idle again.
    vanishing_.Stop();
    if (!active) {
        vanishing_ = Start(Vanish());
    } else if (engine::ClipPlayer* motion = Motion()) {
        motion->Play("idle");
    } else {
        shown_.Show(resKey, Object(), [this](SceneObject& object) {
            PlaceAt(object, pos, rot);
            if (engine::ClipPlayer* player = Motion()) player->Play("idle");
        });
    }
}

engine::Routine AnimalRescueRewardSpawnArea::Vanish() {
    engine::ClipPlayer* motion = Motion();
    if (motion && motion->Play("die")) {
        // The object can go during the wait, so the player is held by a Ref and its loss ends the
        // loop.
        engine::Ref player(motion);
        co_await engine::While([player] { return player && player->Playing(); });
    }
    shown_.Clear();
}

// --- Boards ----------------------------------------------------------------------------------------

void AnimalRescueSummaryBillboard::Set(const std::string& title, const std::string& summary,
                                       const std::string& of) const {
    textTite->text = title;
    textSummary->text = summary;
    textOf->text = of;
    textOf->Object().SetActive(!of.empty());
}

void AnimalRescueSummaryBillboardArea::OnStart() {
    if (area.empty() || !Rescue()) return;
    Rescue()->OnRefresh.Add(*this, [this] { Refresh(); });
    // Refreshed again once loaded, as every refresh before that finds no board and returns.
    board_.Show("AnimalRescue/ANIMAL_RESCUE_BILLBOARD_SUMMARY", Object(),
                [this](SceneObject&) { Refresh(); });
}

void AnimalRescueSummaryBillboardArea::Refresh() const {
    SceneObject* object = board_.Get();
    auto* board = object ? object->Get<AnimalRescueSummaryBillboard>() : nullptr;
    if (!board) return;
    const auto* info = Rescue()->user.GetClearInfo(area);
    auto row = info ? AnimalRescueMap::Get(area, info->section()) : nullptr;
    // After a clear the total is shown until the user has saved past the first section again; then
    // it is back to progress.
    bool isOnTheWay = !info || info->clearcnt() == 0 || (row && row->Before());
    if (!isOnTheWay) {
        return board->Set(WorldLocalization::Get("AnimalRescue_Signboard_TotalClear"),
                          std::to_string(info->clearcnt()), "");
    }
    // The goal's own step isn't counted: saved at step 3 with the last step 8, the board shows 3
    // and /7. Without a saved row it starts at 0.
    auto last = AnimalRescueMap::GetLast(area);
    board->Set(WorldLocalization::Get("AnimalRescue_Signboard_MyProgress"),
               std::to_string(row ? row->step : 0),
               "/" + std::to_string(last ? last->step - 1 : 0));
}

void AnimalRescueTooltipBillboardArea::OnStart() {
    if (key.empty()) return;
    board_.Show("AnimalRescue/ANIMAL_RESCUE_BILLBOARD_TOOLTIP", Object(),
                [this](SceneObject& board) {
                    engine::UiRect::Of(board).SetWidth(width);
                    board.GetBelow<engine::Label>()->text = WorldLocalization::Get(key);
                });
}

// --- The giraffe -----------------------------------------------------------------------------------

void AnimalRescueGiraffe::Set(uint32_t seed) {
    // The same seed and the same looks give the same choice each time, as the keys are drawn in a
    // fixed order.
    engine::SeededRandom chance(seed);
    loaded_.clear();
    // One slot for each look, so that loaded_[i] belongs to looks[i] even when some are skipped.
    loaded_.resize(looks.size());
    for (size_t i = 0; i < looks.size(); ++i) {
        const auto& keys = looks[i].resKeys;
        // A skipped look draws no number. This also keeps the remainder below from dividing by 0;
        // with 3 keys a draw of 7 gives index 1.
        if (keys.empty() || !looks[i].root) continue;
        loaded_[i].Show(keys[chance.Next() % keys.size()], *looks[i].root, [](SceneObject& part) {
            PlaceAt(part, {}, {});
            part.SetLocalScale({1, 1, 1});
        });
    }
}

}  // namespace QuveloWorld::Game
