/*
 * Chooses what a player's avatar is loaded with: the motion graph, the model paths, the texture
 * settings and the layer. The layer depends on whether the avatar is the user's own and whether
 * the room is a jump game.
 */
#include "module/app/world/avatar/QuveloLoadingContainer.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Layer.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/room/IWorldRoom.h"

ENGINE_COMPONENT(QuveloWorld::QuveloLoadingContainer, "QuveloWorld.QuveloLoadingContainer")

namespace QuveloWorld {

namespace {

/// Held, since somebody comes and goes all the time.
engine::Global<engine::Shared<engine::MotionGraph>> motions;

/// Those who jump for points don't bump into each other.
bool IsJumpGame() {
    // Without a room or its info this counts as no jump game, and the usual layers are used.
    auto* entry = VezeZurozu::Net::RoomController::Find<IWorldRoom>();
    const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
    return room && (IsJumpGameMap(*room) || IsJumpGamePracticeMap(*room));
}

}  // namespace

QuveloLoadingContainer::Kind QuveloLoadingContainer::GetKind() const {
    // Loaded on the first call and shared by all later ones.
    if (!*motions) *motions = engine::Resources::Load<engine::MotionGraph>("figures/WorldMotions");
    // The object's name serves as the user's id here. In a jump game the own avatar gets
    // "Game_default", another's "Game_character".
    bool isMine = VezeZurozu::Net::Account::IsMe(Object().name);
    const char* layer = IsJumpGame() ? (isMine ? "Game_default" : "Game_character")
                                     : (isMine ? "Default" : "Character");
    return {.graph = *motions,
            .models = {"", "figures/far", "figures/farther"},
            .quality = VezeZurozu::Net::WorldContents::textureQuality(),
            .useBodyMaskTexture = VezeZurozu::Net::WorldContents::useBodyMaskTexture(),
            .layer = engine::Layer::Number(layer)};
}

}  // namespace QuveloWorld
