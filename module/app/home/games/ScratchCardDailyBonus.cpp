/*
 * Offers the daily wheel while the known bonus count is above zero, and takes its card off the
 * list once the count is zero after the wheel. Checking the card also starts a refresh, whose
 * result a later check can use.
 */
#include "module/app/home/games/ScratchCardDailyBonus.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/home/cards/CardsController.h"
#include "module/app/home/games/LuckySpinPopup.h"
#include "module/app/world-network/lobby/OnlineStatusScope.h"

ENGINE_COMPONENT(ScratchCardDailyBonus, "ScratchCardDailyBonus")

namespace {

engine::Global<bool> isAsking;

void Refresh() {
    // The exchange sets the flag and reads its old value in one step, so frequent checks don't
    // start a second request while one is running.
    if (std::exchange(*isAsking, true)) return;
    Quvelo::Services::QuveloServiceManager::DailyBonusRefreshRequest().Then(
        engine::Always(), [](const auto&) { *isAsking = false; });
}

}  // namespace

bool ScratchCardDailyBonus::IsValid(const Card& /*card*/) const {
    Refresh();
    return QuveloUserInfo::Instance().dailyBonus > 0;
}

void ScratchCardDailyBonus::OnPrimaryButtonClick() {
    // Asked again, as the count may have changed since the card was shown.
    if (QuveloUserInfo::Instance().dailyBonus > 0)
        engine::Dispatcher::Start(OpenWheel(engine::Ref(*CardsController()), Data()));
}

engine::Routine ScratchCardDailyBonus::OpenWheel(engine::Ref<::CardsController> list,
                                                 std::shared_ptr<Card> card) {
    auto* wheel = PopupExtensions::OpenPopuphPage<LuckySpinPopup>();
    if (!wheel) co_return;
    QuveloAnalytics::AppendEventCount(QuveloAnalyticsKey::EVENT_KEY_LUCKYSPIN_ENTER);
    {
        OnlineStatusScope status("dailybonus");
        co_await wheel->Wait();
    }
    // It may still be on its way.
    co_await engine::Until([list] { return !list || QuveloUserInfo::Instance().dailyBonus == 0; });
    // The wait also ends when the list is gone, and then there is nothing to remove from.
    if (!list) co_return;
    engine::Log::Info("REMOVE DAILY BONUS CARD");
    list->RemoveCard(card);
}
