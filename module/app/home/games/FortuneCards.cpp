/*
 * Runs a row of face-down cards: it reports the first touch, then turns that card and afterwards
 * the rest. The row doesn't know the prize when it is touched; whoever listens to `chosen` gets it
 * and passes it to `Reveal`. Both the turning and the revealing outlive the objects they work on,
 * so they look again whether these still exist.
 */
#include "module/app/home/games/FortuneCards.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"

ENGINE_COMPONENT(FortuneCardButton, "FortuneCardButton", button, frontSide, front, back, icon,
                 countText)
ENGINE_COMPONENT(FortuneCards, "FortuneCards", cards)

using Quvelo::Services::RewardType;

// Coins and vokk go by their type alone; whatever else the model holds is passed on as an item
// with its code.
RewardController::Reward RewardOf(const QuveloFortuneModel& model) {
    RewardType type = model.RewardType();
    if (type == RewardType::COIN || type == RewardType::VOKK)
        return {.type = type, .count = model.count};
    return {.type = RewardType::ITEM, .count = model.count, .item = model.itemCode};
}

// --- One card --------------------------------------------------------------------------------------

void FortuneCardButton::SetFrontCardImage(const std::string& url) {
    front->Object().SetActive(true);
    TextureDownloaderExtensions::SetTextureFromUrl(*front, url, engine::Color32());
}

void FortuneCardButton::Turn(const std::optional<QuveloFortuneModel>& reward, bool isChosen,
                             float delay) {
    // Filled in before the delay begins, so that the content is ready when the back appears
    // half-way.
    if (reward) ShowReward(*reward);
    constexpr float duration = 0.4F;
    auto step = [card = engine::Ref(*this), isChosen](float progress) {
        // The card may be gone before its delay and the 0.4 seconds are over.
        if (!card) return;
        // Seen from its edge half-way, where the other face takes over.
        card->Object().SetLocalScale({std::abs(1 - 2 * progress), 1, 1});
        // The width is 0.5 at a quarter, 0 at the half and 0.5 again at three quarters; from the
        // half on the faces have changed places.
        if (progress < 0.5F) return;
        card->frontSide->SetActive(false);
        card->back->Object().SetActive(true);
        if (!isChosen) card->back->color.a = 160.0F / 255;
    };
    QuveloTween::Tween(step, duration, delay, EaseType::easeInOutQuad);
}

void FortuneCardButton::ShowReward(const QuveloFortuneModel& reward) {
    constexpr int32_t many = 50;
    RewardType type = reward.RewardType();
    bool isItem = type == RewardType::ITEM;
    countText->text = NumberExtensions::ToCurrencyString(reward.count);
    countText->Object().SetActive(!isItem);
    if (isItem) {
        icon->ShowItem(reward.itemCode);
    } else {
        // 49 coins get the icon for few, 50 the one for many.
        icon->ShowCurrency(type, reward.count >= many);
    }
}

// --- The row ---------------------------------------------------------------------------------------

void FortuneCards::OnStart() {
    for (int i = 0; i < int(cards.size()); ++i) {
        cards[size_t(i)]->button->clicked.Add(*this, [this, i] {
            // The flag is set by the first touch and isn't reset here, so later touches on any
            // card raise nothing.
            if (!std::exchange(isChosen_, true)) chosen.Raise(i);
        });
    }
}

engine::Routine FortuneCards::Reveal(engine::Ref<FortuneCards> self, int index,
                                     QuveloFortuneModel reward,
                                     std::vector<QuveloFortuneModel> others) {
    self->cards.at(size_t(index))->Turn(reward, true, 0);
    co_await engine::Seconds(0.7);
    if (!self) co_return;
    float delay = 0;
    auto next = others.begin();
    for (int i = 0; i < int(self->cards.size()); ++i) {
        if (i == index) continue;
        std::optional<QuveloFortuneModel> other;
        // With fewer rewards than cards the last ones turn over empty.
        if (next != others.end()) other = *next++;
        self->cards[size_t(i)]->Turn(other, false, delay += 0.1F);
    }
    // With five cards the last starts after 0.4 seconds and has turned at 0.8, which leaves about
    // a third of a second to look at it.
    co_await engine::Seconds(1.16);
}
