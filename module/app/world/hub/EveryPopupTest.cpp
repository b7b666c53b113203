#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

/// Those that only a whole room could fill, with no more than their own texts. WorldLoadingPopup, WorldGameInputController
/// and WorldSkiJumpController take all touches on purpose, and have nothing that could lie outside.
constexpr const char* popups[] = {"AnimalRescueAchievementPopup",
                                  "AnimalRescueManageConfirmPopup",
                                  "AnimalRescueManagePopup",
                                  "AnimalRescueRankPopup",
                                  "AnimalRescueRewardPopup",
                                  "AnimalRescueToast",
                                  "BuyActionConfirmPopup",
                                  "BuyAttachObjectPopup",
                                  "JumpGameEventRewardPopup",
                                  "JumpGameNoTimerToast",
                                  "JumpGamePracticeInfoPopup",
                                  "JumpGamePracticeQuestPopup",
                                  "JumpGamePracticeQuestRewardPopup",
                                  "JumpGameToast",
                                  "JumpShopConfirmPopup",
                                  "JumpShopPopup",
                                  "WorldActionPreviewPopup",
                                  "WorldGesturePreviewPopup",
                                  "WorldInviteConfirmPopup",
                                  "WorldMannequinContentDetail",
                                  "WorldQuickSlotManageController",
                                  "WorldRewardToast",
                                  "WorldSelectTextPopup",
                                  "WorldSimpleFeedButtonPopup",
                                  "WorldStopwatchPopup",
                                  "WorldTreasurePopup"};

TEST_F(ScreenTest, WhatNeedsARoomFitsEveryPhoneToo) {
    // A chest's picture lies in the worlds' content.
    world.Expect("Item/TreasureBoxIcon");
    for (const char* name : popups) {
        engine::Ref popup(*WorldBasePopup::CreateByName(name, WorldBasePopup::LAYER::POPUP));
        // Of the ways in which a rescue ends it shows one.
        if (auto* gifts = popup->Object().Child("Panel/Gifts")) gifts->SetActive(false);
        if (auto* clear = popup->Object().Child("Panel/Clear")) clear->SetActive(false);
        popup->Open();
        world.Run(0.6);
        engine::ExpectFitsEveryPhone(world, name, [this](bool up) { Turn(up); });
        if (popup) DestroyNow(popup->Object());
        world.Step();
    }
}

}  // namespace
}  // namespace QuveloWorld
