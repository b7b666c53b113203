/*
 * Turns the server's game events into seated avatars, panels and effects, and sends the user's
 * wish to join, his taps and his leaving. Events come through OnGameEvent or, for players as the
 * room lists them, through OnPlayer. Both call Count, which feeds the tally of the place, before
 * Show, which begins a DuelStay or moves it on. The stay acts out its end by itself and comes back
 * through Celebrate, End and OnLeft, where its player is taken out of the tally.
 */
#include "module/app/world/activity/duel/Duels.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world/activity/duel/OwnDuel.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/people/PeerQuestion.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::Duels, "QuveloWorld.Duels")

namespace QuveloWorld {

namespace {

/// The server waits for the slower player.
constexpr double resultPatience = 30;

void Log(const qwpb::GamePlayer& told) {
    constexpr const char* steps[] = {"게임 취소", "게임 준비", "게임 시작", "게임 진행중",
                                     "게임 결과"};
    // The event's number picks the text, so the list must keep the order of the events. A negative
    // number turns into a huge one here and is dropped with those past the end.
    auto step = size_t(told.ge());
    if (step >= std::size(steps)) return;
    const char* whose = Account::IsMe(told.playerid()) ? "local" : "remote";
    std::string result = told.ge() == qwpb::GE_End ? ": " + qwpb::GameResult_Name(told.rt()) : "";
    Debug::LogFormat("{0} ({1}){2}", steps[step], whose, result);
}

/// Somebody else's question is refused. The server has to know it before it hears of a duel.
engine::Routine Refuse(engine::Ref<WorldMiniPopup> question) {
    if (!question || !question->IsOpen()) co_return;
    auto isRefused = std::make_shared<bool>(false);
    engine::Scope listens;
    // Listening begins before OnCancel, so that an answer can't come unheard.
    PeerQuestion::Refused().Add(listens, [isRefused] { *isRefused = true; });
    question->OnCancel();
    // A lost answer holds up the joining for no longer than this.
    double until = engine::Time::Real() + Activity::Patience;
    co_await engine::Until([&] { return *isRefused || engine::Time::Real() > until; });
}

}  // namespace

// --- The user joins --------------------------------------------------------------------------------

void Duels::OnClickGameObject(const std::string& gameId, const std::string& place) {
    // While the question is open the routine isn't done, so a second click does nothing.
    if (!MayBegin() || !joining_.Done()) return;
    joining_ = Start(Join(gameId, place));
}

engine::Routine Duels::Join(std::string gameId, std::string place) {
    auto* area = WorldGameObjectArea::Find(place);
    if (!area || !area->setting) co_return;
    // Shared, as the area may go while the user thinks about the question.
    engine::Shared<const WorldGameObjectSetting> setting = area->setting;
    engine::Ref question = WorldBasePopup::FindActive<WorldMiniPopup>();
    bool agreed = co_await WorldSystemPopup::Ask(
        {.text = question ? setting->inviteCancelEnterText : setting->enterText,
         .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    if (!agreed || !Dispatcher()) co_return;
    co_await Refuse(question);
    // Asked again after the waits, during which another activity may have begun.
    if (!MayBegin()) co_return;
    if (auto* user = WorldPlayerRegistry::Local<CharacterMovementController>())
        user->SetIdleState();
    // Must be there before the request goes out, since OnFailed reads it.
    enterFailText_ = setting->enterFailText;
    Ask([=] { return World::GameEvent::SendReady(gameId, place); });
}

// The place's own text is only for a refusal with the code Unknown while the user isn't in a duel
// yet. Other failures go the usual way.
void Duels::OnFailed(const engine::RpcStatus& status, const std::string& label) {
    auto* errors = Find<VezeZurozu::Net::IRoomErrors>();
    bool isRefused = status.code == engine::RpcStatus::Unknown && Mine() != this;
    if (!errors || !isRefused) return Activity::OnFailed(status, label);
    errors->OnRefused(status, label, enterFailText_);
}

void Duels::SendLeave() {
    auto* stay = StayOf<DuelStay>(Account::id());
    // The request has its own copies of game and place and doesn't need the stay any more.
    Insist([game = stay->game, place = stay->place] {
        return World::GameEvent::SendCancel(game, place);
    });
}

void Duels::ReportTaps(int total, bool ended) {
    Debug::LogFormat("SendPlay: {0}", total);
    // The next report makes up for a lost one, but for the last.
    if (!ended) return World::GameEvent::SendPlay(total).Then(*this, {});
    // No report follows the last one, so it is insisted on, for as long as the server may wait for
    // the other player.
    Insist([total] { return World::GameEvent::SendEnd(total); }, resultPatience);
}

// --- What the server tells -------------------------------------------------------------------------

void Duels::Init() {
    if (!Dispatcher()) return;
    Channel<World::GameEvent>()->handler.Add(
        *this, [this](const std::string& sender, const qwpb::DEGame* told) {
            if (told) OnGameEvent(sender, *told);
        });
}

void Duels::OnGameEvent(const std::string& sender, const qwpb::DEGame& told) {
    // All are counted before anyone is shown. The tug compares both players, so showing the first
    // one at once would set his new taps against the old ones of the second.
    for (const auto& player : told.player()) Count(sender, player);
    for (const auto& player : told.player()) Show(player, Warming::Yes);
}

void Duels::OnPlayer(PlayerInfo& player) {
    const auto& state = player.member.state;
    // After a broken connection the user is free.
    if (!state || !state->has_player() || player.IsLocal()) return;
    // The player counts as the sender of his own entry, because taps are only taken from a
    // player's own messages.
    Count(player.userId, state->player());
    Show(state->player(), Warming::No);
}

void Duels::OnAvatar(PlayerInfo& player) {
    auto* stay = StayOf<DuelStay>(player.userId);
    if (!stay) return;
    stay->Appear();
    // The map may be there only now.
    RefreshIcon(stay->place);
}

void Duels::OnPlayerReset(PlayerInfo& player) {
    // Panels are kept by user and not by stay, so they have to be removed on their own.
    panels_.Remove(player.userId);
    Activity::OnPlayerReset(player);
}

void Duels::Count(const std::string& sender, const qwpb::GamePlayer& told) {
    if (told.gameid().empty() || told.gameobjectid().empty()) return;
    // The first message about a place creates its tally.
    WorldGame& game = games_[told.gameobjectid()];
    // Who has stood up already would stay there as everybody's opponent.
    if (told.ge() == qwpb::GE_None) return game.Remove(told.playerid());
    game.SetPlayData(sender, told);
}

void Duels::Show(const qwpb::GamePlayer& told, Warming warming) {
    const std::string& user = told.playerid();
    Log(told);
    // Taps are only counted, they settle nothing.
    if (told.ge() != qwpb::GE_Play) Heard(user);
    // Messages can still name somebody who has left the room. He gets no stay and so doesn't take
    // the place.
    if (!WorldPlayerRegistry::Get(user)) return;
    auto* stay = StayOf<DuelStay>(user);
    bool isThere = stay && stay->place == told.gameobjectid() && stay->state == told.ge();
    // Told once more, as with what the other one does.
    if (isThere && told.ge() != qwpb::GE_Play) return;
    switch (told.ge()) {
        case qwpb::GE_None:
            // Without a stay the panels are left alone, so a late message doesn't cut short the
            // result of a duel that has ended.
            if (stay) panels_.Remove(user);
            return End(user);
        case qwpb::GE_Ready:
            // The second one comes with the start.
            if (told.firstplayer()) Come(told).WaitForOpponent(warming);
            return;
        case qwpb::GE_Start: return ShowStart(told, warming);
        case qwpb::GE_Play: return ShowPlay(told);
        case qwpb::GE_End: return ShowEnd(told);
        default: return;
    }
}

// Goes on with the present stay only at the same place and before its end. From Ready to Start
// just the state changes, while a new duel after GE_End gets a fresh stay, with its record panel
// and, for the user, an OwnDuel.
DuelStay& Duels::Come(const qwpb::GamePlayer& told) {
    auto* stay = StayOf<DuelStay>(told.playerid());
    bool goesOn = stay && stay->place == told.gameobjectid() && stay->state != qwpb::GE_End;
    if (!goesOn) {
        stay = &BeginStay<DuelStay>(told.playerid(), told.gameobjectid());
        stay->game = told.gameid();
        stay->isFirst = told.firstplayer();
        panels_.ShowRecord(stay->user, stay->isFirst, told.winingcnt());
        if (stay->isMe) stay->Object().Add<OwnDuel>();
    }
    stay->state = told.ge();
    // Comes after the new state, which decides whether the place is taken.
    RefreshIcon(stay->place);
    return *stay;
}

void Duels::ShowStart(const qwpb::GamePlayer& told, Warming warming) {
    // For the second player the stay begins here, as his Ready shows nothing.
    DuelStay& stay = Come(told);
    if (stay.isMe) CheckQuests("armwrestlingplay");
    stay.Begin(warming);
}

void Duels::ShowPlay(const qwpb::GamePlayer& told) {
    auto* stay = StayOf<DuelStay>(told.playerid());
    // Somebody else's duel that we haven't seen begin.
    if (!stay && !Account::IsMe(told.playerid())) {
        stay = &Come(told);
        stay->Begin(Warming::No);
    }
    // The user's own taps may come back after his stay has ended, and must not seat him again.
    if (!stay) return;
    stay->state = qwpb::GE_Play;
    const WorldGame& game = games_[stay->place];
    stay->ShowTug(game);
    stay->ShowPhase(game);
    // The rate compares the two, so the taps of one move the other's avatar as well.
    auto* other = StayOf<DuelStay>(game.GetOtherPlayerId(stay->user));
    if (other) other->ShowTug(game);
}

void Duels::ShowEnd(const qwpb::GamePlayer& told) {
    auto* stay = StayOf<DuelStay>(told.playerid());
    // The result is acted out once, even if the end is told again.
    if (!stay || stay->state == qwpb::GE_End) return;
    stay->state = qwpb::GE_End;
    if (stay->isMe && told.rt() == qwpb::GR_WIN)
        CheckQuests("armwrestlingwinstreak", std::to_string(told.winingcnt()));
    // The tally has counted this message already but still holds the streak from before the end: a
    // third win in a row gives before 2 and wins 3.
    stay->ShowResult({.result = told.rt(),
                      .before = games_[stay->place].GetLastWinningCount(stay->user),
                      .wins = told.winingcnt()});
}

// Called by the stay between the result and the reaction. The avatar may be gone by then, and the
// panels are shown all the same.
void Duels::Celebrate(const DuelStay& stay, const DuelStay::Result& result) {
    PlayerInfo* player = WorldPlayerRegistry::Get(stay.user);
    auto show = [&](const char* effect) {
        if (player && player->object) Start(Misc::PlayEffect(effect, player->object, 0, true));
    };
    if (result.result == qwpb::GR_WIN) {
        show("FX_WIN_Confetti");
        panels_.ShowWin(stay.user, stay.isFirst, result.before, result.wins);
    } else if (result.result == qwpb::GR_LOSE) {
        show("FX_LOSE_DarkCloud");
        panels_.ShowLoss(stay.user, result.before);
    } else {
        panels_.Remove(stay.user, GamePanels::seconds);
    }
}

void Duels::OnLeft(const DuelStay& stay) {
    auto game = games_.find(stay.place);
    // Looked up with find, since the index operator would create an empty tally for a place
    // without one.
    if (game != games_.end()) game->second.Remove(stay.user);
    RefreshIcon(stay.place, &stay);
}

void Duels::RefreshIcon(const std::string& place, const DuelStay* leaving) const {
    auto* area = WorldGameObjectArea::Find(place);
    if (!area) return;
    // Somebody who is only ready leaves the place open for an opponent, while one whose duel has
    // ended still takes it until he stands up. The leaving stay is passed in because it can still
    // be found below the object while it is being destroyed.
    bool isTaken = std::ranges::any_of(Object().GetAllBelow<DuelStay>(), [&](const DuelStay* stay) {
        return stay != leaving && stay->place == place && stay->state != qwpb::GE_Ready;
    });
    area->SetIconEnabled(!isTaken);
}

}  // namespace QuveloWorld
