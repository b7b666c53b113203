/*
 * Presents a reward as a popup with a box or with cards, and reveals it once. Offer holds the
 * displayed balances, fills the popup through Present and opens it; a click on either leads to
 * Take, which ends the hold, shows the reward and closes. isShown_ is shared by Take, OnLeave and
 * OnDestroy, so that each reward is passed on by just one of them.
 */
#include "module/app/home/games/BonusTimeController.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

ENGINE_COMPONENT(BonusTimeController, "BonusTimeController", titleImage, title, description,
                 bottomDescription, boxGroup, box, cards)
ENGINE_CALLS(BonusTimeController, BoxOpenClick)

using Quvelo::Services::BonusTimeType;

namespace {

void ShowText(engine::Label& label, const std::string& text) {
    label.text = engine::Text::Replace(text, "\\n", "\n");
    label.Object().SetActive(!text.empty());
}

}  // namespace

BonusTimeController* BonusTimeController::Offer(QuveloBonusTimeModel offer, Credits before) {
    // Checked before the popup is created, so an unknown offer leaves nothing behind.
    if (offer.Type() == BonusTimeType::Unknown) return nullptr;
    auto* popup = TemplateFactory::Instantiate<BonusTimeController>();
    if (!popup) return nullptr;
    popup->before_ = before;
    // The hold starts before the popup opens, so that credit boxes don't give the reward away. It
    // ends in Take, or with the popup itself.
    popup->hold_.emplace(before);
    popup->Present(std::move(offer));
    popup->Open();
    return popup;
}

void BonusTimeController::Present(QuveloBonusTimeModel offer) {
    offer_ = std::move(offer);
    bool isBox = offer_.Type() == BonusTimeType::Box;
    boxGroup->SetActive(isBox);
    cards->Object().SetActive(!isBox);
    ShowText(*title, offer_.title);
    ShowText(*description, offer_.description);
    ShowText(*bottomDescription, offer_.bottomDescription);
    titleImage->Object().SetActive(!offer_.titleImage.empty());
    auto load = [](engine::Graphic& graphic, const std::string& url) {
        TextureDownloaderExtensions::SetTextureFromUrl(graphic, url, engine::Color32());
    };
    load(*titleImage, offer_.titleImage);
    const std::vector<std::string>& pictures = offer_.thumbnails;
    // A box gets one picture at random, while the cards all share the first one, so that their
    // fronts look alike.
    if (isBox && !pictures.empty())
        load(*box, pictures[size_t(engine::Random::Range(0, int(pictures.size())))]);
    for (const auto& card : cards->cards) {
        if (!isBox && !pictures.empty()) card->SetFrontCardImage(pictures[0]);
    }
    cards->chosen.Add(*this,
                      [this](int index) { engine::Dispatcher::Start(Take(*this, index), *this); });
}

void BonusTimeController::OnOpened() {
    PopupBase::OnOpened();
    const QuveloFortuneModel& reward = offer_.bonusTimeReward;
    engine::Json data = engine::Json::Object();
    data.Set("bonusType", engine::EnumName(offer_.Type()))
        .Set("rewardType", engine::EnumName(reward.RewardType()))
        .Set("rewardCount", reward.count);
    if (!reward.itemCode.empty()) data.Set("itemCode", reward.itemCode);
    QuveloAnalytics::CustomEvent(QuveloAnalyticsKey::EVENT_KEY_BONUS_TIME, data);
    QuveloAnalytics::AppendEventCount(QuveloAnalyticsKey::EVENT_KEY_BONUS_TIME);
}

void BonusTimeController::OnLeave() {
    // The exchange marks the reward as shown while it tests it. After Take nothing is told again,
    // and after a leave OnDestroy keeps nothing.
    if (!std::exchange(isShown_, true)) RewardController::Tell({RewardOf(offer_.bonusTimeReward)});
    PopupBase::OnLeave();
}

void BonusTimeController::OnDestroy() {
    // Reached with the flag still unset if the popup is destroyed without Take having got that far
    // or OnLeave having run.
    if (!isShown_) RewardController::KeepItems({RewardOf(offer_.bonusTimeReward)});
    PopupBase::OnDestroy();
}

void BonusTimeController::BoxOpenClick() {
    // A second click finds the flag set and can't start Take again.
    if (std::exchange(isOpened_, true)) return;
    box->Object().SetActive(false);
    engine::Dispatcher::Start(Take(*this, -1), *this);
}

engine::Routine BonusTimeController::Take(engine::Ref<BonusTimeController> self, int index) {
    QuveloFortuneModel reward = self->offer_.bonusTimeReward;
    // The box passes -1, as it has no card to turn.
    if (index >= 0)
        co_await FortuneCards::Reveal(self->cards, index, reward, self->offer_.falsedReward);
    // The hold must end before the reward is shown, or the credit boxes would stay at the old
    // balances. The flag is set first as well, so that leaving during the show doesn't tell the
    // reward a second time.
    self->hold_.reset();
    self->isShown_ = true;
    co_await RewardController::Show({RewardOf(reward)}, self->before_, self->Place);
    self->Close();
}
