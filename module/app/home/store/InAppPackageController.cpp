/*
 * Offers a single package of currency in a popup: the day's package or one that the service picks
 * for the user. The static openers decide on a code and hand it to Show, which sets InAppCode and
 * AvailableSec before it opens the popup. OnStart runs Load, which waits for the store, fills the
 * texts and counts down to the end of the offer. Purchase keeps its routine in buying_, and the
 * countdown watches the same handle before it closes the popup. Offers that the user doesn't want
 * are kept in the phone's preferences until a date.
 */
#include "module/app/home/store/InAppPackageController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/home/cards/Card.h"
#include "module/app/home/cards/TimeLeft.h"
#include "module/app/home/store/IAPPackageCard.h"

ENGINE_COMPONENT(InAppPackageController, "InAppPackageController", headerText, titleText,
                 descriptionText, expireText, priceText, costPriceText, backgroundImage, badgeImage,
                 dontShowAgainButton, expireTimeGroup)
ENGINE_CALLS(InAppPackageController, Purchase, WeekDontShowAgain)

using engine::Date;
using engine::Routine;
using engine::RoutineOf;
using engine::TimeSpan;
using PackageType = QuveloCurrencyPackageModelBase::CurrencyPackageType;

namespace {

/// By user and package.
const engine::HeldKey hiddenUntil("{0}{1}");
// The user is part of the key, so one account that hides an offer doesn't hide it for another one
// on the same phone.
engine::Key HiddenKey(const std::string& code) {
    return hiddenUntil.Of(QuveloUserInfo::Instance().userId, code);
}

/// Elsewhere prices before a reduction aren't told.
bool KnowsPrices() {
    using enum SystemLanguage;
    constexpr SystemLanguage languages[] = {English, Korean, Japanese, Chinese, ChineseSimplified};
    return std::ranges::count(languages, QuveloRuntimeSettings::Active().DefaultLanguage()) > 0;
}

}  // namespace

// --- When it is offered ----------------------------------------------------------------------------

void InAppPackageController::SetCanShowPurchase(const std::string& code, bool canShowPurchase) {
    // True changes nothing: an offer that is hidden stays so until its date has passed.
    if (canShowPurchase) return;
    bool isTest = InAppPurchaseInitializer::IsTestMode();
    // Counted from midnight and not from the tap: hidden on the 10th at 18:00, the offer is back
    // on the 17th at 0:00.
    Date end = isTest ? Date::Now() + TimeSpan::OfSeconds(180)
                      : Date::Now().Midnight() + TimeSpan::OfDays(7);
    NativePreference::SetString(HiddenKey(code), end.Text());
}

bool InAppPackageController::CanShowPopup(const std::string& code) {
    if (code.empty()) return false;
    std::string hidden = NativePreference::GetString(HiddenKey(code));
    if (hidden.empty()) return true;
    // The format has to fit what SetCanShowPurchase writes. A text that can't be read counts as
    // not hidden, so a broken entry can't hide the offer for ever.
    auto end = Date::Read(hidden, "MM/dd/yyyy HH:mm:ss");
    return !end || Date::Now() >= *end;
}

// The first card of type IAPPackage decides alone. When it has no offer left, the answer is null,
// and later cards aren't looked at. A list that isn't there counts as an empty one.
std::shared_ptr<QuveloCurrencyPackageModel> InAppPackageController::GetVaildDayPackage() {
    for (const auto& card : Card::GetCards("IAP").value_or(Card::List())) {
        if (card->type != "IAPPackage") continue;
        auto* packages = dynamic_cast<ReferenceableCard<QuveloCurrencyPackageModel>*>(card.get());
        // A card of another class gives an empty list here, and so null below.
        auto valid = packages ? packages->FilteredReferences() : decltype(packages->references)();
        return valid.empty() ? nullptr : valid.front();
    }
    return nullptr;
}

RoutineOf<bool> InAppPackageController::OpenDayPackagePopup() {
    auto package = GetVaildDayPackage();
    if (!package || !CanShowPopup(package->code) ||
        !InAppPurchaseInitializer::CanOneDayPackagePurchase(package->code))
        co_return false;
    // No seconds are needed, as Load ends a day package at midnight.
    co_return co_await Show(package->code, 0);
}

RoutineOf<bool> InAppPackageController::OpenUserCareProductPopup() {
    std::optional<Loading::LoadingScope> loading(Loading::Create());
    bool ignoresSilent =
        !QuveloUserInfo::Instance().IsLoggedIn() || QuveloRuntimeSettings::Active().IsChina();
    auto answer =
        co_await Quvelo::Services::QuveloServiceManager::FindUserCareProduct(ignoresSilent);
    // The overlay has to go before Show, which returns only after the popup has closed.
    loading.reset();
    // A failed request is treated like an answer without an offer: nothing is shown, and the
    // caller gets false.
    auto offer = answer.isSuccess() ? answer.Value() : nullptr;
    if (!offer || offer->product.empty()) co_return false;
    co_return co_await Show(offer->product, offer->availableSec);
}

RoutineOf<bool> InAppPackageController::Show(std::string code, int64_t availableSec) {
    auto* popup = TemplateFactory::Instantiate<InAppPackageController>();
    if (!popup) co_return false;
    popup->InAppCode = code;
    popup->AvailableSec = availableSec;
    // What the popup returns is dropped: the caller learns that it was shown, not whether
    // something was bought.
    co_await popup->Open();
    co_return true;
}

// --- The offer -------------------------------------------------------------------------------------

void InAppPackageController::OnStart() {
    PopupBase::OnStart();
    engine::Dispatcher::Start(Load(), *this);
}

Routine InAppPackageController::Load() {
    {
        // The braces end the overlay as soon as the store is ready; otherwise it would last
        // through the whole countdown. On false, WaitInitialize has closed the popup already.
        auto loading = Loading::Create();
        if (!co_await InAppPurchaseInitializer::WaitInitialize(*this, {})) co_return;
    }
    const auto* package = InAppPurchaseInitializer::GetCurrencyPackage(InAppCode);
    if (!package) co_return Close();
    Present(*package);
    PackageType type = package->PackageType();
    bool isDay = type == PackageType::DayPackage;
    bool isForNewUsers =
        type == PackageType::FirstDayPackage || type == PackageType::StarterPackage;
    dontShowAgainButton->SetActive(!isForNewUsers);
    // Asked again although OpenDayPackagePopup did so: the wait above takes time, and an offer
    // from OpenUserCareProductPopup comes here without that check.
    if (isDay && !InAppPurchaseInitializer::CanOneDayPackagePurchase(InAppCode)) co_return Close();
    Date now = Date::Now();
    // An end that equals now stands for no end. A starter package opened at 12:00 with 3600
    // seconds ends at 13:00; with 0 seconds the time group stays hidden and no countdown runs.
    Date end = now;
    if (isDay) end = now.Midnight() + TimeSpan::OfDays(1);
    if (isForNewUsers) end = now + TimeSpan::OfSeconds(double(AvailableSec));
    // Without an end it stays until the user closes it.
    expireTimeGroup->SetActive(end > now);
    if (end > now) co_await CountDown(end, package->timeFormat);
}

void InAppPackageController::Present(const QuveloCurrencyPackageModel& package) {
    // The texts carry line breaks as a backslash and an n, which become real ones here. An empty
    // text hides its whole object.
    auto show = [](engine::Label& label, const std::string& text) {
        label.text = engine::Text::Replace(text, "\\n", "\n");
        label.Object().SetActive(!text.empty());
    };
    show(*headerText, package.header);
    show(*titleText, package.title);
    show(*descriptionText, package.description);
    show(*costPriceText, KnowsPrices() ? package.costPrice : "");
    // The price comes from the shell by code, not from the package, which only brings the price
    // before the reduction.
    priceText->text = InAppPurchaseInitializer::GetPrice(InAppCode);
    badgeImage->Object().SetActive(!package.badge.empty());
    TextureDownloaderExtensions::SetTextureFromUrl(*backgroundImage, package.backgroundImage,
                                                   engine::Color32());
    TextureDownloaderExtensions::SetTextureFromUrl(*badgeImage, package.badge, engine::Color32());
}

Routine InAppPackageController::CountDown(Date end, std::string format) {
    // The rest is taken from the clock in each round, so late wake-ups don't add up.
    for (TimeSpan left = end - Date::Now(); left > TimeSpan(); left = end - Date::Now()) {
        expireText->text = TimeLeftText(format, left);
        co_await engine::Seconds(1);
    }
    // Who is paying isn't disturbed.
    co_await engine::Until([this] { return buying_.Done(); });
    Close();
}

void InAppPackageController::Purchase() {
    // One purchase at a time: another tap does nothing while the first one runs. A handle that was
    // never started has to count as done, or no purchase could begin.
    if (!InAppCode.empty() && buying_.Done()) buying_ = engine::Dispatcher::Start(Buy(), *this);
}

Routine InAppPackageController::Buy() {
    auto outcome = co_await InAppPurchaser::Purchase(InAppCode);
    // The popup stays open after a failure, so the user can try again. InAppPurchaser has dealt
    // with the message.
    if (!outcome || !outcome->isSuccess) co_return;
    const auto* package = InAppPurchaseInitializer::GetCurrencyPackage(InAppCode);
    // The card of the day's package keeps what it knows in a cache, which is out of date after
    // this purchase.
    if (package && package->PackageType() == PackageType::DayPackage) IAPPackageCard::clearCache();
    Close(true);
}

void InAppPackageController::WeekDontShowAgain() {
    SetCanShowPurchase(InAppCode, false);
    Close(false);
}
