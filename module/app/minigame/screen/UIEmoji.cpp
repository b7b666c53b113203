/*
 * Sends the face that the user picks to the game server, then closes the list and starts a wait.
 * OnFrame empties the mask over the button during that wait and hides it at the end. Whether the
 * mask is active is the only sign that a wait is running.
 */
#include "module/app/minigame/screen/UIEmoji.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/scene/SceneObject.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/flow/MsResourceMgr.h"

ENGINE_COMPONENT(MiniGame::UIEmoji, "MiniGame.UIEmoji", mEmojiBtn, mScrollViewObj, mMaskUI,
                 mEmojiCellBtns)

namespace MiniGame {

using VezeZurozu::Net::RoomController;

engine::Shared<engine::Texture> UIEmoji::PictureOf(int index) {
    return MsResourceMgr::Load<engine::Texture>("UI/Emoji/" + std::to_string(index));
}

void UIEmoji::OnCreate() {
    mEmojiBtn->clicked.Add(*this, [this] { mScrollViewObj->SetActive(!mScrollViewObj->Active()); });
    for (size_t i = 0; i < mEmojiCellBtns.size(); ++i)
        mEmojiCellBtns[i]->clicked.Add(*this, [this, i] { Send(int(i)); });
}

void UIEmoji::Send(int index) {
    if (engine::Device::Now().network == engine::Network::None) return;
    RoomController::Find<IGameServer>()->SendEmoji(index);
    mScrollViewObj->SetActive(false);
    // A wait that is running goes on and isn't started afresh.
    if (mMaskUI->Object().Active()) return;
    mCD_ = RoomController::Find<GameRoad>()->gameConfig().faceCdTime;
    passed_ = 0;
    mMaskUI->filled = 1;
    // With no time to wait the mask stays hidden, so OnFrame never divides by zero.
    mMaskUI->Object().SetActive(mCD_ > 0);
}

void UIEmoji::OnFrame() {
    if (!mMaskUI->Object().Active()) return;
    passed_ += engine::Time::Delta();
    mMaskUI->filled = 1 - std::min(passed_ / mCD_, 1.F);
    if (passed_ >= mCD_) mMaskUI->Object().SetActive(false);
}

}  // namespace MiniGame
