/*
 * Turns a picked card over and shows the result that was passed in. `PlayAnimation` prepares the
 * bonus or the picture, then narrows the card to nothing and widens it again; at the halfway point
 * `ShowResult` swaps the cover for the result. The cover itself serves as the mark that the swap
 * is done.
 */
#include "module/app/home/games/ScratchButton.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"

ENGINE_COMPONENT(ScratchButton, "ScratchButton", button, cover, coverImage, winnerImage, loserImage,
                 bonusGroup, bonusIcon, bonusText)

using Quvelo::Services::ScratchResultCase;

engine::Routine ScratchButton::PlayAnimation(ScratchResultCase result, ScratchReward bonus) {
    // Set before the first wait, so `IsOpened` is true from the pick on and not just after the
    // turn.
    isOpened_ = true;
    button->interactable = false;
    bool isWinner = result == ScratchResultCase::Winner;
    const std::string& url = isWinner ? winnerImageUrl : loserImageUrl;
    if (result == ScratchResultCase::Bonus) {
        bonusIcon->ShowCurrency(bonus.RewardType());
        bonusText->text = NumberExtensions::ToCurrencyString(bonus.rewardCount);
    } else if (!url.empty()) {
        // A slow picture keeps nobody from playing on.
        TextureDownloaderExtensions::SetTextureFromUrl(isWinner ? *winnerImage : *loserImage, url,
                                                       engine::Color32());
    }
    constexpr float duration = 0.4F;
    // The tween may outlast the card, so each step checks that it is still there.
    auto step = [self = engine::Ref(*this), result](float progress) {
        if (!self) return;
        // The width runs 1, 0.5, 0, 0.5, 1 at progress 0, 0.25, 0.5, 0.75, 1. The swap happens
        // from 0.5 on, since a step need not hit the middle exactly.
        self->Object().SetLocalScale({std::abs(1 - 2 * progress), 1, 1});
        if (progress >= 0.5F) self->ShowResult(result);
    };
    QuveloTween::Tween(step, duration, 0, EaseType::easeInOutQuad);
    co_await engine::Seconds(duration);
}

void ScratchButton::ShowResult(ScratchResultCase result) {
    // The tween calls this at each step of the second half. Without this check a losing card would
    // get a new material and a new fade every time.
    if (!cover->Active()) return;
    cover->SetActive(false);
    bonusGroup->SetActive(result == ScratchResultCase::Bonus);
    winnerImage->Object().SetActive(result == ScratchResultCase::Winner);
    loserImage->Object().SetActive(result == ScratchResultCase::Loser);
    if (result != ScratchResultCase::Loser) return;
    // What lost loses its colours.
    auto material = engine::Make<engine::Material>("UI/GrayScale");
    loserImage->material = material;
    // Holds the material and not the card, so it can run on if the card goes.
    QuveloTween::Tween([material](float progress) { material->SetNumber("_value", progress); },
                       0.5F);
}
