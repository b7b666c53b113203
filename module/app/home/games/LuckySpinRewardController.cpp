/*
 * Shows what the wheel has won, lets an advert double it and asks the service for it. Open ties a
 * new popup to the user's balance and to the changes of earned prizes, so an advert started by an
 * earlier popup doubles this one as well. DailyBonusReceive starts Receive, which belongs to no
 * popup: it settles coins and bonus itself and only then looks whether there is still a popup to
 * close. The handle in receiving is shared between the popups, so one opened during a call offers
 * no advert and closes when that call ends.
 */
#include "module/app/home/games/LuckySpinRewardController.h"

#include "engine/base/Format.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/orders/Prize.h"

ENGINE_COMPONENT(LuckySpinRewardController, "LuckySpinRewardController")
ENGINE_CALLS(LuckySpinRewardController, DailyBonusReceive, Double, OpenInAppPurchasePage)

namespace {

Prize Doubling() { return Prize("dailybonus"); }

/// The call that gives the bonus: it goes on when the popup is left.
engine::OfUser<engine::RoutineHandle> receiving;

/// The bonus waits at the service until it is given.
engine::RoutineOf<Orders::Found> LookForBonus(engine::Json before) {
    // The first member holds the bonus's name and the amount that waited before it was asked for.
    auto [bonus, amount] = before.MemberAt(0);
    auto answer = co_await Quvelo::Services::QuveloServiceManager::DailyBonusRefreshRequest();
    Orders::Found found{.word = Orders::WordOfLook(answer)};
    auto waiting = answer.isSuccess() ? answer.Value() : nullptr;
    // Another amount than before counts as given: with 150 before, 0 names the bonus as come and
    // 150 doesn't. A failed call leaves come empty, too.
    if (waiting && waiting->bonus != amount.AsInt()) found.come = {std::string(bonus)};
    co_return found;
}

}  // namespace

LuckySpinRewardController* LuckySpinRewardController::Open(int32_t amount) {
    auto* popup = TemplateFactory::Instantiate<LuckySpinRewardController>();
    if (!popup) return nullptr;
    popup->amount_ = amount;
    // Watched before: the user has left without the coins, or the application has ended.
    popup->ShowDoubled(Doubling().IsEarned());
    // What the user has may be told late.
    engine::Watch(*popup, Credits::Now, [popup](const Credits&) {
        // Counts from 0, as the balance doesn't hold the bonus yet: 1,000 coins and a bonus of 150
        // run up to 1,150, or to 1,300 when doubled.
        popup->Present(0, popup->isAdShown_ ? 2 * popup->amount_ : popup->amount_);
    });
    Prize::Changed().Add(*popup, [popup] { popup->FollowAdvert(); });
    popup->PopupBase::Open();
    if (!receiving->Done()) {
        // It can't be doubled any more: an advert for it would be lost.
        popup->adButton->SetActive(false);
        engine::Dispatcher::Start(popup->CloseAfter(*receiving), *popup);
    }
    return popup;
}

engine::Routine LuckySpinRewardController::CloseAfter(engine::RoutineHandle earlier) {
    co_await earlier;
    // Receive sets the bonus to 0 on success; if it is still there, the earlier call brought
    // nothing and the answer is false.
    Close(QuveloUserInfo::Instance().dailyBonus == 0);
}

void LuckySpinRewardController::ShowDoubled(bool isDoubled) {
    isAdShown_ = isDoubled;
    adButton->SetActive(!isDoubled);
}

/// The balances count up by what isn't the user's yet.
void LuckySpinRewardController::Present(int32_t from, int32_t to) {
    messageText->text = Localization::Get("COMMON_WIN_COIN", engine::Format("{0:#,0}", to));
    icon->ShowCurrency(Quvelo::Services::RewardType::COIN);
    Credits now = Credits::Now();
    // Both ends are shares of the win on top of the balance. FollowAdvert's 150 to 300 goes from
    // 1,150 to 1,300, and vokk stands still.
    creditBox->PlayCreditUpdateAnimation({now.coin + from, now.vokk}, {now.coin + to, now.vokk}, 1,
                                         1);
}

void LuckySpinRewardController::Double() {
    // The advert and the receiving share one handle, so neither starts while this popup is busy
    // with the other.
    if (action_.Done()) action_ = engine::Dispatcher::Start(WatchAdvert(), *this);
}

engine::Routine LuckySpinRewardController::WatchAdvert() {
    std::ignore = co_await Doubling().Earn();
}

/// Also one that was left while it loaded.
void LuckySpinRewardController::FollowAdvert() {
    // A call under way has already told the service whether an advert was watched, so the popup
    // must not promise more than that.
    if (isAdShown_ || !receiving->Done() || !Doubling().IsEarned()) return;
    ShowDoubled(true);
    Present(amount_, 2 * amount_);
}

void LuckySpinRewardController::DailyBonusReceive() {
    if (!action_.Done()) return;
    // Started without an owner, so that leaving the popup doesn't end it. The doubling is fixed
    // here by value.
    action_ = engine::Dispatcher::Start(Receive(*this, isAdShown_));
    // An earlier call that still runs keeps its place, as later popups wait for that one.
    if (receiving->Done()) *receiving = action_;
}

void LuckySpinRewardController::OpenInAppPurchasePage() {
    OnPopupClosed()->Add(*this, [this] { creditBox->OpenInAppPurchasePage(); });
    DailyBonusReceive();
}

/// Goes on without the popup: the service gives it once it is asked.
engine::Routine LuckySpinRewardController::Receive(engine::Ref<LuckySpinRewardController> self,
                                                   bool isAdvertising) {
    // Read before the first wait, since the bonus is set to 0 below while the report and the
    // message still need the amount.
    const int32_t amount = QuveloUserInfo::Instance().dailyBonus;
    auto ask = [isAdvertising] {
        return Quvelo::Services::Send<>(
            {.request = "DailyBonusReceiveRequest",
             .parameters = {{"params", Quvelo::Services::RequestParameters{
                                           {"isAdvertising", isAdvertising}}}}});
    };
    const Gift bonus{.name = "daily bonus", .before = amount, .look = LookForBonus};
    // An advert that ends meanwhile is the next bonus's.
    auto received = co_await (isAdvertising ? Doubling().Take(ask, bonus) : bonus.Take(ask));
    // Undecided: neither the user's figures nor the popup are touched.
    if (received.end == Orders::End::Open) co_return;
    const bool hasCome = received.end == Orders::End::Come;
    if (hasCome) {
        QuveloAnalytics::CustomEvent(
            QuveloAnalyticsKey::EVENT_KEY_LUCKYSPIN_COMPLETE,
            engine::Json::Object().Set("isAdvertising", isAdvertising).Set("amount", amount));
        QuveloUserInfo& user = QuveloUserInfo::Instance();
        // The bonus can also be known to have come by looking, so the answer needn't hold a number
        // of coins or be a success.
        const engine::Json& coin = received.answer.Json()["coin"];
        if (coin.IsNumber()) user.coin = int32_t(coin.AsInt());
        if (received.answer.isSuccess()) user.dailyBonus = 0;
    } else if (received.end == Orders::End::Refused) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK"));
    }
    // A popup that is still there hands the result to whoever opened it; otherwise the win is told
    // below.
    if (self && !self->IsClosing()) co_return self->Close(hasCome);
    if (hasCome) {
        RewardController::Tell({{.type = Quvelo::Services::RewardType::COIN,
                                 .count = isAdvertising ? 2 * amount : amount,
                                 .message = "COMMON_WIN_COIN"}});
    }
}
