/*
 * Keeps a door in step with the room. A tap that gets through `OnClick` leads to `Operate`, which
 * only asks for the opposite state with `SetShared`; the door itself follows when the registry's
 * handler hands the state to `Take`. From there `Put` sets it at once or `Move` takes it there
 * over time, and both place it through `SetWay`. `OnCreate` has to measure the closed pose before
 * anything moves, since each later position is worked out from it.
 */
#include "module/app/world/area/switch/WorldDoorObjectArea.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/screen/WorldToast.h"

using QuveloWorld::WorldDoorObjectAreaSetting;

ENGINE_ENUM(WorldDoorObjectAreaSetting::DoorMotion, Sliding, HingedPush, HingedPull)
ENGINE_ENUM(WorldDoorObjectAreaSetting::Axis, Horizontal, Vertical)
ENGINE_COMPONENT(WorldDoorObjectAreaSetting, "QuveloWorld.WorldDoorObjectAreaSetting", clickMsg,
                 validPasswordMsg, invalidPasswordMsg, invalidAttachMsg, invalidUserCountMsg,
                 useMotion, motionType, easeType, direction, duration, amount)
ENGINE_COMPONENT(QuveloWorld::WorldDoorObject, "QuveloWorld.WorldDoorObject", doorCollider)
ENGINE_COMPONENT(QuveloWorld::WorldDoorObjectArea, "QuveloWorld.WorldDoorObjectArea",
                 userCountOnArea, iconOffsetDepth, setting, doorObject, initialDoorOpen, timeout)

namespace QuveloWorld {

using engine::Vector3;

namespace {

// The words that go to the room. `Take` compares with this one in any letter case, and all other
// words mean closed.
constexpr auto opened = "opened";
constexpr auto closed = "closed";

}  // namespace

void WorldDoorObject::SetCollision(bool value) {
    for (const auto& collider : doorCollider) {
        if (collider) collider->SetEnabled(value);
    }
}

void WorldDoorObjectArea::OnCreate() {
    WorldConditionObjectArea::OnCreate();
    id_ = SharedObjectRegistry::CreateId("WorldDoorObjectArea", Object().Path());
    // `OnShowIcon` overwrites `iconOffset`, so it has to start from this copy; otherwise the depth
    // would add up with each call.
    iconOffset_ = iconOffset;
    if (!doorObject || !setting) return;

    const engine::SceneObject& door = doorObject->Object();
    const engine::SceneObject* parent = door.Parent();
    position_ = door.LocalPosition();
    angles_ = door.Angles();
    // Taken once, as placed. `SetWay` uses it to turn world angles into local ones, so a parent
    // that turns later carries its door along.
    parentTurn_ = parent ? parent->Rotation() : engine::Quaternion(1, 0, 0, 0);
    using Setting = WorldDoorObjectAreaSetting;
    bool isHorizontal = setting->direction == Setting::Axis::Horizontal;
    constexpr Vector3 right{1, 0, 0};
    constexpr Vector3 up{0, 1, 0};
    if (setting->motionType == Setting::DoorMotion::Sliding) {
        // The way runs along the axes of the world, but the door is placed below its parent, so
        // the target is converted first. With amount 2, horizontal, below an unturned parent of
        // scale 2, the target lies 2 metres to the right and `slide_` becomes (1, 0, 0).
        Vector3 to = door.Position() + (isHorizontal ? right : up) * setting->amount;
        slide_ = (parent ? parent->PointToLocal(to) : to) - position_;
    } else {
        bool isPull = setting->motionType == Setting::DoorMotion::HingedPull;
        // A horizontal swing turns about the upright axis, a vertical one about the right axis.
        // Push is the negative turn: amount 90, horizontal, gives (0, -90, 0).
        swing_ = (isHorizontal ? up : right) * (isPull ? setting->amount : -setting->amount);
    }
}

void WorldDoorObjectArea::OnStart() {
    if (!doorObject || !setting) return;
    // Comes before the handler, as `Take` compares what it gets with the state set here.
    Put(initialDoorOpen);
    if (auto* shared = VezeZurozu::Net::RoomController::Find<SharedObjectRegistry>()) {
        shared->SetHandler(*this, id_, [this](const SharedState& now) { Take(now); });
    }
}

// --- A tap -----------------------------------------------------------------------------------------

void WorldDoorObjectArea::OnClick() {
    // One that the room puts back can't be closed by hand.
    if (!doorObject || !setting || !way_.Done() || IsAway()) return;
    // A tap during `Move` is dropped as well, so a door can't be turned round by hand halfway.
    WorldConditionObjectArea::OnClick();
}

engine::Routine WorldDoorObjectArea::Operate() {
    if (!setting->clickMsg.empty()) WorldToast::Show(TOAST_PRESET::NORMAL, setting->clickMsg);
    if (!CheckAttach(setting->invalidAttachMsg)) co_return;
    if (!isOpen_) {
        if (co_await CheckPassword(setting->invalidPasswordMsg) != PASSWORD::VALID) co_return;
        // Somebody else knew the word, too, and was quicker.
        if (isOpen_) co_return;
        // Counted after the password, so those who stand here by then matter. 0 and 1 ask for
        // nobody else; with 3, two users are too few.
        bool areEnough = userCountOnArea <= 1 || int(Users().size()) >= userCountOnArea;
        if (!areEnough) {
            if (!setting->invalidUserCountMsg.empty()) {
                WorldToast::Show(TOAST_PRESET::ERROR, setting->invalidUserCountMsg);
            }
            co_return;
        }
    }
    // Read after all waiting, so it is the opposite of what the door is now. Closing has skipped
    // the password and the head count.
    bool opens = !isOpen_;
    const char* back = initialDoorOpen ? opened : closed;
    bool isTimed = timeout > 0;
    // A door placed closed with timeout 30 sends "opened", back to "closed", after 30 seconds.
    // Without a timeout it sends "opened", "" and 0.
    bool agreed = co_await SetShared(id_, opens ? opened : closed, isTimed ? back : "",
                                     isTimed ? timeout : 0);
    // Nothing has changed here yet, so a refusal needs no undoing.
    if (!agreed) co_return;
    engine::Json data = engine::Json::Object();
    data.Set("roomtype", PublicOrPrivate()).Set("objtype", "door").Set("objid", Object().Path());
    SendMapStatistics("quveloworld.interactionobj",
                      std::move(data.Set("value", opens ? "open" : "close")));
}

void WorldDoorObjectArea::OnShowIcon() {
    iconOffset = iconOffset_ + SideOfUser() * iconOffsetDepth;
}

// --- What the room tells ---------------------------------------------------------------------------

void WorldDoorObjectArea::Take(const SharedState& now) {
    bool isOpen = now.isForgotten ? initialDoorOpen
                                  : engine::Text::Equal(now.state, opened, engine::LetterCase::Any);
    bool byUser = VezeZurozu::Net::Account::IsMe(now.sender);
    if (now.isOld || !setting->useMotion) {
        // Has to be read before `Put`, which overwrites `isOpen_`.
        bool changes = isOpen != isOpen_;
        Put(isOpen);
        if (byUser) OnShowIcon();
        if (byUser && changes && isOpen && !now.isOld) DetachOnUse();
    } else if (isOpen != isOpen_) {
        // Holds the target from the start of the motion, so the same state told again doesn't
        // start it anew.
        isOpen_ = isOpen;
        // A stopped `Move` leaves the door where it was, with its colliders off. The next one goes
        // on from `share_` and switches them on at its end.
        way_.Stop();
        way_ = engine::Dispatcher::Start(Move(isOpen, byUser), *this);
        if (isOpen && byUser) DetachOnUse();
    }
}

void WorldDoorObjectArea::Put(bool isOpen) {
    isOpen_ = isOpen;
    way_.Stop();
    if (!doorObject) return;
    if (!setting->useMotion) return doorObject->Object().SetActive(!isOpen);
    SetWay(isOpen ? 1 : 0);
    // Needed even if nothing moved just now: the motion stopped above may have left the colliders
    // off.
    doorObject->SetCollision(true);
}

engine::Routine WorldDoorObjectArea::Move(bool isOpen, bool byUser) {
    doorObject->SetCollision(false);
    EasingFunction ease = EasingFunctions::GetEasingFunction(setting->easeType);
    float from = share_;
    float to = isOpen ? 1 : 0;
    double began = engine::Time::Now();
    for (float part = 0; part < 1 && doorObject;) {
        co_await engine::NextFrame();
        // Goes by the clock, not by frames: with duration 2, half a second gives 0.25. The lower
        // limit keeps a duration of 0 from dividing by zero.
        part = float(engine::Time::Now() - began) / std::max(setting->duration, 0.001F);
        // The last step takes `to` itself, so the door ends exactly open or closed whatever the
        // easing gives. The door may have gone during the wait; `SetWay` checks that.
        SetWay(part < 1 && ease ? ease(from, to, part) : to);
    }
    if (doorObject) doorObject->SetCollision(true);
    if (byUser) OnShowIcon();
}

void WorldDoorObjectArea::SetWay(float share) {
    share_ = share;
    if (!doorObject) return;
    engine::SceneObject& door = doorObject->Object();
    door.SetLocalPosition(position_ + slide_ * share);
    if (swing_ == Vector3(0)) return;
    // The swing is added to the world angles, then the parent's turn is taken out. From 30 degrees
    // with a swing of -90, a share of 0.5 gives -15.
    door.SetLocalRotation(glm::inverse(parentTurn_) * engine::FromAngles(angles_ + swing_ * share));
}

}  // namespace QuveloWorld
