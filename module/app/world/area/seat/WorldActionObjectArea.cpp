/*
 * Makes places of the map that players can sit at, and things that react to them. A place puts
 * itself into ActionObjects under its object's path, and a tap hands that path to the room's
 * ActionObjects feature instead of seating anybody here. Combined places share one
 * WorldActionCombiner, whose list of users decides who leads and so which action state each one
 * gets. The zones hold the shapes of the places they are for, so that a caller can ask with
 * HasArea whether a zone concerns it.
 */
#include "module/app/world/area/seat/WorldActionObjectArea.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/area/SoldContent.h"
#include "module/app/world/area/seat/ActionObjects.h"
#include "module/app/world/area/seat/TakenPlace.h"

ENGINE_COMPONENT(QuveloWorld::WorldActionCombiner, "QuveloWorld.WorldActionCombiner", areas)
ENGINE_COMPONENT(QuveloWorld::WorldActionObjectArea, "QuveloWorld.WorldActionObjectArea")
ENGINE_COMPONENT(QuveloWorld::WorldActionPaidObjectArea, "QuveloWorld.WorldActionPaidObjectArea",
                 id)
ENGINE_COMPONENT(QuveloWorld::WorldActionObjectActivator, "QuveloWorld.WorldActionObjectActivator",
                 area, activateOnSet)
ENGINE_COMPONENT(QuveloWorld::SeatZone, "QuveloWorld.SeatZone", areaPoints)
ENGINE_COMPONENT(QuveloWorld::WorldActionObjectAreaExit, "QuveloWorld.WorldActionObjectAreaExit")
ENGINE_COMPONENT(QuveloWorld::WorldActionObjectChangeAnimation,
                 "QuveloWorld.WorldActionObjectChangeAnimation", settings)

namespace QuveloWorld {

// --- Places ----------------------------------------------------------------------------------------

void WorldActionObjectArea::OnCreate() {
    WorldObjectArea::OnCreate();
    Offer();
}
void WorldActionObjectArea::OnDestroy() {
    if (!path_.empty()) ActionObjects::Remove(path_);
}

// Without a setting path_ stays empty, which OnClick and OnDestroy take as not offered.
void WorldActionObjectArea::Offer() {
    if (!actionObjectSetting) return;
    path_ = Object().Path();
    ActionObjects::Add(path_, *this);
}

void WorldActionObjectArea::OnClick() {
    auto* feature = VezeZurozu::Net::RoomController::Find<ActionObjects>();
    if (feature && !path_.empty()) feature->Use(path_);
}

bool WorldActionObjectArea::IsJoinedWith(const ActionPlace& other) const {
    return combiner && std::ranges::any_of(combiner->areas, [&other](const auto& area) {
               // Both sides are compared as ActionPlace, since that base has another address than
               // the area itself.
               return static_cast<const ActionPlace*>(area.Get()) == &other;
           });
}

void WorldActionObjectArea::OnSetAction(const std::string& user, bool entered) {
    if (combiner) combiner->OnAction(user, entered);
}

std::string WorldActionObjectArea::GetActionState(const std::string& user) {
    std::string lead = combiner ? combiner->leadPlayer() : user;
    // The leader, and anybody at a place without a combiner, gets the ordinary state. With ann
    // leading and the action "swing", bob gets "COMBINE_ACTION:swing:ann".
    if (!actionObjectSetting || lead == user) return ActionPlace::GetActionState(user);
    return "COMBINE_ACTION:" + actionObjectSetting->action + ":" + lead;
}

void WorldActionPaidObjectArea::OnCreate() {
    // Skips the parent's OnCreate, which would offer the place before its content is known.
    WorldObjectArea::OnCreate();
    OfferContent(*this, id, content_, [this] { Offer(); });
}

bool WorldActionPaidObjectArea::IconGlows() const {
    return content_ && ActionObjects::IsBought(*content_);
}

void WorldActionPaidObjectArea::OnClick() {
    auto* feature = VezeZurozu::Net::RoomController::Find<ActionObjects>();
    if (feature && content_ && !Path().empty()) feature->UseBought(Path(), *content_);
}

void WorldActionCombiner::OnCreate() {
    for (const auto& area : areas) {
        if (area) area->combiner = *this;
    }
    // Who comes into the room later finds some sitting there already.
    for (const TakenPlace* seat : engine::Scenes::All<TakenPlace>()) {
        // Asking for the entry first keeps an empty one from matching a seat that has no area.
        bool isHere = std::ranges::any_of(
            areas, [seat](const auto& area) { return area && area.Get() == seat->area.Get(); });
        if (isHere) OnAction(seat->user, true);
    }
}
void WorldActionCombiner::OnAction(const std::string& user, bool entered) {
    bool isThere = std::ranges::count(players_, user) > 0;
    // The order is that of arrival: after ann and bob, ann leads, and when she leaves bob moves to
    // the front. A user reported twice keeps the first position.
    if (entered && !isThere) players_.push_back(user);
    if (!entered) std::erase(players_, user);
}

void WorldActionObjectActivator::OnStart() {
    if (!area) return;
    // With activateOnSet the object is active while the area is taken, without it while the area
    // is free. An area that is gone counts as not taken.
    engine::Watch(
        *this, [this] { return area && !area->IsFree(); },
        [this](bool isTaken) { Object().SetActive(isTaken == activateOnSet); });
}

// --- Zones for those who sit ------------------------------------------------------------------------

bool SeatZone::HasArea(const engine::Collider* shape) const {
    // A null shape would otherwise match an empty entry in areaPoints.
    return shape && std::ranges::any_of(
                        areaPoints, [shape](const auto& point) { return point.Get() == shape; });
}

void WorldActionObjectAreaExit::ActivateArea(bool active) const {
    for (const auto& shape : areaPoints) {
        if (!shape) continue;
        shape->SetEnabled(active);
        // Else whoever was near would count as near for good: a shape that is off tells nothing.
        if (auto* area = shape->Object().Get<WorldObjectArea>()) area->SetEnabled(active);
    }
}

std::string WorldActionObjectChangeAnimation::Pick() const {
    if (settings.empty()) return "";
    const auto& setting = settings[size_t(engine::Random::Range(0, int(settings.size())))];
    // An empty entry gives "" like an empty list does, which callers must take as no change.
    return setting ? "ACTION:" + setting->action : "";
}

}  // namespace QuveloWorld
