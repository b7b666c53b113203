/*
 * Keeps one record per player of whom they look at, and turns each avatar's IKController to it
 * again every frame. The user's own look comes in through LookAtSelectedUser and goes out to the
 * room, others' looks come through LookAtEvent, and both end in Look, which changes the record. A
 * look that is already under way comes with the player's state and is only recorded. For the user,
 * mine_ and target_ hold the same look a second time, as the toasts and the ends of a camera look
 * go by them.
 */
#include "module/app/world/people/LookAt.h"

#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/TouchArea.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/IKController.h"
#include "module/app/world/avatar/SelfieStick.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/people/WorldUserProfilePopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::LookAt, "QuveloWorld.LookAt")

namespace QuveloWorld {

namespace {

/// The lens that somebody holds up; null without one.
engine::SceneObject* LensOf(const PlayerInfo& player) {
    // The user's own lens is the third-person camera, anybody else's the stick of their
    // SelfieStick.
    if (player.IsLocal()) {
        auto* camera = ThirdPersonCamera::instance();
        return camera ? &camera->Object() : nullptr;
    }
    auto* selfie = player.Get<SelfieStick>();
    return selfie ? selfie->Stick() : nullptr;
}

engine::SceneObject* FaceOf(const PlayerInfo& player) {
    auto* container = player.Get<AvatarContainer>();
    return container ? container->GetBoneTransform(engine::HumanBone::Head) : nullptr;
}

}  // namespace

bool LookAt::IsLookingIntoCamera(std::string_view user) const {
    return mine_ == qwpb::ELD_Camera && (user.empty() || user == target_);
}

void LookAt::Init() {
    if (auto* touches = engine::Scenes::First<VezeZurozu::Net::TouchArea>()) {
        touches->OnHit.Add(*this, [this](const engine::Collider* hit) {
            // A null hit is a tap that met no collider. It ends a look into a camera, while a look
            // at a face goes on.
            if (!hit && IsLookingIntoCamera()) LookAtSelectedUser("");
        });
    }
    // The tap handler is added before this return, so it works without a dispatcher, too.
    if (!Dispatcher()) return;
    Channel<World::LookAtEvent>()->handler.Add(
        *this,
        [this](const std::string& user, const std::string& target, qwpb::EnumLookDetail detail) {
            PlayerInfo* player = WorldPlayerRegistry::Get(user);
            // The user's own look is passed over: LookAtSelectedUser has applied it before
            // sending.
            if (!player || player->IsLocal()) return;
            // On the stage of a private talk nobody begins to look elsewhere.
            bool ends = detail == qwpb::ELD_Nothing || target.empty();
            if (!ends && WorldFlags::Is(isOneToOne)) return;
            // An end goes in with an empty target whatever name came with it, as Look erases the
            // record only for an empty one.
            Look(*player, ends ? "" : target, detail == qwpb::ELD_Camera);
        });
    Channel<World::ChangeStatusEvent>()->handler.Add(
        *this, [this](const std::string& user, qwpb::RoomPlayer_Busy busy) {
            // Only the one whose camera it is counts; a third person's status changes nothing.
            bool isOver = busy != qwpb::RoomPlayer_Busy_B_Selfie && user == target_;
            if (isOver && IsLookingIntoCamera()) LookAtSelectedUser("");
        });
}

void LookAt::OnAvatar(PlayerInfo& player) {
    if (auto* look = player.Get<IKController>(); look && player.IsLocal()) {
        look->onOverMaxDistance = [this] {
            if (IsLookingIntoCamera()) LookAtSelectedUser("");
        };
    }
}

/// Avatars come and go with the distance, and a face with them.
void LookAt::OnFrame() {
    for (const auto& [user, seen] : looks_) {
        if (PlayerInfo* player = WorldPlayerRegistry::Get(user)) Turn(*player, seen);
    }
    // They have left with their camera.
    if (IsLookingIntoCamera() && !WorldPlayerRegistry::Get(target_)) LookAtSelectedUser("");
}

void LookAt::OnPlayer(PlayerInfo& player) {
    const auto& state = player.member.state;
    if (player.IsLocal() || !state || !state->has_lookat()) return;
    // Who is seen may be told of only after this one.
    const qwpb::ReqLookAt& told = state->lookat();
    // So the look is only recorded here, and OnFrame turns the head once both are there.
    if (!told.target().empty() && told.detail() != qwpb::ELD_Nothing)
        looks_[player.userId] = {told.target(), told.detail() == qwpb::ELD_Camera};
}

void LookAt::OnPlayerReset(PlayerInfo& player) {
    looks_.erase(player.userId);
    if (auto* look = player.Get<IKController>()) look->lookAtTarget = nullptr;
    if (player.IsLocal()) mine_ = qwpb::ELD_Nothing;
}

void LookAt::LookAtSelectedUser(const std::string& target, bool isCameraLook) {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!user || WorldFlags::Is(isOneToOne)) return;
    // Whoever chooses himself looks at nobody: for the user "me", the target "me" becomes "".
    std::string seen = user->userId == target ? "" : target;
    // What Look returns is told, not what was asked for. If the avatar or the target is missing,
    // even a camera look comes back as ELD_Nothing, and no toast announces a camera.
    qwpb::EnumLookDetail detail = Look(*user, seen, isCameraLook);
    TellUser(seen, detail);
    // The next glance tells the same.
    if (auto* room = Channel<World::LookAtEvent>()) room->Send(seen, detail);
}

qwpb::EnumLookDetail LookAt::Look(PlayerInfo& player, const std::string& target,
                                  bool isCameraLook) {
    if (!target.empty()) return Turn(player, looks_[player.userId] = {target, isCameraLook});
    looks_.erase(player.userId);
    if (auto* look = player.Get<IKController>()) look->lookAtTarget = nullptr;
    return qwpb::ELD_Nothing;
}

// Without a lens or a head bone the target's own object is looked at. The detail returned still
// follows seen.isCamera, so a camera look stays one. If the controller or the target is missing,
// nothing is changed.
qwpb::EnumLookDetail LookAt::Turn(const PlayerInfo& player, const Seen& seen) {
    auto* look = player.Get<IKController>();
    PlayerInfo* target = WorldPlayerRegistry::Get(seen.user);
    if (!look || !target) return qwpb::ELD_Nothing;
    engine::SceneObject* point = seen.isCamera ? LensOf(*target) : FaceOf(*target);
    look->lookAtTarget = point ? point : target->object.Get();
    return seen.isCamera ? qwpb::ELD_Camera : qwpb::ELD_Face;
}

// Compares with mine_, which still holds the former look and so is replaced last. From ELD_Camera
// to ELD_Nothing the exit toast shows; from ELD_Camera to ELD_Face it doesn't.
void LookAt::TellUser(const std::string& target, qwpb::EnumLookDetail detail) {
    if (detail == qwpb::ELD_Camera) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_EnterSelfieCamera", GetUserName(target));
        WorldBasePopup::CloseActive<WorldUserProfilePopup>();
    } else if (mine_ == qwpb::ELD_Camera && detail == qwpb::ELD_Nothing) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_ExitSelfieCamera");
    }
    mine_ = detail;
    target_ = target;
}

}  // namespace QuveloWorld
