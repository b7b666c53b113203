/*
 * Shows the quests and the games of chance as two tabs and keeps their badges in step with what
 * waits for the user. OnCreate hides both views and starts the watches, and SetDailyQuestMode,
 * called before the screen opens, picks the tab. OnOpened listens to the toggle only afterwards,
 * so that first choice isn't reported as a change of tab. The first choice of a tab also asks the
 * service for the day's bonus, and the games' view waits for that answer.
 */
#include "module/app/home/games/PlayController.h"

#include "engine/base/Record.h"
#include "engine/world/World.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/QuveloPreference.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/home/cards/CardsController.h"
#include "module/app/home/games/QuestController.h"
#include "module/app/orders/AccountSync.h"

ENGINE_COMPONENT(PlayController, "PlayController", dailyToggle, luckyChanceToggle, dailyBadge,
                 luckyChanceBadge, attendanceBadge, questView, luckyChanceView)
ENGINE_CALLS(PlayController, OpenAttenance)

namespace {

const engine::AtStart install([] {
    *NativeProxyPlay::Screen = [](const bool& isDailyQuestMode) -> Popup* {
        auto* screen = TemplateFactory::Instantiate<PlayController>();
        // The tab is set while the screen is still closed; whoever asked for it opens it.
        if (screen) screen->SetDailyQuestMode(isDailyQuestMode);
        return screen;
    };
});

/// The picture behind the fortune cards is named there.
engine::Routine LoadPreferences() {
    const QuveloPreference* known = QuveloPreference::Instance();
    // A picture that is already known saves the request.
    if (known && !known->fortuneBackgroundImage.empty()) co_return;
    const engine::Json& document = co_await QuveloContentVersions::PreferncesRequest();
    if (document.IsObject()) QuveloPreference::Initialize(document);
}

}  // namespace

void PlayController::OnCreate() {
    PopupBase::OnCreate();
    questView->SetActive(false);
    luckyChanceView->SetActive(false);
    if (auto* quests = Object().GetBelow<QuestController>(true)) quests->Initialize();
    engine::Watch(
        *this,
        [] {
            // The second condition turns true by the clock alone, without any change to the user's
            // data.
            return QuveloUserInfo::Instance().hasQuestReward ||
                   QuestController::QuestRefreshTime() < engine::Date::UtcNow();
        },
        [this](bool waits) { dailyBadge->SetActive(waits); });
    engine::Watch(
        *this, [] { return QuveloUserInfo::Instance().dailyBonus > 0; },
        [this](bool waits) {
            luckyChanceBadge->SetActive(waits);
            // The service may tell of the day's wheel after the list was made.
            auto* cards = luckyChanceView->GetBelow<CardsController>();
            if (waits && cards) cards->LoadAgain();
        });
    // Has no owner, so what it loads is kept even if the screen closes meanwhile.
    engine::Dispatcher::Start(LoadPreferences());
}

void PlayController::SetDailyQuestMode(bool value) {
    dailyToggle->SetOn(value);
    luckyChanceToggle->SetOn(!value);
    questView->SetActive(value);
    // Comes after the toggles, since the routine reads the chosen tab from them when its wait is
    // over.
    engine::Dispatcher::Start(ShowLuckyChances(!value), *this);
}

engine::Routine PlayController::ShowLuckyChances(bool isShown) {
    // The flag is set before the wait, so a change of tab meanwhile sends no second request and
    // goes straight to the view.
    if (!std::exchange(isDailyBonusAsked_, true)) {
        auto loading = Loading::Create();
        co_await Quvelo::Services::QuveloServiceManager::DailyBonusRefreshRequest();
        // The tab may have changed during the wait: asked to show the games, it must leave them
        // hidden if the quests are chosen by now.
        isShown = !DailyQuestMode();
    }
    luckyChanceView->SetActive(isShown);
}

void PlayController::OnStart() {
    PopupBase::OnStart();
    AccountSync::Refresh();
    attendanceBadge->SetActive(NativeProxyAttendance::CanAttendance());
    ReportEntry(Place);
}

void PlayController::OnOpened() {
    PopupBase::OnOpened();
    dailyToggle->changed.Add(*this, [this](bool isOn) {
        SetDailyQuestMode(isOn);
        // The place is the tab that was left, while the event, read after the switch, is the one
        // entered: going to the quests reports their entry from the lucky tab.
        ReportEntry(isOn ? QuveloAnalyticsReferrer::PLACE_LUCKY_TAB
                         : QuveloAnalyticsReferrer::PLACE_QUEST_TAB);
    });
}

void PlayController::ReportEntry(const std::string& place) const {
    const char* event = DailyQuestMode() ? QuveloAnalyticsKey::EVENT_KEY_QUEST_ENTER
                                         : QuveloAnalyticsKey::EVENT_KEY_LUCKY_ENTER;
    QuveloAnalytics::CustomEvent(event, engine::Json::Object().Set("place", place));
    QuveloAnalytics::AppendEventCount(event);
}

void PlayController::OpenAttenance() {
    NativeProxyAttendance::Open([badge = attendanceBadge](bool) {
        // The screen may be gone when the answer comes, and the badge with it.
        if (badge) badge->SetActive(false);
    });
}

void PlayController::OnBackKeyDown() {
    // Not of one that closes what lies above.
    bool tellsShell = IsActive() && !NativeProxyBackKeyDownDisable;
    // May close the screen, so whether it was active is noted before.
    PopupBase::OnBackKeyDown();
    if (tellsShell) NativeProxyPlay::OnBackKeyDown();
}
