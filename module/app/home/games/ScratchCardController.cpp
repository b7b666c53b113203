/*
 * Loads one scratch game, lets the user open it, has the service play it, and tells what was won
 * before closing. The game comes with its outcome, so opening a field or card just reveals what
 * the loaded lists hold. Commit moves play_ from None to Asked, and RunCommit writes the answer
 * back. ShowPrize and ShowBonus pass through MayTell, which waits for that answer and for the
 * other's popup. A game of picked cards without a prize can offer one more pick, for which
 * OnceMore resets the flags so that the same path runs a second time.
 */
#include "module/app/home/games/ScratchCardController.h"

#include <algorithm>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Key.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/AskUntilAnswered.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/CurrencyRewardController.h"
#include "module/app/home/games/RewardController.h"
#include "module/app/orders/Gift.h"
#include "module/app/popup/MessageBox.h"

ENGINE_COMPONENT(ScratchCardController, "ScratchCardController", plainPanel, mainCard, mainCover,
                 mainBackground, bonusCard, bonusCover, bonusAmount, pickPanel, pickBackground,
                 headerImage, leftText, autoOpenButton, autoOpenPrice, navigationBar, buttons, rows)
ENGINE_CALLS(ScratchCardController, AutoScratchOpen)

using engine::Routine;
using engine::RoutineOf;
using namespace Quvelo::Services;

namespace {

// An empty list is caught first, as there is no valid index to draw from it. The empty text that
// comes back makes ShowPicture leave the graphic as it is.
std::string AnyOf(const std::vector<std::string>& urls) {
    return urls.empty() ? "" : urls[size_t(engine::Random::Range(0, int(urls.size())))];
}

/// What isn't there leaves what stands there.
void ShowPicture(engine::Graphic& graphic, const std::string& url) {
    if (url.empty()) return;
    graphic.Object().SetActive(true);
    TextureDownloaderExtensions::SetTextureFromUrl(graphic, url, engine::Color32());
}

/// What stands there covers the field until the picture has come: nobody may see the end first.
Routine ShowCover(engine::Ref<engine::Picture> cover, std::string url) {
    if (url.empty()) co_return;
    const auto plain = TextureDownloaderExtensions::DefaultPlaceholder();
    auto shown = co_await TextureDownloaderExtensions::SetTextureFromUrl(*cover, url, plain);
    // The cover may have gone during the wait, and getting the placeholder back means that no
    // picture came. In both cases the colours stay untouched, so the field remains covered.
    if (!cover || !shown || *shown == plain) co_return;
    cover->color = {1, 1, 1, 1};
    cover->bottomColor = {};
}

// Adds to what the sum holds already, so several rewards can be gathered by repeated calls.
// Rewards that are neither coins nor vokks leave it unchanged.
void Add(Credits& sum, const ScratchReward& reward) {
    if (reward.RewardType() == RewardType::COIN) sum.coin += reward.rewardCount;
    if (reward.RewardType() == RewardType::VOKK) sum.vokk += reward.rewardCount;
}

using Rewards = std::vector<RewardController::Reward>;

// Doesn't ask whether the game was won, so callers have to check isWinner first. Currency gives
// one entry with its amount, items give one entry apiece, and an unknown type gives an empty list.
Rewards PrizeOf(const ScratchGame& game) {
    switch (game.RewardType()) {
        case RewardType::COIN:
            return {{.type = RewardType::COIN,
                     .count = game.rewardCount,
                     .message = "SCRATCH_CONGRAT_COIN_GOT"}};
        case RewardType::VOKK:
            return {{.type = RewardType::VOKK,
                     .count = game.rewardCount,
                     .message = "SCRATCH_CONGRAT_VOKK_GOT"}};
        case RewardType::ITEM: break;
        default: return {};
    }
    Rewards rewards;
    for (const ScratchGame::RewardItem& item : game.rewardItems) {
        rewards.push_back({.type = RewardType::ITEM,
                           .item = item.code,
                           .thumbnail = item.thumbnail,
                           .message = "SCRATCH_CONGRAT_ITEM_GOT"});
    }
    return rewards;
}

/// What other cards held; together with the prize where that is the same currency.
void AddBonus(Rewards& prizes, Credits bonus) {
    const RewardController::Reward all[] = {
        {.type = RewardType::COIN, .count = bonus.coin, .message = "SCRATCH_CONGRAT_COIN_GOT"},
        {.type = RewardType::VOKK, .count = bonus.vokk, .message = "SCRATCH_CONGRAT_VOKK_GOT"}};
    for (const RewardController::Reward& more : all) {
        if (more.count <= 0) continue;
        // Searched again for each currency, because the push_back below may invalidate earlier
        // iterators. With a prize of 700 coins and a bonus of 30, the coin entry is found and
        // becomes 730; with an item prize, a separate entry of 30 coins is added.
        auto same = std::ranges::find(prizes, more.type, &RewardController::Reward::type);
        if (same == prizes.end()) {
            prizes.push_back(more);
        } else {
            same->count += more.count;
        }
    }
}

/// It has two fields that are rubbed off, in place of cards that are picked.
bool IsPlain(const QuveloScratchModel& game) {
    // Tests for the two card layouts and not for the field types, so a type that isn't known is
    // shown as two fields too.
    const ScratchType type = game.ScratchType();
    return type != ScratchType::Horizontal4X3 && type != ScratchType::Zigzag4X3;
}

/// What the other field held, or other cards; one more card has its own.
Credits BonusOf(const QuveloScratchModel& game, bool isOnceMore) {
    Credits won;
    if (isOnceMore) {
        // The rewards of the first round were told before one more was offered, so they are left
        // out here. A further pick that isn't a bonus gives an empty sum.
        const bool isBonus = game.onceMoreChange.ResultType() == ScratchResultCase::Bonus;
        if (isBonus) Add(won, game.onceMoreChange);
        return won;
    }
    const auto count = std::ranges::count(game.mainGame.resultCase, ScratchResultCase::Bonus,
                                          ReadOrUnknown<ScratchResultCase>);
    auto rewards = std::span(game.bonusGame.rewardCase);
    // For picked cards a reward counts just when a bonus result belongs to it: with the results
    // loser, bonus, winner the count is 1 and the first reward is taken. The minimum matters
    // because first() must not go past the end when there are more bonus results than rewards. Two
    // fields take the whole list.
    if (!IsPlain(game)) rewards = rewards.first(std::min(size_t(count), rewards.size()));
    for (const ScratchReward& reward : rewards) Add(won, reward);
    return won;
}

}  // namespace

// --- Getting ready ---------------------------------------------------------------------------------

void ScratchCardController::OnStart() {
    PopupBase::OnStart();
    status_.emplace("scratch");
    AccountSync::Refresh();
    // Both panels stay hidden until Load knows the game's type and has filled the right one.
    plainPanel->SetActive(false);
    pickPanel->SetActive(false);
    engine::Dispatcher::Start(Load(), *this);
}

Routine ScratchCardController::Load() {
    auto loading = Loading::Create();
    auto answer = co_await QuveloServiceManager::GetScratchCard(scratchCardId);
    auto value = answer.isSuccess() ? answer.Value() : nullptr;
    // A successful answer can still lack the game, as "{}" does. The model alone wouldn't show
    // that, so the JSON is asked for the object as well.
    if (!value || !answer.Json()["scratch"].IsObject()) {
        Toast::Show(Toast::Type::Error, Localization::Get("COMMON_ERROR_NETWORK"));
        co_return Close();
    }
    // Held by a shared pointer, because RunCommit keeps using the game after the popup is gone.
    game_ = std::make_shared<QuveloScratchModel>(value->scratch);
    IsPlain(*game_) ? ShowFields() : ShowCards();
}

void ScratchCardController::ShowFields() {
    const ScratchGame& main = game_->mainGame;
    engine::Dispatcher::Start(ShowCover(mainCover, main.scratchImage), *this);
    engine::Dispatcher::Start(ShowCover(bonusCover, game_->bonusGame.scratchImage), *this);
    // The picture under the cover is picked by the outcome, which is known before anything is
    // rubbed off.
    ShowPicture(*mainBackground, AnyOf(game_->isWinner ? main.winnerImages : main.loserImages));
    const auto& bonus = game_->bonusGame.rewardCase;
    bonusAmount->text = engine::Format("{0:#,0}", bonus.empty() ? 0 : bonus[0].rewardCount);
    // Either field may be rubbed first, so both starts lead to Commit; it ignores the second one.
    for (const auto& card : {mainCard, bonusCard})
        card->OnScratchStart.Add(*this, [this] { Commit(); });
    // The fields finish independently and in any order. EndMain and ShowBonus each set their own
    // flag, and TryClose waits for both.
    mainCard->OnScratchComplete.Add(*this, [this] { EndMain(); });
    bonusCard->OnScratchComplete.Add(*this,
                                     [this] { engine::Dispatcher::Start(ShowBonus(), *this); });
    plainPanel->SetActive(true);
}

void ScratchCardController::ShowCards() {
    ShowPicture(*pickBackground, game_->backgroundImage);
    ShowPicture(*headerImage, game_->headerImage);
    if (auto color = engine::Color::Parse(game_->safeAreaColor)) navigationBar->color = *color;
    for (const auto& button : buttons) {
        // Drawn anew for each button, so cards can differ when the game names several pictures.
        // Which of the two is shown is settled in RunPick, by the order of picking and not by the
        // card's place.
        button->loserImageUrl = AnyOf(game_->mainGame.loserImages);
        button->winnerImageUrl = AnyOf(game_->mainGame.winnerImages);
        ShowPicture(*button->coverImage, game_->mainGame.scratchImage);
        button->button->clicked.Add(*this, [this, button] { Pick(*button); });
    }
    if (game_->ScratchType() == ScratchType::Zigzag4X3) {
        constexpr float shift = 29;
        // Even rows move left and odd ones right: row 0 goes by -29 and row 1 by 29, which sets
        // neighbours 58 apart.
        for (size_t i = 0; i < rows.size(); ++i) {
            auto* rect = engine::UiRect::Find(*rows[i]);
            rect->SetPosition(rect->Position() + engine::Vector2(i % 2 == 0 ? -shift : shift, 0));
        }
    }
    // Watches the list that RunPick takes from, so the text follows each pick and rises again when
    // OnceMore adds a result.
    engine::Watch(
        *leftText, [game = game_] { return game->mainGame.ResultCase().size(); },
        [this](size_t left) { leftText->text = Localization::Get("SCRATCH_GOT_A_LEFT", left); });
    autoOpenPrice->text = engine::Format("{0:#,0}", game_->autoOpenCoin);
    autoOpenPrice->Object().Parent()->SetActive(game_->autoOpenCoin > 0);
    pickPanel->SetActive(true);
}

// --- Playing ---------------------------------------------------------------------------------------

void ScratchCardController::Commit() {
    // Makes repeated calls harmless: a second field, or EndPicks after a paid further pick, finds
    // play_ changed and sends nothing. OnceMore sets it back to None to allow one more play.
    if (play_ != Play::None) return;
    play_ = Play::Asked;
    // Taken before the request goes out, since ShowPrize later needs the balances as they were
    // before the play.
    before_ = Credits::Now();
    hold_.emplace(before_);
    // Started without the popup as owner, unlike the other routines here, and given its own copies
    // of what it needs. Bound to the popup, it could end with it and leave a played card untold.
    engine::Dispatcher::Start(RunCommit(*this, game_, isAutoOpen_, isOnceMore_, onPlayed));
}

namespace {

// The order needs just a word on how the call went, but PayOnceMore needs the error code too. The
// shared answer carries it out.
RoutineOf<Orders::Word> SendOnceMore(std::string code,
                                     std::shared_ptr<QuveloServiceRequestBase> answer) {
    *answer = co_await QuveloServiceManager::ScratchOnceMoreOffRequest(code);
    co_return Orders::WordOf(*answer);
}

struct Played {
    Orders::End end = Orders::End::Open;
    /// Why the service refuses it.
    std::string code = {};
};

/// The service plays each card once: one that rests was played by the call whose answer was lost.
RoutineOf<Played> PlayCard(std::string code, bool isAutoOpen) {
    const Gift play{
        .name = "scratch " + code,
        .wasGiven = [](const std::string& why) { return why == "31108" || why == "31109"; },
        .covers = false};
    auto played = co_await play.Take(
        [code, isAutoOpen] { return QuveloServiceManager::ScratchOff(code, isAutoOpen); });
    co_return Played{played.end, played.answer.ErrorCode()};
}

const engine::HeldKey onceMore("once more {0}");

/// One more field is paid for, and known before it is turned: so are the balances.
RoutineOf<Played> PayOnceMore(std::shared_ptr<QuveloScratchModel> game) {
    // Works out how far the balances must move if the payment goes through. A price of 300 and a
    // prize of 700 coins give a change of 400 coins; a price of 1500 with a bonus of 30 gives
    // -1470.
    const ScratchGame& main = game->mainGame;
    const bool isCoins = main.RewardType() == RewardType::COIN;
    const bool isVokks = main.RewardType() == RewardType::VOKK;
    Credits change{.coin = -game->onceMoreCoin};
    if (game->onceMoreChange.ResultType() == ScratchResultCase::Bonus)
        Add(change, game->onceMoreChange);
    // OnceMore has overwritten isWinner with the new result, so this speaks of the further pick
    // and not of the first round. An item prize moves neither balance, which leaves just the
    // price.
    if (game->isWinner) {
        change.coin += isCoins ? main.rewardCount : 0;
        change.vokk += isVokks ? main.rewardCount : 0;
    }
    auto answer = std::make_shared<QuveloServiceRequestBase>();
    Orders::One order{.before = AccountSync::CreditsOf,
                      .look = AccountSync::ChangedBy(change.coin, change.vokk)};
    // The key contains the game's code, as in "once more g1", so that orders for different games
    // are kept apart.
    order.things.Set(onceMore.Of(game->code).Text(), nullptr);
    order.make = [code = game->code, answer](const auto&) { return SendOnceMore(code, answer); };
    const Orders::End end = co_await Orders::Make(std::move(order));
    // The order can end before anything was sent. The answer is then still the empty one made
    // above, which is why it is created up front.
    co_return Played{end, answer->ErrorCode()};
}

}  // namespace

/// Goes on without the screen: what the card holds is the user's once the service has played it.
Routine ScratchCardController::RunCommit(Self self, std::shared_ptr<QuveloScratchModel> game,
                                         bool isAutoOpen, bool isOnceMore,
                                         std::function<void()> onPlayed) {
    const Played played =
        co_await (isOnceMore ? PayOnceMore(game) : PlayCard(game->code, isAutoOpen));
    const bool isPlayed = played.end == Orders::End::Come;
    if (played.end == Orders::End::Refused) ShowError(played.code);
    if (isPlayed && onPlayed) onPlayed();
    if (self && !self->IsClosing()) {
        // One more that isn't paid for can be tapped again.
        const bool rests = isOnceMore && played.end != Orders::End::Refused;
        // A first play without a clear answer counts as Refused here, so the popup closes without
        // telling a prize. For a further pick the same end gives None, and a later tap may commit
        // again.
        self->play_ = isPlayed ? Play::Accepted : rests ? Play::None : Play::Refused;
    } else if (isPlayed) {
        // Reached when the user left while play_ was still Asked. OnLeave tells nothing in that
        // state, so the winnings are told either there or here, not in both.
        auto held = game->isWinner ? PrizeOf(game->mainGame) : Rewards();
        AddBonus(held, BonusOf(*game, isOnceMore));
        RewardController::Tell(held);
    }
}

void ScratchCardController::OnLeave() {
    if (play_ == Play::Accepted) {
        // Gathers just what no popup has told yet. Someone who leaves after the prize but before
        // the bonus field was told hears of the bonus alone.
        auto untold = game_->isWinner && !isPrizeTold_ ? PrizeOf(game_->mainGame) : Rewards();
        if (!isBonusTold_) AddBonus(untold, BonusOf(*game_, isOnceMore_));
        RewardController::Tell(untold);
        // Keeps OnDestroy from keeping the same items a second time.
        isPrizeTold_ = true;
    }
    PopupBase::OnLeave();
}

// Catches a popup that is destroyed without passing through OnLeave or ShowPrize, both of which
// set isPrizeTold_.
void ScratchCardController::OnDestroy() {
    // Who doesn't play it to its end has what it holds all the same.
    if (play_ == Play::Accepted && game_->isWinner && !isPrizeTold_)
        RewardController::KeepItems(PrizeOf(game_->mainGame));
    PopupBase::OnDestroy();
}

void ScratchCardController::ShowError(const std::string& code) {
    const std::map<std::string, const char*> texts = {{"31107", "PAYMENT_INSUFFICIENT"},
                                                      {"31108", "SCRATCH_ALERT_READY"},
                                                      {"31109", "SCRATCH_ALERT_READY"}};
    auto known = texts.find(code);
    std::string text =
        Localization::Get(known == texts.end() ? "FEED_ALERT_ERROR_OCCURED" : known->second);
    // An unknown code is added to the general text, so "123" would end it with " (123)". Without a
    // code the text stands alone.
    if (known == texts.end() && !code.empty()) text += " (" + code + ")";
    Toast::Show(Toast::Type::Error, text);
}

void ScratchCardController::EndMain() {
    if (game_->isWinner) {
        engine::Dispatcher::Start(ShowPrize(), *this);
    } else {
        // Without a prize there is nothing to tell for the main field, so after half a second it
        // counts as done. The popup still stays until the bonus field is done.
        engine::After(*this, 0.5, [this] {
            isMainDone_ = true;
            TryClose();
        });
    }
}

/// Once the service has answered, which may find both fields open: then one after the other. False when it has refused,
/// or the user has left and knows it.
engine::RoutineOf<bool> ScratchCardController::MayTell() {
    co_await engine::Until([this] { return play_ != Play::Asked && !isTelling_; });
    if (IsClosing()) co_return false;
    hold_.reset();
    // Set right after the wait, with no suspension in between, so two routines waiting together
    // can't both pass. Whoever gets true must clear it again, or the other one waits forever.
    isTelling_ = play_ != Play::Refused;
    if (!isTelling_) Close();
    co_return isTelling_;
}

Routine ScratchCardController::ShowPrize() {
    if (!co_await MayTell()) co_return;
    // Set before the popup appears, so that leaving while it is open doesn't tell the prize again.
    isPrizeTold_ = true;
    auto prizes = PrizeOf(game_->mainGame);
    // Before one more was picked they were told already.
    if (!IsPlain(*game_) && !isOnceMore_) AddBonus(prizes, BonusOf(*game_, false));
    // For picked cards the bonus was told along with the prize just now. With two fields the flag
    // keeps its value, because ShowBonus tells that one by itself.
    isBonusTold_ = isBonusTold_ || !IsPlain(*game_);
    co_await RewardController::Show(std::move(prizes), before_);
    isTelling_ = false;
    isMainDone_ = true;
    TryClose();
}

void ScratchCardController::TryClose() {
    // Picked cards have no separate bonus field, so isMainDone_ is enough for them.
    if (!isMainDone_ || (IsPlain(*game_) && !isBonusDone_)) return;
    if (play_ != Play::Refused) Report();
    Close(play_ != Play::Refused);
}

// --- Cards that are picked -------------------------------------------------------------------------

void ScratchCardController::Lock(bool isLocked) const {
    // Unlocking leaves opened cards disabled, so that after OnceMore just the closed ones can be
    // tapped.
    for (const auto& button : buttons)
        button->button->interactable = !isLocked && !button->IsOpened();
}

void ScratchCardController::Pick(ScratchButton& button) {
    autoOpenButton->SetActive(false);
    // Quick fingers turn several at once, but no other one while one more is paid for or all turn by themselves.
    if ((isOnceMore_ || isAutoOpen_) && !pick_.Done()) return;
    // Holds the latest pick alone; earlier ones may still be turning. AutoScratchOpen looks at the
    // same handle before it starts.
    pick_ = engine::Dispatcher::Start(RunPick(button), *this);
}

Routine ScratchCardController::RunPick(engine::Ref<ScratchButton> button) {
    auto& results = game_->mainGame.ResultCase();
    // A tap on an opened card, or one after the results have run out, must not take anything from
    // the lists.
    if (results.empty() || button->IsOpened()) co_return;
    if (isOnceMore_ && !co_await CommitOnceMore()) co_return;
    // Taken off before the animation is awaited, so that a second pick made meanwhile gets the
    // next result and not the same one.
    Result result = results.front();
    results.pop_front();
    // Decided before the wait as well. Asked afterwards, several picks could find the list empty
    // and each run EndPicks.
    bool isLast = results.empty();
    ScratchReward bonus;
    auto& rewards = game_->bonusGame.RewardCase();
    if (result == Result::Bonus && !rewards.empty()) {
        bonus = rewards.front();
        rewards.pop_front();
    }
    co_await button->PlayAnimation(result, bonus);
    if (isLast) co_await EndPicks(result);
}

Routine ScratchCardController::EndPicks(Result last) {
    Lock(true);
    // Picked cards are committed here, after the last one has turned. For a further pick this does
    // nothing, because CommitOnceMore has had it accepted already.
    Commit();
    co_await engine::Seconds(1);
    if (IsClosing()) co_return;
    isMainDone_ = true;
    if (game_->isWinner) {
        engine::Dispatcher::Start(ShowPrize(), *this);
    } else if (isOnceMore_ && last != Result::Bonus) {
        // The further pick brought neither prize nor bonus and can't be offered twice, so a
        // message ends the game.
        co_await MessageBox::Ask(Localization::Get("SCRATCH_RESULT"),
                                 Localization::Get("SCRATCH_TRY_LATER_TXT"), Localization::OK());
        TryClose();
    } else {
        // Also taken when the first round held no bonus at all, because this popup is where one
        // more pick is offered.
        engine::Dispatcher::Start(ShowBonus(), *this);
    }
}

void ScratchCardController::AutoScratchOpen() {
    if (!pick_.Done()) return;
    // Just a check against the known balance; no coins are taken here. The wish to open all
    // travels with the play through isAutoOpen_.
    if (QuveloUserInfo::Instance().coin < game_->autoOpenCoin) {
        Toast::Show(Toast::Type::Error, Localization::Get("PAYMENT_INSUFFICIENT"));
        return;
    }
    isAutoOpen_ = true;
    autoOpenButton->SetActive(false);
    pick_ = engine::Dispatcher::Start(RunAuto(), *this);
}

Routine ScratchCardController::RunAuto() {
    Lock(true);
    std::vector<engine::Ref<ScratchButton>> left = buttons;
    // There can be fewer results than cards, so the loop ends with whichever runs out first.
    while (!left.empty() && !game_->mainGame.ResultCase().empty()) {
        auto next = left.begin() + engine::Random::Range(0, int(left.size()));
        // Copied before the erase, which invalidates the iterator.
        engine::Ref<ScratchButton> button = *next;
        left.erase(next);
        co_await RunPick(button);
        co_await engine::Seconds(0.2);
    }
}

// --- The bonus, and one more pick ------------------------------------------------------------------

Routine ScratchCardController::ShowBonus() {
    if (!co_await MayTell()) co_return;
    isBonusTold_ = true;
    const bool offersMore = !IsPlain(*game_) && !game_->isWinner && !isOnceMore_;
    // Runs again when OnceMore got no answer, so the user sees the same offer. A true result means
    // the round was reset or the popup is closing, and the lines below must not run then.
    while (co_await CurrencyRewardController::Ask(BonusOf(*game_, isOnceMore_), game_->onceMoreCoin,
                                                  offersMore)) {
        if (co_await OnceMore()) co_return;
    }
    isTelling_ = false;
    isBonusDone_ = true;
    TryClose();
}

/// False when nobody has answered: it costs nothing yet, and may be asked for again.
RoutineOf<bool> ScratchCardController::OnceMore() {
    auto loading = Loading::Create();
    auto answer = co_await QuveloServiceManager::ScratchOnceMoreRequest(game_->code);
    if (!answer.isSuccess()) {
        ShowError(answer.ErrorCode());
        // Just a missing answer leads back to the offer; a real refusal closes the popup.
        if (IsUnanswered(answer)) co_return false;
        Close();
        co_return true;
    }
    isTelling_ = false;
    const engine::Json& change = answer.Json()["scratch"];
    if (change.IsObject()) game_->onceMoreChange = engine::FromJson<ScratchReward>(change);
    // From here on the game counts as a new round: the flags are cleared, Commit is allowed again,
    // and isWinner takes the new result. isPrizeTold_ needs no reset, since one more is offered
    // just to those without a prize.
    isOnceMore_ = true;
    isBonusTold_ = false;
    isMainDone_ = false;
    play_ = Play::None;
    Result result = game_->onceMoreChange.ResultType();
    game_->isWinner = result == Result::Winner;
    if (result != Result::Unknown) game_->mainGame.ResultCase().push_back(result);
    // RunPick takes a bonus reward from this list, so the new one has to be there before the card
    // is tapped.
    if (result == Result::Bonus) game_->bonusGame.RewardCase().push_back(game_->onceMoreChange);
    Lock(false);
    co_return true;
}

/// Paid before the card is turned; until then it stays closed.
engine::RoutineOf<bool> ScratchCardController::CommitOnceMore() {
    Commit();
    co_await engine::Until([this] { return play_ != Play::Asked; });
    if (play_ == Play::Accepted) co_return true;
    // Let go when nothing was paid; the next Commit takes a fresh snapshot and hold.
    hold_.reset();
    if (play_ == Play::Refused) Close();
    co_return false;
}

// --- Statistics ------------------------------------------------------------------------------------

void ScratchCardController::Report() const {
    const ScratchGame& main = game_->mainGame;
    engine::Json data = engine::Json::Object();
    data.Set("id", game_->code).Set("isWinner", game_->isWinner);
    if (game_->isWinner) {
        bool isItem = main.RewardType() == RewardType::ITEM;
        // For items the amount is their number, for currency the reward itself: 700 coins are
        // reported as 700 with the type "coin".
        int32_t amount = isItem ? int32_t(main.rewardItems.size()) : main.rewardCount;
        if (amount > 0) data.Set("amount", amount);
        data.Set("rewardType", engine::Text::Lower(engine::EnumName(main.RewardType())));
        engine::Json codes = engine::Json::List();
        for (const auto& item : main.rewardItems) codes.Add(item.code);
        if (isItem && codes.Size() > 0) data.Set("rewardItems", codes);
    }
    Credits bonus;
    for (const ScratchReward& reward : game_->bonusGame.rewardCase) Add(bonus, reward);
    if (isOnceMore_ && game_->onceMoreChange.ResultType() == Result::Bonus)
        Add(bonus, game_->onceMoreChange);
    // Amounts of zero are left out of the event and not sent as 0.
    if (bonus.coin > 0) data.Set("bonusRewardCoin", bonus.coin);
    if (bonus.vokk > 0) data.Set("bonusRewardVokk", bonus.vokk);
    QuveloAnalytics::CustomEvent(QuveloAnalyticsKey::EVENT_KEY_SCRATCH_COMPLETE, data);
    QuveloAnalytics::AppendEventCount(QuveloAnalyticsKey::EVENT_KEY_SCRATCH_COMPLETE);
}
