/*
 * Lets the user pick one of several cards and hands over what the service decided. `Arrive`
 * prepares the background and brings in the cards; the first touch starts `Take`, which asks the
 * service, turns the cards and shows the reward. `Arrive` is started for the screen, `Take` on its
 * own, so the latter checks `self` after its waits. From the request until the reward is shown,
 * `hold_` keeps the credit boxes at the old balances.
 */
#include "module/app/home/games/FortuneController.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/QuveloPreference.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/orders/AccountSync.h"

ENGINE_COMPONENT(FortuneController, "FortuneController", cards, tapHint, bubble, bubbleText,
                 background)

Prize FortuneController::Turn() { return Prize("quest_reward_bonus"); }

void FortuneController::OnStart() {
    PopupBase::OnStart();
    AccountSync::Refresh();
    constexpr const char* sayings[] = {"QUEST_FORTUNE_WAIT", "QUEST_FORTUNE_GOOD",
                                       "QUEST_FORTUNE_SCARED", "QUEST_FORTUNE_WOOHOO",
                                       "QUEST_FORTUNE_LUCK"};
    bubbleText->text =
        Localization::Get(sayings[engine::Random::Range(0, int(std::size(sayings)))]);
    cards->Object().SetActive(false);
    cards->chosen.Add(*this, [this](int index) {
        tapHint->SetActive(false);
        bubble->SetActive(false);
        engine::Dispatcher::Start(Take(*this, index, Place));
    });
    engine::Dispatcher::Start(Arrive(), *this);
}

engine::Routine FortuneController::Arrive() {
    {
        auto loading = Loading::Create();
        const QuveloPreference* known = QuveloPreference::Instance();
        // The preferences are asked for only if none are known yet or they name no picture. If
        // they still name none, the cards come without a background.
        if (!known || known->fortuneBackgroundImage.empty()) {
            const engine::Json& document = co_await QuveloContentVersions::PreferncesRequest();
            if (document.IsObject()) QuveloPreference::Initialize(document);
            known = QuveloPreference::Instance();
        }
        if (known && !known->fortuneBackgroundImage.empty()) {
            background->Object().SetActive(true);
            // The result is dropped on purpose, as a picture that fails to load must not keep the
            // cards away.
            std::ignore = co_await TextureDownloaderExtensions::SetTextureFromUrl(
                *background, known->fortuneBackgroundImage, engine::Color32());
        }
    }
    // The loading sign has gone with the block above, so this short pause shows the bare screen.
    co_await engine::Seconds(0.3);
    cards->Object().SetActive(true);
}

/// Goes on without the screen: what the service has given is the user's.
engine::Routine FortuneController::Take(engine::Ref<FortuneController> self, int index,
                                        std::string place) {
    // Has to be read before the request: it is what `Since` compares with if the answer is lost,
    // and where the reward popup starts from.
    Credits before = Credits::Now();
    self->hold_.emplace(before);
    // They belong to the quests, whose codes say that there is nothing more to give.
    auto isGone = [](const std::string& code) { return code == "35101" || code == "35102"; };
    auto turned = co_await Turn().Take(
        [] { return Quvelo::Services::QuveloServiceManager::ReceiveFortuneRewardRequest(); },
        {.wasGiven = isGone});
    auto result = turned.answer.isSuccess() ? turned.answer.Value() : nullptr;
    if (!result) {
        // Nothing will be revealed on this way, so the boxes may show the real balances again.
        if (self) self->hold_.reset();
        // Which card it was is lost with the answer, what it gave isn't.
        auto given = RewardController::Since(before);
        // A refusal gives an error. If the order did come, the difference in the balances is shown
        // in a popup while the screen is there and by `Tell` when it isn't; without a difference a
        // general message has to do.
        if (turned.end == Orders::End::Refused) {
            AccountSync::Refresh();
            Toast::Show(Toast::Type::Error, Localization::Get("QUEST_ERROR_FORTUNECARD"));
        } else if (turned.end == Orders::End::Come && given.empty()) {
            Toast::Show(Toast::Type::Success, Localization::Get("ORDER_CAME_USE"));
        } else if (turned.end == Orders::End::Come && self) {
            co_await RewardController::Show(std::move(given), before, place);
        } else if (turned.end == Orders::End::Come) {
            RewardController::Tell(given);
        }
        if (self) self->Close();
        co_return;
    }
    const QuveloFortuneModel& reward = result->fortuneReward;
    constexpr const char* event = QuveloAnalyticsKey::EVENT_KEY_QUEST_REWARD_ACCEPT;
    // Reported before the cards turn, so that it counts for a user who leaves meanwhile as well.
    QuveloAnalytics::CustomEvent(event, engine::Json::Object()
                                            .Set("place", place)
                                            .Set("group", "fortune")
                                            .Set("rewardType", reward.rewardType)
                                            .Set("amount", reward.count));
    QuveloAnalytics::AppendEventCount(event);
    if (self) co_await FortuneCards::Reveal(self->cards, index, reward, result->falsedReward);
    // Whoever has left gets a message instead of a popup over another screen.
    if (!self) co_return RewardController::Tell({RewardOf(reward)});
    // Let go before the popup opens, which gets the old balances in `before`.
    self->hold_.reset();
    co_await RewardController::Show({RewardOf(reward)}, before, place);
    // The screen may have been closed while the reward was showing.
    if (self) self->Close();
}
