/*
 * Lets a user try colours and sells timed passes for the picker. While the panel is shown, colours
 * go out through `selectedColorChanged`, and when it is hidden the initial one is sent back. A tap
 * leads to `Buy`, which checks for a valid pass, for an unfinished order and for enough credit,
 * and asks the user. Then `Pay` runs on its own, so that it can finish without the panel. Only
 * after a payment has come through is the pass entered for the user and the tried colour chosen.
 */
#include "module/app/studio/shop/ColorPickerPurchaseController.h"

#include <algorithm>
#include <optional>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/home/store/InAppPackageController.h"
#include "module/app/home/store/NotEnoughCoinController.h"
#include "module/app/orders/Payment.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ResultOf.h"
#include "module/app/studio/shop/ShopColorController.h"

ENGINE_COMPONENT(ColorPickerPurchaseController, "ColorPickerPurchaseController", colorPicker,
                 buttonsPanel, dayTexts, prices, initColor, place)
ENGINE_CALLS(ColorPickerPurchaseController, PurchaseColorPicker1, PurchaseColorPicker7,
             PurchaseColorPicker30)

namespace Service = Quvelo::Services::QuveloServiceManager;

namespace {

// Labels and price boxes are matched to these by position: `prices[1]` belongs to 7 days.
constexpr int lengths[] = {1, 7, 30};

std::string IdOf(int days) { return "COLOR_" + std::to_string(days); }
// Has to name the same passes as `lengths`; one that is missing here gets no price and isn't found
// among the user's passes.
const std::vector<std::string> passes = {IdOf(1), IdOf(7), IdOf(30)};

/// The length of one that may be paid already.
std::optional<int> OpenPass() {
    // With several open, the shortest is returned, as `lengths` goes upwards.
    for (int length : lengths) {
        if (Orders::MayBePaid(IdOf(length))) return length;
    }
    return std::nullopt;
}

// A single day is told as 24 hours, the others as a number of days.
std::string TextOf(int days) {
    return days == 1 ? Localization::Get("SHOP_COLOR_PICKER_HOUR", 24)
                     : Localization::Get("SHOP_COLOR_PICKER_DATE", days);
}

// By the service's error code. The texts are looked up at each call, and 33205 and 33207 share
// one.
std::map<std::string, std::string> Reasons() {
    constexpr std::pair<const char*, const char*> rows[] = {
        {"33101", "DISABLE_GOODS"},     {"33204", "PAYMENT_INSUFFICIENT"},
        {"33205", "USER_MAX_QUANTITY"}, {"33206", "END_OF_SALES_ITEM"},
        {"33207", "USER_MAX_QUANTITY"}, {"37012", "FEED_SERVER_ALERT_NOT_ALLOWED"}};
    std::map<std::string, std::string> texts;
    for (auto [code, key] : rows) texts[code] = Localization::Get(key);
    return texts;
}

}  // namespace

// --- Trying ----------------------------------------------------------------------------------------

void ColorPickerPurchaseController::OnCreate() {
    colorPicker->selectedColorChanged.Add(*this, [this](const engine::Color& color) {
        if (Active()) selectedColorChanged.Raise(color);
    });
}

void ColorPickerPurchaseController::OnEnable() {
    colorPicker->SetColor(initColor);
    // Copes with a layout that has fewer or more labels than there are passes.
    for (size_t i = 0; i < std::min(dayTexts.size(), std::size(lengths)); ++i)
        dayTexts[i]->text = TextOf(lengths[i]);
    Start(ShowPrices());
    if (buttonsPanel) buttonsPanel->SetActive(false);
    if (!QuveloUserInfo::Instance().IsLoggedIn()) Start(AskToRegister());
}

engine::Routine ColorPickerPurchaseController::ShowPrices() {
    auto found = co_await QuveloContentsExtention::FindContentAsync(passes);
    // When the catalogue can't be had the list is empty, and no price box is switched on.
    for (const QuveloContent& pass : found.ValueOr({})) {
        for (size_t i = 0; i < std::min(prices.size(), std::size(lengths)); ++i) {
            // Matched by id, so the order in which the catalogue answers doesn't matter.
            if (pass.id != IdOf(lengths[i])) continue;
            prices[i]->Object().SetActive(true);
            prices[i]->SetPrice(pass.price, pass.isVokk);
        }
    }
}

void ColorPickerPurchaseController::OnDisable() {
    // Undoes the trial for whoever listens. It is raised directly, so it doesn't depend on the
    // `Active()` check in `OnCreate`.
    selectedColorChanged.Raise(initColor);
    if (buttonsPanel) buttonsPanel->SetActive(true);
}

engine::Routine ColorPickerPurchaseController::AskToRegister() {
    // One frame later, so that the panels aren't closed while `OnEnable` is still running.
    co_await engine::NextFrame{};
    auto* colors = Object().GetAbove<ShopColorController>();
    // Outside China a guest is led to registration and the panel closes. In China the guest may go
    // on, and it closes only when the question is declined.
    if (QuveloRuntimeSettings::Active().region != QuveloRuntimeSettings::ServiceRegion::China) {
        RegistrationRecommendController::OpenDefault("", "colorpicker", true);
        if (colors) colors->CloseColorPanels();
        co_return;
    }
    bool goesOn =
        co_await MessageBox::Ask("稍等！", "登录后购买金币更加安全哦！\n您是否要继续购买？",
                                 Localization::OK(), Localization::Cancel());
    if (!goesOn && colors) colors->CloseColorPanels();
}

// --- Buying ----------------------------------------------------------------------------------------

engine::RoutineOf<std::vector<QuveloContent>> ColorPickerPurchaseController::HavingColorPickers() {
    auto found = co_await QuveloContentsExtention::FindContentAsync(passes);
    std::vector<QuveloContent> valid = found.ValueOr({});
    // A pass that ends at this very moment is already out.
    std::erase_if(valid, [](const QuveloContent& pass) {
        return !pass.hasItem() || pass.ExpiringDate() <= engine::Time::UtcMs();
    });
    co_return valid;
}

void ColorPickerPurchaseController::Purchase(int days) {
    // Taps are ignored while `Buy` runs. `Pay` is not part of `buying_`, so a tap during a payment
    // gets through and meets the open order in `Buy`.
    if (buying_.Done()) buying_ = engine::Dispatcher::Start(Buy(*this, days));
}

engine::RoutineOf<bool> ColorPickerPurchaseController::LeadToCredit(float price) {
    // Reads the credit anew each time, since the popups below may change it.
    auto isShort = [price] { return price > float(QuveloUserInfo::Instance().vokk); };
    if (isShort()) {
        const QuveloUserInfo& user = QuveloUserInfo::Instance();
        bool needsCare = !user.isPaidUser || user.is1stDayPackAvailable;
        bool wasOffered = needsCare && co_await InAppPackageController::OpenUserCareProductPopup();
        if (!wasOffered) co_await InAppPackageController::OpenDayPackagePopup();
    }
    // With a price of 30 and a credit of 20 the popups open; if the user then has 30, nothing is
    // short any more and buying goes on. Otherwise the result is true and `Buy` stops.
    if (!isShort()) co_return false;
    auto* page = PopupExtensions::OpenPopuphPage<NotEnoughCoinController>(nullptr, false);
    if (page) {
        page->Place = "colorPicker";
        page->isCoin = false;
    }
    co_return true;
}

engine::RoutineOf<bool> ColorPickerPurchaseController::HasPass() {
    const bool hasPass = !(co_await HavingColorPickers()).empty();
    if (hasPass) Toast::Show(Toast::Type::Warning, Localization::Get("TOAST_EXIST_PURCHASE"));
    co_return hasPass;
}

engine::Routine ColorPickerPurchaseController::Buy(Self self, int days) {
    if (co_await HasPass()) co_return;
    // One can have only one: while nobody knows of it, no other one is sold, and this tap waits for it.
    const std::optional<int> open = OpenPass();
    // The open order decides, not the button: a tap on 30 days while the 7-day pass is open goes
    // on with 7.
    days = open.value_or(days);
    auto pass = co_await QuveloContentsExtention::FindContentAsync(IdOf(days));
    if (!pass) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK_OCCURED"));
        co_return;
    }
    // No question and no look at the credit here, as this one may be paid already.
    if (open) {
        // Unless its end was told meanwhile.
        if (self && Orders::MayBePaid(pass->id))
            engine::Dispatcher::Start(Pay(self, *pass, days, self->place));
        co_return;
    }
    if (co_await LeadToCredit(pass->price)) co_return;
    std::string question =
        Localization::Get("SHOP_COLOR_PICKER_PRICE", TextOf(days),
                          engine::Format("{0:#,0}", pass->price), QuveloUserInfo::Instance().vokk);
    bool isAgreed = co_await MessageBox::AskToPay(Localization::Get("SHOP_COLOR_PICKER"), question,
                                                  Localization::Get("COMMON_CONFIRM"));
    // Another device may have bought one.
    if (!isAgreed || co_await HasPass()) co_return;
    // An order may have been opened while the question was shown. Starting over takes the branch
    // for open ones instead of selling a second pass.
    if (OpenPass()) co_return co_await Buy(self, days);
    // Not waited for: who taps once more while nobody answers is told so.
    if (self) engine::Dispatcher::Start(Pay(self, *pass, days, self->place));
}

engine::Routine ColorPickerPurchaseController::Pay(Self self, QuveloContent pass, int days,
                                                   std::string place) {
    auto paid =
        co_await Payment::Make({.items = {{pass.id, {{"itemCode", pass.id}, {"qty", 1}}, true}}});
    if (paid.end == Orders::End::Refused)
        co_return Service::ShowErrorCodeToast(paid.answer, Reasons());
    // If everything was there before and the account shows a valid pass, `HasPass` tells the user,
    // and it isn't entered a second time.
    if (paid.end != Orders::End::Come || (paid.hadAll && co_await HasPass())) co_return;
    Own(pass, days, place);
    // The panel may be gone by now; the pass has been entered regardless.
    if (self) self->Keep();
}

void ColorPickerPurchaseController::Own(const QuveloContent& pass, int days,
                                        const std::string& place) {
    using Mode = QuveloRuntimeSettings::RuntimeServiceMode;
    constexpr int64_t minute = 60'000;
    bool isTest = QuveloRuntimeSettings::Active().runtimeMode == Mode::INHOUSE;
    // In the in-house mode a day lasts a minute, so 7 days are 420,000 ms instead of 604,800,000.
    // It has to be 64 bits wide: 30 days are 2,592,000,000 ms, too much for a 32-bit `int`.
    int64_t length = days * (isTest ? minute : 24 * 60 * minute);
    const auto* known = QuveloAccountUser::GetMyItem(pass.id);
    // Unless the account has told it after a lost answer.
    if (!known || known->expiringDate <= engine::Time::UtcMs())
        QuveloAccountUser::UpdateMyItemWithExpiringDate(pass.id, engine::Time::UtcMs() + length);
    Toast::Show(Toast::Type::Success, Localization::Get("SHOP_MSG_COMPLETE"));
    Service::ActionRequestAsync({Quvelo::Services::QuestCode::C_005});
    engine::Json data;
    data.Set("id", pass.id).Set("place", place);
    QuveloAnalytics::CustomEvent("color_picker_purchase_complete", data);
    QuveloAnalytics::AppendEventCount("color_picker_purchase_complete");
}

void ColorPickerPurchaseController::Keep() {
    auto* colors = Object().GetAbove<ShopColorController>();
    // If the panel was closed during the payment, no colour is chosen for the user.
    if (!colors || !Active()) return;
    // Read before closing, and set again after it: `OnDisable` raises `initColor`, which would
    // otherwise replace the tried colour.
    engine::Color tried = colorPicker->Color();
    colors->CloseColorPanels();
    colors->SetSelectedColor(tried);
    colors->OpenColorPicker();
}
