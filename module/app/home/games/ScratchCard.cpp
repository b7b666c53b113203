/*
 * Lists the scratch games of a card and takes the user from a tap to a played game. `ScratchCard`
 * collects the games and refreshes them with one request; each `ScratchCardItem` shows one game
 * and runs `Play` on a tap. `Play` asks `MayPlay`, which first deals with a pause through
 * `EndPause` and then with the price or advert. The games are shared models: what a routine or an
 * answer writes into them shows up on the item, whose timer reads the times each second.
 */
#include "module/app/home/games/ScratchCard.h"

#include <algorithm>
#include <set>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/ScratchCardController.h"
#include "module/app/orders/Prize.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ResultOf.h"

ENGINE_COMPONENT(ScratchCardItem, "ScratchCardItem", titleText, descriptionText, rewardText,
                 costText, advertHint, timePanel, timeText, backgroundImage, badge, badgeText)
ENGINE_CALLS(ScratchCardItem, StartScratch)
ENGINE_COMPONENT(ScratchCard, "ScratchCard", contentsPanel)

using engine::Routine;
using engine::RoutineOf;
using namespace Quvelo::Services;

namespace {

using Game = std::shared_ptr<QuveloScratchModel>;

// One flag for all cards: while a request is under way, further ones are dropped and not queued.
engine::Global<bool> isAsking;

void Ask(std::vector<Game> games) {
    // A set, so that a game listed on two cards is asked for once.
    std::set<std::string> codes;
    for (const Game& game : games) {
        if (game->ScratchType() != ScratchType::DailyBonus) codes.insert(game->code);
    }
    // The order matters: with no codes the flag stays untouched, since no answer would come to
    // clear it.
    if (codes.empty() || std::exchange(*isAsking, true)) return;
    Texts all(codes.begin(), codes.end());
    // The flag is cleared before the answer is looked at, so a failure lets the next request
    // through. The captured games keep the models alive until then.
    QuveloServiceManager::GetScratchCard(all).Then(engine::Always(), [games](const auto& answer) {
        *isAsking = false;
        auto value = answer.isSuccess() ? answer.Value() : nullptr;
        if (!value) return;
        for (const QuveloScratchModel& told : value->scratches) {
            for (const Game& game : games) {
                // No stop at the first match, as the same code may stand for several models in the
                // list.
                if (!engine::Text::Equal(game->code, told.code, engine::LetterCase::Any)) continue;
                game->nextPlayDateTime = told.nextPlayDateTime;
                game->isPlayable = told.isPlayable;
                game->advertisementLimit = told.advertisementLimit;
                game->advertisementTry = told.advertisementTry;
            }
        }
    });
}

engine::TimeSpan TimeLeft(const QuveloScratchModel& game) {
    // Negative once the moment has passed; a time of 0 lies far in the past and so means no pause.
    return engine::TimeSpan::OfMs(game.nextPlayDateTime - engine::Time::UtcMs());
}
bool IsPausing(const QuveloScratchModel& game) {
    // Both are needed: a game marked as not playable whose time has run out counts as ready.
    return !game.isPlayable && TimeLeft(game) > engine::TimeSpan();
}

RoutineOf<bool> AskUser(const char* title, std::string text) {
    return MessageBox::Ask(Localization::Get(title), std::move(text), Localization::OK(),
                           Localization::Cancel());
}

/// It ends a pause, or pays for a game.
Prize AdvertFor(const char* what, const Game& game) {
    // The text tells the adverts of one game apart. `MayPlay` and `Play` both build it with
    // "game", so that the one ended is the one that was earned.
    return Prize("scratchvideo", std::string(what) + " " + game->code);
}

RoutineOf<Orders::Found> LookForEnd(engine::Json before) {
    // The first member of `before` gives the name of the pause and the code of its game.
    auto [pause, code] = before.MemberAt(0);
    auto answer = co_await QuveloServiceManager::GetScratchCard(Texts{code.AsText()});
    auto value = answer.isSuccess() ? answer.Value() : nullptr;
    Orders::Found found{.word = Orders::WordOfLook(answer)};
    // An answer without the game proves nothing, so the pause counts as ended only when the
    // service shows the game and it isn't pausing.
    const bool hasEnded = value && !value->scratches.empty() && !IsPausing(value->scratches[0]);
    if (hasEnded) found.come = {std::string(pause)};
    co_return found;
}

}  // namespace

float ScratchCard::GetCardHeight(const Card& card, float width) const {
    const auto* scratch = dynamic_cast<const ReferenceableCard<QuveloScratchModel>*>(&card);
    // Another kind of card counts as 0 games and gets no height. With 5 games and 3 rows in the
    // panel, the height is that of 3.
    size_t count = scratch ? scratch->FilteredReferences().size() : 0;
    return CardBase::GetCardHeight(card, width) *
           float(std::min(count, contentsPanel->ChildCount()));
}

void ScratchCard::OnListed(const Card::List& cards) const {
    // Games of all cards go into one call, because `Ask` would drop a second one made straight
    // after the first.
    std::vector<Game> games;
    for (const auto& card : cards) {
        auto* scratch = dynamic_cast<ReferenceableCard<QuveloScratchModel>*>(card.get());
        if (scratch) std::ranges::copy(scratch->FilteredReferences(), std::back_inserter(games));
    }
    Ask(std::move(games));
}

// --- A game ----------------------------------------------------------------------------------------

void ScratchCardItem::OnStart() {
    engine::Every(*this, 1, [this](float) { ShowTime(); });
}

void ScratchCardItem::SetScratch(Game scratch) {
    scratch_ = std::move(scratch);
    Reload();
}

void ScratchCardItem::Reload() {
    // The service's texts hold a backslash and an n where a line should break.
    titleText->text = engine::Text::Replace(scratch_->title, "\\n", "\n");
    // Without a limit the placeholder {0} is removed; a limit of 1500 is written as 1,500.
    std::string winners =
        scratch_->winnerLimit >= 1 ? engine::Format("{0:#,0}", scratch_->winnerLimit) : "";
    std::string description = engine::Text::Replace(scratch_->description, "{0}", winners);
    descriptionText->text = engine::Text::Replace(description, "\\n", "\n");
    descriptionText->Object().SetActive(!description.empty());
    const ScratchGame& main = scratch_->mainGame;
    std::string count = engine::Format("{0:#,0}", main.rewardCount);
    switch (main.RewardType()) {
        case RewardType::COIN:
            rewardText->text = Localization::Get("COMMON_WIN_COIN", count);
            break;
        case RewardType::VOKK:
            rewardText->text = Localization::Get("COMMON_WIN_VOKK", count);
            break;
        case RewardType::ITEM: rewardText->text = Localization::Get("SCRATCH_GOT_ITEM"); break;
        // Clears what a game shown here before may have left.
        default: rewardText->text.clear();
    }
    backgroundImage->Object().SetActive(!scratch_->coverImage.empty());
    TextureDownloaderExtensions::SetTextureFromUrl(*backgroundImage, scratch_->coverImage,
                                                   engine::Color32());
    ShowCost();
    ShowBadge();
    ShowTime();
}

void ScratchCardItem::ShowCost() {
    // A price below 1 is no price. A game with neither price nor advert gets the plain play text.
    bool costsCoins = scratch_->price >= 1;
    bool costsAdvert = !costsCoins && scratch_->hasAdvertisement;
    costText->text = costsCoins ? Localization::Get("SCRATCH_USE_COIN",
                                                    engine::Format("{0:#,0}", scratch_->price))
                                : Localization::Get("SCRATCH_PLAY");
    costText->Object().SetActive(!costsAdvert);
    advertHint->SetActive(costsAdvert);
}

void ScratchCardItem::ShowBadge() {
    using Badge = QuveloScratchModel::BadgeType;
    bool isEvent = scratch_->Badge() == Badge::Event;
    badge->Object().SetActive(scratch_->Badge() != Badge::Unknown);
    badge->color = isEvent ? engine::Color32(243, 35, 255, 255) : engine::Color32(92, 70, 255, 255);
    badgeText->text = Localization::Get(isEvent ? "SCRATCH_EVENT" : "SCRATCH_CHANCE_UP");
}

void ScratchCardItem::ShowTime() {
    // The timer runs from the start, maybe before `SetScratch` has been called.
    if (!scratch_) return;
    engine::TimeSpan left = TimeLeft(*scratch_);
    timePanel->SetActive(IsPausing(*scratch_));
    timeText->text =
        engine::Format("{0:00}:{1:00}:{2:00}", left.Hours(), left.Minutes(), left.Seconds());
}

// --- Playing it ------------------------------------------------------------------------------------

void ScratchCardItem::StartScratch() {
    // One run at a time. The game is passed along, so the run keeps to it even if the item is
    // given another one.
    if (scratch_ && play_.Done()) play_ = engine::Dispatcher::Start(Play(*this, scratch_));
}

/// For an advert, as often as the service allows it.
RoutineOf<bool> ScratchCardItem::EndPause(Game game) {
    // With a limit of 3 and 2 tries, one more advert is offered; with 3 tries, or a limit of 0,
    // the user is just told to wait.
    if (game->advertisementLimit < 1 || game->advertisementTry >= game->advertisementLimit) {
        co_await MessageBox::Ask(Localization::Get("SCRATCH_ALERT_READY_TITLE"),
                                 Localization::Get("SCRATCH_ALERT_READY"), Localization::OK());
        co_return false;
    }
    std::string offer = Localization::Get("SCRATCH_WATCH_AD_TO_RESET", game->advertisementLimit,
                                          game->advertisementTry);
    const Prize end = AdvertFor("pause", game);
    // An advert already earned is not asked about again: the user has paid and is still owed the
    // end of the pause.
    if (!end.IsEarned() && !co_await AskUser("SCRATCH_ALERT_READY_TITLE", offer)) co_return false;
    if (!co_await end.Earn()) co_return false;
    // `LookForEnd` goes along as the way to find out from the service whether the pause has ended.
    auto ended = co_await end.Take(
        [code = game->code] { return QuveloServiceManager::RefreshScratchPeriodRequest(code); },
        {.name = "pause of " + game->code, .before = game->code, .look = LookForEnd});
    if (ended.end == Orders::End::Refused)
        QuveloServiceManager::ShowErrorCodeToast(ended.answer, {});
    // Unless the end has come, the model stays as it is and the pause goes on.
    if (ended.end != Orders::End::Come) co_return false;
    // Brings the model up to date without another request. The try is counted here too, so that
    // the limit holds for the next pause.
    game->isPlayable = true;
    game->nextPlayDateTime = 0;
    ++game->advertisementTry;
    co_return true;
}

RoutineOf<bool> ScratchCardItem::MayPlay(Self self, Game game) {
    // The pause comes first, so nobody pays for a game that can't be played yet.
    if (IsPausing(*game) && !co_await EndPause(game)) co_return false;
    // The item may have gone while the advert ran. The pause is over all the same, so a toast says
    // so and no game opens.
    if (!self) {
        Toast::Show(Toast::Type::Success, Localization::Get("ORDER_CAME_USE"));
        co_return false;
    }
    if (game->hasAdvertisement) {
        const Prize play = AdvertFor("game", game);
        std::string question = Localization::Get("SCRATCH_CONFIRM_AD_TYPE");
        if (!play.IsEarned() && !co_await AskUser("SCRATCH_ALERT_TITLE", question)) co_return false;
        // If the item has gone by now, the game doesn't open. The advert isn't ended here; that is
        // left to `onPlayed`.
        co_return co_await play.Earn() && self;
    }
    // Checked before the question, so nobody agrees to a price he can't pay: 99 coins don't do for
    // 100. A free game passes even with 0 coins.
    if (QuveloUserInfo::Instance().coin < game->price) {
        Toast::Show(Toast::Type::Error, Localization::Get("PAYMENT_INSUFFICIENT"));
        co_return false;
    }
    if (game->price < 1) co_return true;
    std::string question = Localization::Get("SCRATCH_CONFIRM_COIN_TYPE", game->price);
    co_return co_await MessageBox::AskToPay(Localization::Get("SCRATCH_ALERT_TITLE"), question,
                                            Localization::OK());
}

Routine ScratchCardItem::Play(Self self, Game game) {
    if (!co_await MayPlay(self, game)) co_return;
    auto* popup = TemplateFactory::Instantiate<ScratchCardController>();
    if (!popup) co_return;
    popup->scratchCardId = game->code;
    // The advert is used up when the game is played, not when the popup opens, so leaving early
    // keeps it.
    popup->onPlayed = [advert = AdvertFor("game", game)] { advert.End(); };
    popup->Open();
    co_await ResultOf(popup);
    QuveloServiceManager::SendAsync(QuveloServiceManager::ActionRequest({"A_002"}));
    // Playing may have started a new pause, which the service knows. If it doesn't answer, the old
    // values stay.
    auto answer = co_await QuveloServiceManager::GetScratchCard(Texts{game->code});
    auto value = answer.isSuccess() ? answer.Value() : nullptr;
    if (!value || value->scratches.empty()) co_return;
    game->isPlayable = value->scratches[0].isPlayable;
    game->nextPlayDateTime = value->scratches[0].nextPlayDateTime;
}
