/*
 * Holds the catalogue of packages, tells when things can be sold, and buys them through the shell.
 * WaitInitialize asks IsInitialized over and over, which starts ReadPackages when the catalogue is
 * empty and then asks the shell's store. Purchase gives the shell two callbacks; they settle the
 * answer for the caller and go on to Succeed or Fail, which do the messages and the bookkeeping.
 * Succeed notes the time in boughtAt, and CanOneDayPackagePurchase reads it together with the
 * user's items.
 */
#include "module/app/home/store/InAppPurchaser.h"

#include <map>

#include "engine/base/Enum.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/scene/Waits.h"
#include "engine/shell/Shell.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/Retry.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/home/cards/Card.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/popup/MessageBox.h"

ENGINE_ENUM(PurchaseFailureReason, PurchasingUnavailable, ExistingPurchasePending,
            ProductUnavailable, SignatureInvalid, UserCancelled, PaymentDeclined,
            DuplicateTransaction, Unknown, ChildPaymentNotAgreed, PurchaserClearlyCanceled)

using engine::Log;
using Reason = PurchaseFailureReason;

// --- What can be sold ------------------------------------------------------------------------------

namespace {

// isReading keeps a second request from starting while one runs. isReady stays true once it is
// set. The transparent std::less<> lets GetCurrencyPackage search with a string_view.
struct Store {
    std::map<std::string, QuveloCurrencyPackageModel, std::less<>> packages;
    bool isReading = false;
    bool isReady = false;
};
engine::Global<Store> store;

/// The inventory keeps when something came for the first time; this is when it was bought last.
engine::OfUser<std::map<std::string, int64_t, std::less<>>> boughtAt;

/// The phone's store isn't there: another one sells by the codes alone.
bool UseWechatPay() {
    const auto& settings = QuveloRuntimeSettings::Active();
    return settings.wechatPaySupport && settings.IsChina() &&
           engine::Device::Now().platform == "Android";
}

engine::Routine ReadPackages() {
    store->isReading = true;
    const engine::Json& document = co_await QuveloContentVersions::CurrencyPackagesRequest();
    for (auto& package : engine::FromJson<QuveloCurrencyPackage>(document).currencyPackages) {
        // A package without a type of store product can't be sold by the phone's store and is left
        // out, unless the code alone is enough.
        if (package.code.empty() || (package.storeProductType.empty() && !UseWechatPay())) {
            Log::Info(package.code + "product is error");
        } else {
            // When a code comes twice, the first package stays.
            store->packages.try_emplace(package.code, package);
        }
    }
    store->isReading = false;
}

}  // namespace

// Asking has an effect: with an empty catalogue it starts a read and answers false, so callers
// have to ask again. If a read brings no package at all, the next call starts another one.
bool InAppPurchaseInitializer::IsInitialized() {
    if (store->isReady) return true;
    if (store->packages.empty()) {
        if (!store->isReading) engine::Dispatcher::Start(ReadPackages());
        return false;
    }
    // Only a yes is remembered; after a no the shell is asked again next time.
    return store->isReady = NativeProxyPurchasing::IsInitialized();
}

engine::RoutineOf<bool> InAppPurchaseInitializer::WaitInitialize(engine::Ref<Popup> screen,
                                                                 Patience patience) {
    constexpr double pause = 0.1;
    Retry later;
    auto loading = engine::Dispatcher::Start(Card::CardAsync(patience.cards));
    // Measured in real time. With the default of 8 seconds and pauses of 0.1 there are at most
    // about 80 rounds.
    for (double end = engine::Time::Real() + patience.seconds; engine::Time::Real() < end;) {
        bool hasCards = patience.cards.empty() || Card::IsInitialized(patience.cards);
        // The order matters: while the cards are missing, IsInitialized isn't called, so this wait
        // doesn't start the catalogue before they are there.
        if (hasCards && IsInitialized()) co_return true;
        // The load has ended without bringing the cards. Without a network the wait ends at once
        // instead of using up its time; otherwise it loads again whenever the retry lets it.
        if (!hasCards && loading.Done()) {
            if (engine::Device::Now().network == engine::Network::None) break;
            if (!later.Waiting())
                loading = engine::Dispatcher::Start(Card::CardAsync(patience.cards));
        }
        co_await engine::Seconds(pause);
    }
    co_await TellFailure(screen, patience.message);
    co_return false;
}

engine::Routine InAppPurchaseInitializer::TellFailure(engine::Ref<Popup> screen,
                                                      std::string message) {
    // Callers still hold their overlay here, and it would cover the message.
    Loading::HideAllLoading();
    // A guest gets no message; the screen just closes.
    if (QuveloUserInfo::Instance().IsLoggedIn())
        co_await MessageBox::Ask("", Localization::Get(message), Localization::OK());
    // The screen may have gone while the message was open.
    if (screen) screen->Close();
}

// The pointer leads into the catalogue. Entries of a std::map keep their place when others are
// added, so it stays good as long as the entry isn't removed.
const QuveloCurrencyPackageModel* InAppPurchaseInitializer::GetCurrencyPackage(
    std::string_view code) {
    auto found = store->packages.find(code);
    return found == store->packages.end() ? nullptr : &found->second;
}

std::string InAppPurchaseInitializer::GetPrice(const std::string& code) {
    return NativeProxyPurchasing::GetDisplayPrice(code);
}

bool InAppPurchaseInitializer::IsTestMode() {
    using Mode = QuveloRuntimeSettings::RuntimeServiceMode;
    Mode mode = QuveloRuntimeSettings::Active().runtimeMode;
    // REAL_DEBUG counts as real, so the long waiting times hold there, too.
    return mode != Mode::REAL && mode != Mode::REAL_DEBUG;
}

bool InAppPurchaseInitializer::IsAfterDay(int64_t created) {
    constexpr int64_t minute = 60'000;
    // That is 180,000 ms in test modes and 86,400,000 ms otherwise; the exact moment counts as
    // passed. A time ahead of this phone's clock gives a negative difference and so false.
    return engine::Time::UtcMs() - created >= (IsTestMode() ? 3 : 24 * 60) * minute;
}

bool InAppPurchaseInitializer::CanOneDayPackagePurchase(std::string_view code) {
    // Either may not know of the last one: the service yet, this phone of another one's.
    const auto* told = QuveloAccountUser::GetMyItem(code);
    const auto here = boughtAt->find(code);
    const bool isOverHere = here == boughtAt->end() || IsAfterDay(here->second);
    // Both have to agree, and a side that knows nothing doesn't object. If the package first came
    // two hours ago through another phone, boughtAt is empty here, but the item that the service
    // tells of still says no.
    return isOverHere && (!told || IsAfterDay(told->created));
}

// --- Buying ----------------------------------------------------------------------------------------

namespace {

void Succeed(const std::string& code, const std::string& buyer) {
    Log::Info("InAppPurchaser.OnPurchaseSuccess() " + code);
    Toast::Show(Toast::Type::Success, Localization::Get("SHOP_MSG_COMPLETE"));
    const auto* package = InAppPurchaseInitializer::GetCurrencyPackage(code);
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    AccountSync::Outdate();
    // A late answer may find somebody else signed in.
    if (package && user.userId == buyer) {
        // Written at once, so CanOneDayPackagePurchase refuses the package before the service's
        // new inventory arrives.
        QuveloAccountUser::UpdateMyItem(code);
        (*boughtAt)[code] = engine::Time::UtcMs();
        // Bonuses count as well: 100 coins with a bonus of 20 raise the balance by 120.
        user.coin += package->coin + package->bonusCoin;
        user.vokk += package->vokk + package->bonusVokk;
        user.maxCharacterSlot += package->slot;
        using Type = QuveloCurrencyPackageModelBase::CurrencyPackageType;
        if (package->PackageType() == Type::FirstDayPackage) user.is1stDayPackAvailable = false;
    } else if (!package) {
        // Only an unknown package is an error. If the user has changed, nothing is added and
        // nothing logged here, and the sync below still runs.
        Log::Error("Error! - QuveloCurrencyModel[" + code + "] is not exist!");
    }
    // The service's numbers take the place of ours.
    NativeProxyService::SyncCredit();
}

void Fail(const std::string& code, Reason reason) {
    std::string name = engine::EnumName(reason);
    Log::Info("InAppPurchaser.OnPurchaseFailed(" + name + ")");
    // No message and no report for this one, only the line in the log.
    if (reason == Reason::PurchaserClearlyCanceled) return;
    // Reasons in this table have a text of their own and aren't reported. The others, such as
    // PaymentDeclined, share one text and go to the service as an error.
    const std::map<Reason, const char*> texts = {
        {Reason::ExistingPurchasePending, "CREDITSHOP_GOOGLE_PENDING_MSG"},
        {Reason::UserCancelled, "USER_CANCELLED"},
        {Reason::DuplicateTransaction, "DuplicatedTransaction"},
        {Reason::ChildPaymentNotAgreed, "CREDITSHOP_USAGE_DESCRIPTION_1"}};
    auto known = texts.find(reason);
    Toast::Show(Toast::Type::Error,
                Localization::Get(known == texts.end() ? "TOAST_FAILED_IAP" : known->second));
    if (known != texts.end()) return;
    NativeProxyService::OnErrorReport(
        "InAppPurchase Error", "InAppPurchaser.OnInAppPurchase()",
        engine::Format("InAppPurchaseRequest Error. - ProductId : {0}, ErrorMessage, :{1}", code,
                       name));
}

}  // namespace

engine::Answer<InAppPurchaser::Outcome> InAppPurchaser::Purchase(std::string code) {
    engine::Promise<Outcome> outcome;
    // Shared, because both callbacks outlive this function and whichever comes first has to end
    // the overlay.
    auto loading = std::make_shared<Loading::LoadingScope>(Loading::Create());
    // The buyer is noted now, so that Succeed can compare it with whoever is signed in when the
    // store answers.
    auto succeed = [code, loading, outcome, buyer = QuveloUserInfo::Instance().userId] {
        loading->Dispose();
        outcome.Give(Outcome{.isSuccess = true});
        Succeed(code, buyer);
    };
    auto fail = [code, loading, outcome](Reason reason) {
        loading->Dispose();
        outcome.Give(Outcome{.reason = reason});
        Fail(code, reason);
    };
    engine::Answer<Outcome> answer = outcome.Answer();
    try {
        NativeProxyPurchasing::Purchase(code, succeed, fail);
    } catch (const engine::ShellError& error) {
        Log::Error(error.what());
        // A shell that can't even begin ends like a refusal by the store, so the caller gets its
        // answer in either case. This reason isn't in Fail's table and is reported.
        fail(Reason::PurchasingUnavailable);
    }
    // Nobody waits for ever. What the store says later counts all the same.
    constexpr float longest = 120;
    // After 120 seconds without an answer the purchase is given out as pending: the overlay goes
    // and the user reads the text for that. As Fail knows this reason, no error is reported.
    engine::After(engine::Always(), longest, [answer, fail] {
        if (!answer.Ready()) fail(Reason::ExistingPurchasePending);
    });
    return answer;
}
