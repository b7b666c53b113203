/*
 * Runs the daily round of adverts from a count, a time and a token kept on the device. A click
 * starts Show, which checks day, count and pause, gets a token if there is none, has the advert
 * shown and leaves the bookkeeping to Complete. Complete asks the service for the coins on the
 * last advert and otherwise just counts. EnsureToday must run before the count is trusted, because
 * it is what starts a new day. Meanwhile ReloadContents renews the countdown every second.
 */
#include "module/app/home/games/AdvertisementBonusCard.h"

#include <algorithm>

#include "engine/base/Date.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/economy/RewardGameRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/Preference.h"
#include "module/QUVELO.Common/text/DateTimeExtension.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/home/games/RewardController.h"
#include "module/app/orders/Prize.h"

ENGINE_COMPONENT(AdvertisementBonusCard, "AdvertisementBonusCard", progressDots, progressText)

using engine::Date;
using engine::Routine;
using namespace Quvelo::Services;

namespace {

constexpr int32_t daily = 5;
constexpr int32_t rewardCoin = 500;
/// Seconds before the next one, by how many were watched today.
constexpr double delays[daily] = {0, 0, 300, 1800, 3600};

const engine::HeldKey lastWatchedTime("AdvertisementBonusCard::LastWatchedTime");
const engine::HeldKey watchCount("AdvertisementBonusCard::WatchCount");
const engine::HeldKey token("AdvertisementBonusCard::Token");

Preference<Date> LastWatchedTime() { return Preference<Date>(lastWatchedTime); }
Preference<int32_t> WatchCount() { return Preference<int32_t>(watchCount); }
/// Whoever has it gets the reward.
engine::Key TokenKey() { return PhoneUser::Key(token); }

/// Of one more advert; of the last one it is the coins.
Prize DaysPrize() { return Prize("advertisement_bonus"); }

/// Another day begins anew, unless the coins of the one before are still to come. Of an earlier advert there is only one
/// more, which counts for the new day as well.
void EnsureToday() {
    // A count of 4 with an earned prize means that the coins are still to be fetched, so count,
    // time and token survive midnight. With a count of 2 the reset goes ahead, and the earned
    // advert then makes the new day's count 1.
    if (DaysPrize().IsEarned() && WatchCount().Get() == daily - 1) return;
    Date today = Date::Now().Midnight();
    if (LastWatchedTime().Get().Midnight() == today) return;
    LastWatchedTime().Set(today);
    WatchCount().Set(0);
    // The token goes with its day; an empty one makes Show request another.
    engine::Preferences::SetSecret(TokenKey(), "");
}

}  // namespace

double AdvertisementBonusCard::GetTimeReaming() {
    int32_t count = WatchCount().Get();
    // An advert that is earned but not yet counted needs no pause.
    if (DaysPrize().IsEarned()) return 0;
    Date now = Date::Now();
    // After the last one the wait lasts until midnight: at 20:00 that is 14400 seconds.
    if (count >= daily) return (now.Midnight() + engine::TimeSpan::OfDays(1) - now).TotalSeconds();
    // Somebody has set the clock back.
    if (now < LastWatchedTime().Get()) LastWatchedTime().Set(now);
    double passed = (now - LastWatchedTime().Get()).TotalSeconds();
    // The clamp keeps a stored count below zero from reading outside of the table. With a count of
    // 3 and 600 seconds passed, 1800 - 600 leaves 1200.
    return std::max(delays[std::clamp(count, 0, daily - 1)] - passed, 0.0);
}

void AdvertisementBonusCard::UpdateDefaultContents() {
    CardBase::UpdateDefaultContents();
    // Before the count is read, or yesterday's progress would be drawn.
    EnsureToday();
    int32_t count = WatchCount().Get();
    for (int32_t i = 0; i < int32_t(progressDots.size()); ++i)
        progressDots[size_t(i)]->color = {1, 1, 1, i < count ? 1 : 0.2F};
    progressText->text = engine::Format("{0}/{1}", count, progressDots.size());
}

Routine AdvertisementBonusCard::ReloadContents() {
    while (true) {
        UpdateTimerText();
        // Hands control back between two rounds; without it the loop would never let anything else
        // run.
        co_await engine::Seconds(1);
    }
}

void AdvertisementBonusCard::UpdateTimerText() {
    double left = GetTimeReaming();
    std::string text = Data() ? engine::Text::Replace(Data()->description, "\\n", "\n") : "";
    // This case must come before the countdown: with all five watched there is also time left,
    // namely until midnight.
    if (WatchCount().Get() >= daily) {
        text = Localization::Get("COMMON_TEXT_GET_COMPLETE", rewardCoin);
    } else if (left > 0) {
        text = DateTimeExtension::ToADExpireDateString(engine::TimeSpan::OfSeconds(left));
    }
    // With neither a countdown nor a description the label keeps what it has.
    if (text.empty()) return;
    descriptionText->text = text;
    descriptionText->Object().SetActive(true);
}

void AdvertisementBonusCard::OnPrimaryButtonClick() {
    // Clicks are ignored while an earlier Show is still running, so one advert can't be started
    // twice from this card.
    if (showing_.Done()) showing_ = engine::Dispatcher::Start(Show(*this));
}

Routine AdvertisementBonusCard::Show(engine::Ref<AdvertisementBonusCard> self) {
    // The card may have stayed on the screen since yesterday, so the day is checked again before
    // the count is used.
    EnsureToday();
    if (WatchCount().Get() >= daily) {
        Toast::Show(Toast::Type::Warning, Localization::Get("TOAST_AD_ALL_WATCHED"));
        co_return;
    }
    if (GetTimeReaming() > 0) co_return;
    if (engine::Preferences::Secret(TokenKey()).empty()) {
        auto loading = Loading::Create();
        auto answer = co_await QuveloServiceManager::AdsTokenIssueRequest();
        // A failed request stores nothing, and the check below then ends the attempt before any
        // advert is shown.
        auto issued = answer.isSuccess() ? answer.Value() : nullptr;
        if (issued) engine::Preferences::SetSecret(TokenKey(), issued->adsToken);
    }
    if (engine::Preferences::Secret(TokenKey()).empty())
        co_return engine::Log::Warning("TOKEN IS EMPTY");
    // What is still to come belongs to the day of its advert.
    const Date began = DaysPrize().IsEarned() ? LastWatchedTime().Get() : Date::Now();
    // An advert that wasn't earned changes neither count nor time.
    if (!co_await DaysPrize().Earn()) co_return;
    co_await Complete(self, began);
    // The card may be gone after the waits above, so the reference is tested before it is used.
    if (self) self->RefreshCellView();
}

Routine AdvertisementBonusCard::Complete(engine::Ref<AdvertisementBonusCard> self, Date began) {
    int32_t count = WatchCount().Get();
    // Taken before the coins can arrive, so that the reward popup has the old balances to start
    // from.
    Credits before = Credits::Now();
    bool isRewarded = false;
    if (count == daily - 1) {
        auto wasGiven = [](const std::string& code) { return code == "38003"; };
        auto prize = co_await DaysPrize().Take(
            [token = engine::Preferences::Secret(TokenKey())] {
                return QuveloServiceManager::AdsTokenRewardRequest(token);
            },
            {.wasGiven = wasGiven});
        // The outcome is still open here. Returning before End and before the count is written
        // leaves everything in place for another attempt.
        if (prize.end == Orders::End::Open || prize.end == Orders::End::NotCome) co_return;
        isRewarded = prize.end == Orders::End::Come;
        // Coins that were given before also finish the day, but without a popup. After another
        // refusal the count stays at 4 while the time is still renewed below, which brings the
        // pause of 3600 seconds.
        if (isRewarded || wasGiven(prize.answer.ErrorCode())) count = daily;
        if (!isRewarded) AccountSync::Refresh();
        // Who is refused it watches the last one anew, after the pause.
    } else {
        ++count;
    }
    DaysPrize().End();
    WatchCount().Set(count);
    // One over midnight belongs to the day before, like the token: the new day begins with its own.
    const Date now = Date::Now();
    // Begun at 23:59:50 and ended at 00:00:10, the advert is stored with 23:59:50. EnsureToday
    // then sees another day and sets the count back to 0.
    LastWatchedTime().Set(now.Midnight() == began.Midnight() ? now : began);
    // The application may end right after the advert.
    engine::Preferences::Save();
    constexpr const char* event = QuveloAnalyticsKey::EVENT_KEY_ADVERTISEMENT_BONUS;
    QuveloAnalytics::CustomEvent(event, engine::Json::Object().Set("watchCount", count));
    QuveloAnalytics::AppendEventCount(event);
    if (!isRewarded) co_return;
    const std::vector<RewardController::Reward> won = {
        {.type = RewardType::COIN, .count = rewardCoin, .message = "COMMON_WIN_COIN"}};
    // Without the card the reward is told instead of shown.
    if (!self) co_return RewardController::Tell(won);
    // The popup keeps nobody waiting.
    engine::Dispatcher::Start([](auto rewards, Credits from) -> Routine {
        // Rewards and balances come in as parameters because a coroutine keeps those in its own
        // frame. Captures would live in the lambda, which is gone when this statement ends.
        co_await RewardController::Show(std::move(rewards), from);
    }(won, before));
}
