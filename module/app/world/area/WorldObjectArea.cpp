/*
 * Decides whether a thing is in reach of the local user, or of the driver with whom the user
 * rides, and tells OnActive and the icon feature when that changes. Users who come or go, the free
 * and strayed marks and a new driver all lead to Update, which works out the answer anew from the
 * current state.
 */
#include "module/app/world/area/WorldObjectArea.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/area/FixedArea.h"

ENGINE_ENUM(QuveloWorld::ICON_TYPE, ATTACH, ACTION, TREASURE, FISHING, VIVERAVE, ATTACH_PAID,
            ACTION_PAID, SKIJUMP, RANKING, MANNEQUIN, SHOOTING, REWARD, SHOOTINGRANKING, STOPWATCH,
            TELEPORT, DICE)
ENGINE_COMPONENT(QuveloWorld::WorldObjectArea, "QuveloWorld.WorldObjectArea", showIcon, fixArea,
                 iconOffset)

namespace QuveloWorld {

namespace {
engine::Global<std::string> followed;
}  // namespace

void WorldObjectArea::OnCreate() {
    WorldTriggerArea::OnCreate();
    Object().tag = "ObjectArea";
    if (fixArea) Object().Add<FixedArea>();
}

void WorldObjectArea::OnActive(bool active) {
    // An area without an icon can turn near while it is taken. Nothing is tapped then, and freeing
    // it later doesn't tap either, because `isNear_` stays as it is.
    if (active && !showIcon && isFree_) OnClick();
}

void WorldObjectArea::Update() {
    const std::string& who = followed->empty() ? VezeZurozu::Net::Account::id() : *followed;
    bool canReach = followed->empty() || TakesPassengers();
    // Who gets up from a place without an icon hasn't come anew: that would lead right back.
    bool isOffered = isFree_ || !showIcon;
    bool isNear = isOffered && !hasStrayed_ && canReach && Users().contains(who);
    // Without this, others who come and go would tap an area without an icon again and again.
    if (isNear == isNear_) return;
    isNear_ = isNear;
    OnActive(isNear);
    RefreshIcon();
}

void WorldObjectArea::RefreshIcon() {
    if (auto* icons = VezeZurozu::Net::RoomController::Find<IObjectIcons>()) icons->Refresh(*this);
}

float WorldObjectArea::SideOfUser() const {
    const PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!user || !user->object) return 1;
    engine::Vector3 way = Object().Position() - user->object->Position();
    // With the object at the origin looking along +z, a user at z = 2 gives a way of -2, a
    // negative product and so 1; at z = -2 the result is -1.
    return glm::dot(Object().Forward(), way) > 0 ? -1.0F : 1.0F;
}

void WorldObjectArea::SetFree(bool free) {
    isFree_ = free;
    Update();
}

void WorldObjectArea::SetStrayed(bool hasStrayed) {
    if (std::exchange(hasStrayed_, hasStrayed) != hasStrayed) Update();
}

void WorldObjectArea::SetIconEnabled(bool enabled) {
    if (std::exchange(isIconEnabled_, enabled) != enabled) RefreshIcon();
}

bool WorldObjectArea::IsFollowing() { return !followed->empty(); }

void WorldObjectArea::FollowDriver(std::string driver) {
    *followed = std::move(driver);
    // A new driver counts at once, though nobody has crossed the border of a zone.
    for (WorldObjectArea* area : engine::Scenes::All<WorldObjectArea>()) area->Update();
}

}  // namespace QuveloWorld
