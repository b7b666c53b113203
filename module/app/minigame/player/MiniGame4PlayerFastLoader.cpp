/*
 * Finds out what a player's avatar looks like and has the inherited container create it.
 * Initialize starts a routine that uses the given user record or, when that isn't an object, asks
 * the service by code. The routine injects the described character or a starter look, then fills
 * in the player component on the same object, and creates the avatar last. A player left without a
 * user id costs a second request, which the creation waits for.
 */
#include "module/app/minigame/player/MiniGame4PlayerFastLoader.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Layer.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO/wardrobe/Foreign.h"
#include "module/app/avatar/StarterLook.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/minigame/player/MiniGame4PlayerBase.h"

ENGINE_COMPONENT(MiniGame::MiniGame4PlayerFastLoader, "MiniGame.MiniGame4PlayerFastLoader")

namespace MiniGame {

using engine::Routine;
using Quvelo::Foreign;
namespace QuveloServiceManager = Quvelo::Services::QuveloServiceManager;
using VezeZurozu::Net::DETAIL;

engine::Shared<engine::MotionGraph> MiniGame4PlayerFastLoader::playerAnimator() {
    return MsResourceMgr::Load<engine::MotionGraph>("Animation/Player");
}

MiniGame4PlayerFastLoader::Kind MiniGame4PlayerFastLoader::GetKind() const {
    return {.graph = playerAnimator(),
            .quality = Quvelo::QuveloContext::TextureQuality::VeryFast,
            .useBodyMaskTexture = true,
            .layer = engine::Layer::Number("Character")};
}

void MiniGame4PlayerFastLoader::Initialize(const std::string& hashCode, const engine::Json& user,
                                           std::function<void()> onInitialized) {
    // The routine holds its own copies of the code and the record, because it goes on after its
    // requests, when the caller's references may be gone.
    engine::Dispatcher::Start(DownloadCharacter(hashCode, user, std::move(onInitialized)), *this);
}

Routine MiniGame4PlayerFastLoader::DownloadCharacter(std::string hashCode, engine::Json user,
                                                     std::function<void()> onInitialized) {
    if (!user.IsObject()) {
        auto request = co_await QuveloService::GetMetadataFromHash(hashCode);
        // A failed request leaves `user` as it came. The routine still goes on, and the starter
        // look stands in for a missing description.
        if (request.isSuccess()) user = request.Json();
    }
    auto description = Foreign::Avatar(user["character"].Write());
    // The record names a person: it stays out of the log.
    if (!description) engine::Log::Warning("a player of the zombie game has no avatar");
    Inject(description.value_or(StarterLook(hashCode)));
    if (auto* player = Object().Get<MiniGame4PlayerBase>()) {
        player->profilePicPath = Foreign::Picture(user["profilePic"].AsText());
        player->userCode = user["userId"].AsText();
        player->SetPlayerName(Foreign::Cut(user["name"].AsText(), Foreign::Name));
        // Awaited, so that code and picture are set before the creation starts. This answer also
        // replaces the picture taken from the record, but not the name.
        if (player->userCode.empty()) co_await GetUserInfo(hashCode);
    }
    Create([onInitialized](engine::SceneObject*) { onInitialized(); }, DETAIL::HIGH);
}

Routine MiniGame4PlayerFastLoader::GetUserInfo(std::string hashCode) {
    auto request = co_await QuveloServiceManager::HashCharacterImportRequest(hashCode);
    auto user = request.isSuccess() ? request.Value() : nullptr;
    if (!user) co_return;
    auto* player = Object().Get<MiniGame4PlayerBase>();
    player->userCode = user->userId;
    player->profilePicPath = Foreign::Picture(user->profilePic);
}

}  // namespace MiniGame
