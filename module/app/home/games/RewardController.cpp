/*
 * Shows rewards one popup at a time and hands items to the user's account. `Show` keeps the items,
 * then opens a popup for each reward and waits for its result before the next; `Present` fills it.
 * `Tell` does the same with a toast, and `Since` builds rewards from a change of balances when
 * there is no list of them.
 */
#include "module/app/home/games/RewardController.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/FortuneController.h"
#include "module/app/popup/ResultOf.h"

ENGINE_COMPONENT(RewardController, "RewardController", messageText, icon, skipButton, adButton,
                 creditBox)
ENGINE_CALLS(RewardController, Skip, OpenADs)

using Quvelo::Services::RewardType;

namespace {

std::string TextOf(const RewardController::Reward& reward) {
    // Types other than the two currencies get the item text. A message of the reward's own
    // replaces the key, and the count is passed along either way.
    std::string usual = reward.type == RewardType::COIN   ? "QUEST_CONGRAT_GOT_COIN"
                        : reward.type == RewardType::VOKK ? "QUEST_CONGRAT_GOT_VOKK"
                                                          : "QUEST_CONGRAT_GOT_ITEM";
    return Localization::Get(reward.message.empty() ? usual : reward.message,
                             engine::Format("{0:#,0}", reward.count));
}

}  // namespace

void RewardController::KeepItems(const std::vector<Reward>& rewards) {
    for (const Reward& reward : rewards) {
        if (!reward.item.empty()) QuveloAccountUser::UpdateMyItem(reward.item);
    }
}

void RewardController::Tell(const std::vector<Reward>& rewards) {
    KeepItems(rewards);
    // All items are kept, but the toast speaks of the first reward alone.
    if (!rewards.empty()) Toast::Show(Toast::Type::Success, TextOf(rewards.front()));
}

std::vector<RewardController::Reward> RewardController::Since(Credits before) {
    const Credits now = Credits::Now();
    std::vector<Reward> rewards;
    // A balance that fell or stayed gives no reward. From 200 coins and 10 VOKK to 1,000 and 10,
    // the result is one reward of 800 coins.
    if (now.coin > before.coin)
        rewards.push_back({.type = RewardType::COIN, .count = now.coin - before.coin});
    if (now.vokk > before.vokk)
        rewards.push_back({.type = RewardType::VOKK, .count = now.vokk - before.vokk});
    return rewards;
}

// The arguments are taken by value because the routine goes on long after the caller's own are
// gone.
engine::RoutineOf<bool> RewardController::Show(std::vector<Reward> rewards, Credits before,
                                               std::string place, bool offersCards) {
    // Must stay before the first wait, so that closing a popup or the app can't cost the user an
    // item.
    KeepItems(rewards);
    for (size_t i = 0; i < rewards.size(); ++i) {
        auto* popup = TemplateFactory::Instantiate<RewardController>();
        if (!popup) co_return true;
        popup->Place = place;
        popup->adButton->SetActive(offersCards);
        // The last popup has nothing left to skip.
        popup->skipButton->SetActive(i + 1 < rewards.size());
        popup->Present(rewards[i], before);
        popup->Open();
        bool isSkipped = co_await ResultOf(popup);
        // True from the popup means skipped, while true from `Show` means seen to the end, so the
        // value turns round here.
        if (isSkipped) co_return false;
    }
    co_return true;
}

void RewardController::Present(const Reward& reward, Credits before) {
    engine::Log::Info(
        engine::Format("TYPE : {0} - {1} {2}", int(reward.type), reward.message, reward.thumbnail));
    messageText->text = TextOf(reward);
    if (reward.type != RewardType::ITEM) {
        icon->ShowCurrency(reward.type);
    } else if (reward.thumbnail.empty() && !reward.item.empty()) {
        icon->ShowItem(reward.item);
    } else {
        icon->ShowPicture(reward.thumbnail);
    }
    // The old balances go in first, so that the update has something to count up from.
    creditBox->SetMenual(before);
    creditBox->UpdateCredit(true);
}

void RewardController::OpenADs() {
    // A second tap while the advert runs is ignored.
    if (advert_.Done()) advert_ = engine::Dispatcher::Start(WatchAdvert(), *this);
}

engine::Routine RewardController::WatchAdvert() {
    if (co_await FortuneController::Turn().Earn()) {
        auto* cards = PopupExtensions::OpenPopuphPage<FortuneController>();
        if (cards) cards->Place = Place;
    }
    // Closes without a result whether or not the advert was earned, so `Show` goes on with the
    // next reward.
    Close();
}
