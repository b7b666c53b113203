/*
 * Fills a row with one player's data and lets the user follow that player. A click asks the
 * server, and the label and colour change only when the answer is there.
 */
#include "module/app/minigame/screen/UIFollowCell.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/minigame/net/IGameServer.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/RoomController.h"

ENGINE_COMPONENT(MiniGame::UIFollowCell, "MiniGame.UIFollowCell", profileImg, displayNameText,
                 followStateText, followBut, followLook, followColor, notFollowColor)

namespace MiniGame {

void UIFollowCell::OnCreate() {
    followBut->clicked.Add(*this, [this] { OnClick(); });
}

void UIFollowCell::Show(FollowInfo info) {
    info_ = std::move(info);
    VezeZurozu::Net::Extensions::ShowPictureOf(*profileImg, info_.picture);
    displayNameText->text = info_.name;
    followBut->Object().SetActive(!info_.isUser);
    ShowFollowing();
}

void UIFollowCell::ShowFollowing() const {
    const bool isFollowed = info_.isFollowed;
    followStateText->text = Localization::Get(isFollowed ? "FRIENDS_FOLLOWING" : "FRIENDS_FOLLOW");
    // Whoever is followed already gets `notFollowColor`.
    followLook->color = isFollowed ? notFollowColor : followColor;
}

void UIFollowCell::OnClick() {
    auto* server = VezeZurozu::Net::RoomController::Find<IGameServer>();
    if (!server || info_.isFollowed || info_.userId.empty() || isAsking_) return;
    // Set before the request, so that even an immediate answer would clear it afterwards.
    isAsking_ = true;
    server->Follow(info_.userId).Then(*this, [this](const engine::Result<>& answer) {
        isAsking_ = false;
        // A failed request leaves the player unfollowed, and the button can be clicked again.
        info_.isFollowed = bool(answer);
        ShowFollowing();
    });
}

}  // namespace MiniGame
