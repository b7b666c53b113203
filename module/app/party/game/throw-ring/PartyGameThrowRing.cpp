/*
 * Plays five rounds in which each player picks a stick and throws a ring at it. A state machine
 * leads through them: a choice goes to the server in Choosing, and its answer with everybody's
 * choices, in OnSyncRound(), gives the points and starts Throwing. From there it goes back to
 * Choosing, or after the last round to Waiting, until the ranks bring Result. Each device works
 * out the points of all players itself, so the score sets and the order of counting matter.
 */
#include "module/app/party/game/throw-ring/PartyGameThrowRing.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.GUI/motion/EasingFunctions.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_RECORD(QuveloParty::PartyGameThrowRingSocreTable::ScoreSet, score_0, score_1, score_2,
              score_3)
ENGINE_COMPONENT(QuveloParty::PartyGameThrowRingSocreTable,
                 "QuveloParty.PartyGameThrowRingSocreTable", round_1, round_2, round_3, round_4,
                 round_5)
ENGINE_ENUM(QuveloParty::PartyGameThrowRing::GameState, Loading, Opening, Choosing, Throwing,
            Waiting, Result)
ENGINE_COMPONENT(QuveloParty::PartyGameThrowRing, "QuveloParty.PartyGameThrowRing", throwAnim,
                 scoreTable, candyGaolPoints, pointPanels, addScorePanels, tableObject, timer,
                 lifePanel, lifeIcons, cameraFade)

namespace QuveloParty {

using engine::Routine;
using engine::SceneObject;
using engine::Seconds;
using engine::Vector3;
using VezeZurozu::Audio::MusicManager;

namespace {

constexpr const char* choose = "PartyGame/ThrowRing/game_3_choose";
constexpr const char* selectedSound = "PartyGame/ThrowRing/game_3_selected";
constexpr const char* throwSound = "PartyGame/ThrowRing/game_3_throw";
constexpr const char* collision = "PartyGame/ThrowRing/game_3_collision";
constexpr const char* goalSound = "PartyGame/ThrowRing/game_3_goal";
constexpr const char* music = "PartyGame/ThrowRing/game_3_bgm";

// Rings may be missing, for instance when an avatar has no right hand bone.
void SetActive(const engine::Ref<SceneObject>& object, bool active) {
    if (object) object->SetActive(active);
}

}  // namespace

int PartyGameThrowRingSocreTable::ScoreSet::GetScore(int index) const {
    const int scores[] = {score_0, score_1, score_2, score_3};
    // The -1 of somebody who chose nothing gives 0 too.
    return index >= 0 && size_t(index) < std::size(scores) ? scores[index] : 0;
}

// --- The round -------------------------------------------------------------------------------------

void PartyGameThrowRing::OnAwakePartyGame(const qwpb::DEPartyGameInfo& /*gameInfo*/) {
    PartySwitches::Now().showPlayerName.SetValue(false);
    PartySwitches::Now().showPlayerScore.SetValue(true);
    const auto& table = *scoreTable;
    const std::vector<ScoreSet>* rounds[] = {&table.round_1, &table.round_2, &table.round_3,
                                             &table.round_4, &table.round_5};
    // One set is drawn for each round, so every list needs at least one. The game's own generator
    // is used, not engine::Random as in PlayAny(): these values decide scores, the animations
    // don't.
    for (size_t i = 0; i < scoreSets_.size(); ++i)
        scoreSets_[i] = rounds[i]->at(size_t(random.Range(0, int(rounds[i]->size()))));
    // The place in the list is also the number of the stick that is sent.
    for (size_t i = 0; i < pointPanels.size(); ++i)
        pointPanels[i]->selected.Add(*this, [this, i] { OnSelectCard(int(i)); });
    ShowLife(maxRound);
    timer->text.clear();
    AddPhases();
    fsm_.SwitchTo(GameState::Loading);
}

void PartyGameThrowRing::AddPhases() {
    using S = GameState;
    fsm_.Add(S::Loading, {.Play = [this] { return PlayLoading(); }});
    fsm_.Add(S::Opening, {.Play = [this] { return PlayOpening(); }});
    // Has no routine that ends it: even when the time is up, it lasts until OnSyncRound() or the
    // ranks switch away.
    fsm_.Add(S::Choosing, {.Enter = [this] { InitRound(); },
                           .Update = [this] { UpdateTimer(); },
                           .Leave = [this] { choosing_.Stop(); }});
    fsm_.Add(S::Throwing,
             {.Play = [this] { return PlayThrows(); }, .Leave = [this] { EndThrows(); }});
    // Does nothing; the final score is sent and only the ranks are awaited.
    fsm_.Add(S::Waiting, {});
    fsm_.Add(S::Result, {.Play = [this] { return PlayResult(); }});
}

void PartyGameThrowRing::OnEnterPartyGame(PlayerInfo& player) {
    // Comes first, since all that follows is looked up by the slot.
    PutInPlace(player);
    player.container->UseMotions(throwAnim);
    UpdatePlayerScore(player.slotNo, "0");
    AddScorePanel& points = *addScorePanels.at(size_t(player.slotNo));
    points.Init(player.slotNo);
    if (player.IsLocal()) {
        // Rings like the user's own.
        for (const auto& icon : lifeIcons) icon->color = points.text->color;
    }
    Thrower& thrower = players_.at(size_t(player.slotNo));
    std::string slot = std::to_string(player.slotNo);
    SceneObject* hand = player.container->GetBoneTransform(engine::HumanBone::RightHand);
    // Without a hand there is no ring to hold, and Throw() lets the flying one start at the hover
    // point instead.
    if (hand) thrower.props.Keep("PartyGame/ThrowRing/Ring" + slot, *hand, thrower.ring);
    thrower.props.Keep("PartyGame/ThrowRing/Flying" + slot, *tableObject, thrower.thrownRing);
    thrower.props.Keep("PartyGame/ThrowRing/FX_GC_CandyCrush", *tableObject, thrower.crush);
}

void PartyGameThrowRing::OnEnterPlayer(PlayerInfo& player) {
    OnEnterPartyGame(player);
    CheckToStartPlayer(player.userId);
}

void PartyGameThrowRing::OnLeavePlayer(PlayerInfo& player) {
    // Stopped before the rest is cleared: a running throw moves the ring, and would look up stick
    // -1 if it hadn't picked its goal yet.
    throws_.at(size_t(player.slotNo)).Stop();
    Thrower& thrower = players_.at(size_t(player.slotNo));
    thrower.props.Clear();
    thrower.selectedIndex = -1;
}

void PartyGameThrowRing::OnDestroyPartyGame() {
    // The phases end before the rings go, since a throw still uses them.
    fsm_.Shutdown();
    for (Thrower& thrower : players_) thrower.props.Clear();
}

void PartyGameThrowRing::OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) {
    // A choice comes this way too, but carries no score; without this check it would put 0 over
    // the player's points. Arrive() sends the total without sensegameinfo.
    if (!state.has_sensegameinfo())
        UpdatePlayerScore(player.slotNo, std::to_string(int(state.score())));
}

void PartyGameThrowRing::OnResultPartyGame(const qwpb::DEPartyGameResult& /*result*/) {
    fsm_.SwitchTo(GameState::Result);
}

// --- Before the rounds -----------------------------------------------------------------------------

Routine PartyGameThrowRing::PlayLoading() {
    props_.TakeSounds({choose, selectedSound, throwSound, collision, goalSound});
    co_await Entered();
    // Only the user's own props are waited for. The wait for Entered() has to come before, as
    // Local() is needed here.
    co_await players_.at(size_t(Local()->slotNo)).props.Arrived();
    CheckToStartUser();
}

Routine PartyGameThrowRing::PlayOpening() {
    Fade(false);
    co_await ShowGameTip("QG_Tip_Throw");
    MusicManager::instance().Play(music, true);
    PlayHello();
    co_await Seconds(3);
    co_await PlayStartEffect();
    // OnSyncRound() may switch to Throwing earlier, and then this line isn't reached.
    fsm_.SwitchTo(GameState::Choosing);
}

void PartyGameThrowRing::PlayAny(const PlayerInfo& player, const char* one, const char* other) {
    player.container->PlayAnimation(engine::Random::Range(0, 2) == 0 ? one : other);
}

// --- Choosing --------------------------------------------------------------------------------------

void PartyGameThrowRing::InitRound() {
    // Counted first, because Values() reads the set at currentRound_ - 1: the first round takes
    // set 0.
    ++currentRound_;
    isSelectedCard_ = false;
    for (size_t i = 0; i < pointPanels.size(); ++i) {
        pointPanels[i]->SetScore(Values().GetScore(int(i)));
        pointPanels[i]->Show();
    }
    // Puts the ring back into each hand and hides the one that flew in the last round.
    for (const Thrower& thrower : players_) {
        SetActive(thrower.ring, true);
        SetActive(thrower.thrownRing, false);
    }
    choosing_.Restart();
    Sound(choose);
    // Plays already, unless the opening was cut short.
    MusicManager::instance().Play(music, true);
}

void PartyGameThrowRing::UpdateTimer() {
    float left = chooseTime - choosing_.Seconds();
    timer->text = engine::Format("{0:F2}", std::max(left, 0.0F));
    if (left > 0) return;
    choosing_.Stop();
    // Runs in each frame, but the flag lets -1 go out just once, and not at all after a choice.
    if (!std::exchange(isSelectedCard_, true)) SendChoice(-1);
}

void PartyGameThrowRing::OnSelectCard(int index) {
    // Only the first click of a round counts. The flag is also set before the first round and
    // during the throws, so clicks do nothing then.
    if (std::exchange(isSelectedCard_, true)) return;
    for (size_t i = 0; i < pointPanels.size(); ++i)
        int(i) == index ? pointPanels[i]->Select() : pointPanels[i]->Hide();
    Sound(selectedSound);
    SendChoice(index);
}

void PartyGameThrowRing::SendChoice(int index) {
    qwpb::PlayerPartyGameInfo choice;
    // Running out of time sends -1 with isplay false, so the server still gets an entry for this
    // round.
    choice.set_isplay(index >= 0);
    choice.mutable_sensegameinfo()->set_round(currentRound_);
    choice.mutable_sensegameinfo()->set_selectedstick(index);
    SyncRound(currentRound_ >= maxRound, choice);
}

// --- Throwing --------------------------------------------------------------------------------------

void PartyGameThrowRing::OnSyncRound(const qwpb::DEPartyGameInGameRoundInfo& round) {
    // The ranks are final; a late round must not bring the throws back.
    if (fsm_.Is(GameState::Result)) return;
    // Whoever is late, and sees the opening still, goes on with the others.
    bool hasBegun = currentRound_ > 0;
    // Whoever is absent from the message thus counts as not having thrown.
    for (Thrower& thrower : players_) thrower.selectedIndex = -1;
    for (const auto& [account, choice] : round.gameresults()) {
        // Whoever has no avatar here throws on the other devices, and all must count the same.
        const PlayerInfo* player = PartyGamePlayerRegistry::Get(account);
        if (!player || player->slotNo == PlayerInfo::NoPlace || !choice.has_sensegameinfo())
            continue;
        const qwpb::PartyGameSenseGameData& info = choice.sensegameinfo();
        // Keeps a number beyond the sticks out of the lookup in Throw(). A -1 passes, and means no
        // throw as before.
        bool isKnown = info.selectedstick() < int(candyGaolPoints.size());
        // A choice for another round than the one shown here is left out, as its stick would be
        // valued by the wrong set.
        if (hasBegun && info.round() == currentRound_ && isKnown)
            players_.at(size_t(player->slotNo)).selectedIndex = info.selectedstick();
    }
    // Must come before currentRound_ changes, since the points are those of the round in which the
    // choice was made. If no round has begun, nobody has a stick, so Values() isn't asked for a
    // set that doesn't exist.
    SetSelectedCount();
    // The server's count replaces the own one, kept within 1 to 5. After round 2 three icons are
    // left, and InitRound() goes on with 3.
    currentRound_ = std::clamp(round.round(), 1, maxRound);
    ShowLife(maxRound - currentRound_);
    fsm_.SwitchTo(GameState::Throwing);
}

// Needs the choices of all players in place. With sticks 2, 2 and 0, the first two get nothing and
// the third gets score_0. Totals grow here, before a ring flies, so a throw that is cut short
// costs no points.
void PartyGameThrowRing::SetSelectedCount() {
    for (Thrower& thrower : players_) {
        int index = thrower.selectedIndex;
        thrower.isSuccess =
            index >= 0 && std::ranges::count(players_, index, &Thrower::selectedIndex) == 1;
        thrower.deltaScore = thrower.isSuccess ? Values().GetScore(index) : 0;
        thrower.gameScore += thrower.deltaScore;
    }
}

Routine PartyGameThrowRing::PlayThrows() {
    // Closes the choice also for those who came straight from the opening.
    isSelectedCard_ = true;
    isPlayedCrashSound_ = isPlayedSuccessSound_ = false;
    timer->text.clear();
    for (const auto& panel : pointPanels) panel->Hide();
    bool sounds = true;
    for (const PlayerInfo* player : Players()) {
        auto slot = size_t(player->slotNo);
        if (players_[slot].selectedIndex < 0) {
            PlayAny(*player, "FAIL", "FAIL2");
            continue;
        }
        // Only the first thrower gets the sound; all release at the same time, and it would be
        // heard several times over.
        throws_[slot] = Start(Throw(player->slotNo, std::exchange(sounds, false)));
    }
    // The throws run beside this routine and take about 1.5 seconds, which leaves time for the
    // animations that follow.
    co_await Seconds(5);
    if (currentRound_ < maxRound) {
        fsm_.SwitchTo(GameState::Choosing);
        co_return;
    }
    co_await PlayFinishEffect();
    // Sent after the finish effect and once only, as Waiting doesn't lead back here.
    SendScore();
    fsm_.SwitchTo(GameState::Waiting);
}

Routine PartyGameThrowRing::Throw(int slot, bool sounds) {
    constexpr double release = 0.5;
    constexpr float flight = 1;
    Thrower& thrower = players_.at(size_t(slot));
    PlayerIn(slot)->container->PlayAnimation("THROW");
    // The avatar swings for half a second before the ring in its hand is exchanged for the flying
    // one.
    co_await Seconds(release);
    if (sounds) Sound(throwSound);
    SetActive(thrower.ring, false);
    const auto& ring = thrower.thrownRing;
    GameProps::Replay(ring);
    Vector3 from =
        thrower.ring ? thrower.ring->Position() : PlayerIn(slot)->container->HoverPoint();
    // Start and goal are fixed at the release, so the ring doesn't follow a hand that moves on.
    Vector3 to = candyGaolPoints.at(size_t(thrower.selectedIndex))->Position();
    auto ease = EasingFunctions::GetEasingFunction(EaseType::easeInOutQuad);
    for (double began = engine::Time::Now();; co_await engine::NextFrame{}) {
        // Capped at exactly 1, which the comparison below relies on. After 0.25 seconds the share
        // is 0.25, and the easing puts the ring at 0.125 of the way.
        float share = std::min(float(engine::Time::Now() - began) / flight, 1.0F);
        if (ring) ring->SetPosition(glm::mix(from, to, ease(0, 1, share)));
        if (share == 1) break;
    }
    // The player is looked up again, as time has passed since the throw began.
    if (const PlayerInfo* player = PlayerIn(slot)) Arrive(*player);
}

void PartyGameThrowRing::Arrive(const PlayerInfo& player) {
    const Thrower& thrower = players_.at(size_t(player.slotNo));
    if (thrower.isSuccess) {
        PlayAny(player, "VICTORY", "VICTORY2");
        addScorePanels.at(size_t(player.slotNo))->SetScore(thrower.deltaScore);
        // The rings arrive together, so each of the two sounds is played by the first that needs
        // it.
        if (!std::exchange(isPlayedSuccessSound_, true)) Sound(goalSound);
    } else {
        PlayAny(player, "FAIL", "FAIL2");
        // The crush effect takes the ring's place before the ring is hidden.
        if (thrower.crush && thrower.thrownRing)
            thrower.crush->SetPosition(thrower.thrownRing->Position());
        GameProps::Replay(thrower.crush);
        SetActive(thrower.thrownRing, false);
        if (!std::exchange(isPlayedCrashSound_, true)) Sound(collision);
    }
    // Each device reports its own user only, and sends the total, not the points of this round.
    if (!player.IsLocal()) return;
    qwpb::PlayerPartyGameInfo state;
    state.set_isplay(true);
    state.set_score(thrower.gameScore);
    SyncResult(state);
}

void PartyGameThrowRing::EndThrows() {
    // Leaving the phase early, when the ranks come, would otherwise let rings fly on into the
    // result.
    for (engine::RoutineHandle& each : throws_) each.Stop();
}

void PartyGameThrowRing::SendScore() {
    const PlayerInfo* user = Local();
    if (!user) return;
    constexpr int best = 33;
    int score = Score(user->slotNo);
    qwpb::PlayerPartyGameInfo result;
    result.set_score(score);
    result.set_isplay(score > 0);
    // Four points less for each point away from 33, on either side: 30 and 36 both give 88. A
    // score of 0 gives -32.
    result.set_bonusscore(100 - 4 * std::abs(best - score));
    SendResult(result);
}

void PartyGameThrowRing::ShowLife(int count) const {
    // With a count of 3, icons 0 to 2 are on and the rest off.
    for (size_t i = 0; i < lifeIcons.size(); ++i) lifeIcons[i]->Object().SetActive(int(i) < count);
}

// --- After them ------------------------------------------------------------------------------------

Routine PartyGameThrowRing::PlayResult() {
    cameraFade->Show();
    // The table and the rings go only when the fade has had its full time, so nobody sees them
    // vanish.
    co_await Seconds(cameraFade->AnimationTime());
    lifePanel->SetActive(false);
    timer->text.clear();
    tableObject->SetActive(false);
    for (const Thrower& thrower : players_) SetActive(thrower.ring, false);
    cameraFade->Hide();
    co_await PlayRanks(5);
}

}  // namespace QuveloParty
