/*
 * Keeps a user's character at a place for as long as the component is enabled, and puts it on a
 * free exit afterwards. OnEnable removes the user's other seats, takes the character over, stops
 * its physics through Hold and lets Place put it there. OnDisable gives the physics back and lets
 * Leave look for an exit. Hold remembers the former flags of body and collider when it begins, so
 * the two calls belong together in that order. The player is looked up by user at each step,
 * because it may have gone in the meantime.
 */
#include "module/app/world/movement/CharacterSeat.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/AvatarBody.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/avatar/AvatarScale.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::CharacterSeat, "QuveloWorld.CharacterSeat", user, place, offset,
                 rotation, exits, exitToGround, ignoreShoesHeight, ignoreQuveloScale)

namespace QuveloWorld {

using engine::SceneObject;
using engine::Vector3;

namespace {

// The user's own position doesn't count, nor do players without an object or who don't play.
// Somebody 0.15 metres away blocks the spot, somebody at 0.2 doesn't.
bool IsFree(Vector3 position, const std::string& besides) {
    constexpr float tooNear = 0.2F;
    return std::ranges::none_of(WorldPlayerRegistry::Ids(), [&](const std::string& id) {
        PlayerInfo* other = id == besides ? nullptr : WorldPlayerRegistry::Get(id);
        return other && other->object && other->Plays() &&
               glm::distance(other->object->Position(), position) < tooNear;
    });
}

}  // namespace

CharacterSeat* CharacterSeat::Of(std::string_view user) {
    for (CharacterSeat* seat : engine::Scenes::All<CharacterSeat>()) {
        if (seat->user == user && seat->Active()) return seat;
    }
    return nullptr;
}

void CharacterSeat::OnEnable() {
    // Former seats have to go before Hold saves the flags, or it would take the held state of
    // another seat for the usual one.
    for (CharacterSeat* former : engine::Scenes::All<CharacterSeat>()) {
        if (former != this && former->user == user) DestroyNow(*former);
    }
    auto* character = WorldPlayerRegistry::Get<CharacterMovementBase>(user);
    if (!character) return;
    CharacterMovementBase::ShowEffect("FX_Spawn_Ride_Out", character->Object());
    // Comes before the jump state, whose change can make the user's own character look for ground;
    // an occupied one leaves its ground alone.
    character->Occupy(*this);
    character->SetJumpState(JUMP_STATE::NONE);
    // Who came running doesn't run on there, nor does anybody go on dancing.
    auto* states = WorldPlayerRegistry::Get<QuveloStateController>(user);
    if (states) states->UpdateActionState("IDLE");
    character->SetGround(place.Get());
    auto* scale = WorldPlayerRegistry::Get<AvatarScale>(user);
    if (ignoreQuveloScale && scale) scale->KeepUsual(*this);
    Hold(true);
    Place();
    CharacterMovementBase::ShowEffect("FX_Spawn_Ride_In", character->Object());
}

void CharacterSeat::Hold(bool holds) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!player) return;
    if (auto* body = player->Get<engine::Body>()) {
        // The user's own only waited for the map.
        if (holds) wasKinematic_ = body->kinematic && !VezeZurozu::Net::Account::IsMe(user);
        // A body that was kinematic before stays so after the seat, except the user's own, which
        // is always set free.
        body->kinematic = holds || wasKinematic_;
        // Both ways: it neither brings its run into the seat nor leaves with a speed from before.
        body->SetVelocity({0, 0, 0});
    }
    if (auto* shape = player->Get<engine::Collider>()) {
        if (holds) wasTrigger_ = shape->trigger;
        shape->trigger = holds || wasTrigger_;
    }
}

void CharacterSeat::Place() const {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!place || !player || !player->object) return;
    SceneObject& character = *player->object;
    engine::Quaternion turn = place->Rotation() * engine::FromAngles(rotation);
    // The offset is in the axes of the place, so it turns along with it.
    Vector3 position = place->Position() + place->Rotation() * offset;
    auto* body = player->Get<VezeZurozu::Net::AvatarBody>();
    if (ignoreShoesHeight && body)
        position -= place->Up() * (body->ShoesHeight() * character.LocalScale().y);
    auto* container = player->Get<VezeZurozu::Net::AvatarContainer>();
    SceneObject* held = bone && container ? container->GetBoneTransform(*bone) : nullptr;
    // Must come before the bone is read, since turning the character moves the bone.
    character.SetRotation(turn);
    // Shifts the character so that the bone, not its origin, meets the spot: with the bone 0.9
    // metres above the origin and the spot at height 1, the origin goes to 0.1.
    if (held) position -= held->Position() - character.Position();
    character.SetPosition(position);
}

void CharacterSeat::OnDisable() {
    Hold(false);
    Leave();
}

void CharacterSeat::Leave() const {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!player || !player->object) return;
    if (auto* character = player->Get<CharacterMovementBase>()) character->SetGround(nullptr);
    CharacterMovementBase::ShowEffect("FX_Spawn_Ride_Out", *player->object);
    // Without a free exit it stays where it sat and is only set upright: angles of (20, 135, 10)
    // become (0, 135, 0).
    if (!StandAtFree(*player, exits, exitToGround)) {
        player->object->SetAngles({0, player->object->Angles().y, 0});
    }
    CharacterMovementBase::ShowEffect("FX_Spawn_Ride_In", *player->object);
}

// Takes the first free place in the order of the list. If it returns false, the player hasn't been
// moved.
bool CharacterSeat::StandAtFree(PlayerInfo& player,
                                const std::vector<engine::Ref<SceneObject>>& places,
                                bool toGround) {
    for (const auto& place : places) {
        if (!place) continue;
        Vector3 position = place->Position();
        float heading = place->Angles().y;
        auto ground = toGround ? CharacterMovementBase::GroundBelow(position) : std::nullopt;
        // One centimetre above the ground: an exit at height 2 over ground at 0.5 gives 0.51.
        // Without ground below, the exit's own position is used. Whether it is free is checked
        // only after this, where one would really stand.
        if (ground) position = *ground + Vector3(0, 0.01F, 0);
        if (!IsFree(position, player.userId)) continue;
        player.object->SetPosition(position);
        player.object->SetAngles({0, heading, 0});
        return true;
    }
    return false;
}

}  // namespace QuveloWorld
