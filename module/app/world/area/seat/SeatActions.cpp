/*
 * Lets a script make its owner a place to sit and ask the room to seat the user there. Initialize
 * adds a ScriptPlace, which registers itself under the id from GetPath, and Do sends that same id,
 * so both must get the same string. The bought kind also needs its content, which it looks up at
 * the start and once more on use if it still has none. Terminate destroys the component, which
 * ends the registration.
 */
#include "module/app/world/area/seat/SeatActions.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/area/seat/ActionObjects.h"
#include "module/app/world/script/ActionParameter.h"

namespace QuveloWorld {

/// The place that a script has made of its object.
class ScriptPlace : public engine::Component, public ActionPlace {
public:
    // Has to be set before OnEnable registers by it and must stay the same until OnDestroy, so
    // Initialize fills it while adding the component.
    std::string id;
    engine::Ref<engine::SceneObject> point;

    engine::SceneObject* Place() override { return point ? point.Get() : &Object(); }
    WorldObjectArea* Area() override { return Object().Get<WorldObjectArea>(); }

    // Switching the object off doesn't take the place away; only its end does.
    void OnEnable() override { ActionObjects::Add(id, *this); }
    void OnDestroy() override { ActionObjects::Remove(id); }
};

}  // namespace QuveloWorld

ENGINE_COMPONENT(QuveloWorld::ScriptPlace, "QuveloWorld.ScriptPlace")
ENGINE_COMPONENT(QuveloWorld::ActionActionObject, "QuveloWorld.ActionActionObject")
ENGINE_COMPONENT(QuveloWorld::ActionPaidActionObject, "QuveloWorld.ActionPaidActionObject", id)

namespace QuveloWorld {

// The owner "/Map" and the action "Lie" give "/Map,Lie". The name keeps several actions of one
// owner apart.
std::string ActionActionObject::GetPath(const engine::SceneObject& owner) const {
    return owner.Path() + "," + name;
}

void ActionActionObject::Initialize(const ActionRun& run) {
    if (!run.owner || !actionObjectSetting) return;
    auto* parameter = run.parameter ? run.parameter->Get<ActionObjectParameter>() : nullptr;
    auto points = parameter ? parameter->Find(name) : ActionObjectParameter::Parameter();
    // Without exits of its own for this action, the children of the parameter's object serve as
    // exits.
    if (points.exitPoints.empty() && run.parameter) points.exitPoints = run.parameter->Children();
    run.owner->Add<ScriptPlace>([&](ScriptPlace& place) {
        // Copies only what the action says as a place. It overwrites exitPoints too, so the ones
        // found for this run must be set after it.
        static_cast<ActionPlace&>(place) = *this;
        place.id = GetPath(*run.owner);
        place.point = points.actionPoint;
        place.exitPoints = points.exitPoints;
    });
}

void ActionActionObject::Terminate(engine::SceneObject& owner) {
    // The owner may carry places of other actions, which stay.
    for (ScriptPlace* place : owner.GetAll<ScriptPlace>()) {
        if (place->id == GetPath(owner)) Destroy(*place);
    }
}

void ActionActionObject::Do(const ActionRun& run) {
    auto* feature = VezeZurozu::Net::RoomController::Find<ActionObjects>();
    if (!feature || !actionObjectSetting || !run.owner) {
        const char* what = !feature               ? "worldController"
                           : !actionObjectSetting ? "actionObjectSetting"
                                                  : "gameObjectParameter";
        return ActionSystemCommon::LogWarning("ActionObject({0}): {1} is NULL!!", name, what);
    }
    feature->Use(GetPath(*run.owner));
    ActionSystemCommon::Log("ActionObject({0}): OK ({1})", name, GetPath(*run.owner));
}

void ActionPaidActionObject::Initialize(const ActionRun& run) {
    // The place is made without waiting for the catalogue. If the content isn't found, content_
    // stays empty and Use looks again.
    ActionActionObject::Initialize(run);
    QuveloContentsExtention::FindContentAsync(id).Then(
        *this, [this](const engine::Result<QuveloContent>& found) {
            if (found) content_ = *found;
        });
}

void ActionPaidActionObject::Do(const ActionRun& run) {
    // The path is made now and handed over by value, so the routine doesn't need the owner after
    // its wait.
    if (run.owner && actionObjectSetting) Start(run, Use(GetPath(*run.owner)));
}

engine::Routine ActionPaidActionObject::Use(std::string place) {
    if (!content_) {
        auto found = co_await QuveloContentsExtention::FindContentAsync(id);
        if (found) content_ = *found;
    }
    auto* feature = VezeZurozu::Net::RoomController::Find<ActionObjects>();
    if (content_ && feature) {
        feature->UseBought(place, *content_);
        ActionSystemCommon::Log("PaidActionObject({0}): OK ({1})", name, place);
    } else {
        ActionSystemCommon::LogWarning("PaidActionObject({0}): Content is NULL !! {1}", name, id);
    }
}

bool ActionPaidActionObject::showIconEffect() {
    return content_ && ActionObjects::IsBought(*content_);
}

}  // namespace QuveloWorld
