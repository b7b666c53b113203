/*
 * Runs a game in which two buttons break a tower of two kinds of blocks from below. `blocks_` is a
 * ring of kinds whose lowest place is `blockIndex_`, and `stack_` holds the objects from the
 * bottom up; Hit changes both together, so a place means the same in each. OnHandle only queues
 * taps, and UpdatePlaying turns them into Hit or Miss until the time is over. The state machine
 * leads from loading to the ranks, but the server's result switches to Finish from whatever phase
 * is on, so none may count on running to its end.
 */
#include "module/app/party/game/crush-mineral/PartyGameCrushMineral.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloParty::PartyGameCrushMineralSetting,
                 "QuveloParty.PartyGameCrushMineralSetting", playTimeInSecond, penaltyTimeInSecond,
                 showBlockCount, shakeDuration, shakeAmount, bonusVar1, bonusVar2, bonusVar3,
                 animator, mineralNames, mineralParticleNames, mineralFailParticleNames,
                 mineralBeamNames, mineralFinishParticleNames, machineStartParticleName,
                 machineFailParticleName, scoreFailParticleName)
ENGINE_ENUM(QuveloParty::PartyGameCrushMineral::GameState, Loading, Tip, Intro, Starting, Playing,
            Waiting, Finish, Result)
ENGINE_COMPONENT(QuveloParty::PartyGameCrushMineral, "QuveloParty.PartyGameCrushMineral", setting,
                 gameCamera, defaultCameraSetting, playCameraSetting, mineralBlockSlot,
                 playingGroup, buttons, buttonList, score, crosshair, scoreText, gameFade)
ENGINE_CALLS(QuveloParty::PartyGameCrushMineral, OnClickLeft, OnClickRight)

namespace QuveloParty {

using engine::Routine;
using engine::Seconds;
using engine::Vector3;
using VezeZurozu::Audio::MusicManager;

namespace {

constexpr const char* alarm = "PartyGame/CrushMineral/game_4_alarm";
constexpr const char* crush = "PartyGame/CrushMineral/game_4_crush";
constexpr const char* fire = "PartyGame/CrushMineral/game_4_fire";
constexpr const char* blockDrop = "PartyGame/CrushMineral/game_4_blockdrop";
/// From there the tower falls into its place.
constexpr float fallHeight = 3;

}  // namespace

// --- The round -------------------------------------------------------------------------------------

void PartyGameCrushMineral::OnAwakePartyGame(const qwpb::DEPartyGameInfo& /*gameInfo*/) {
    PartySwitches::Now().showPlayerName.SetValue(false);
    PartySwitches::Now().showPlayerScore.SetValue(true);
    for (int slot = 0; slot < MAX_USER_COUNT; ++slot) UpdatePlayerScore(slot, "0");
    ShowControls(false);
    // At least one place, since KindAt divides by the size.
    blocks_.resize(size_t(std::max(setting->showBlockCount, 1)));
    // These are the first draws from `random`; the intro's poses and then each hit draw from it
    // later. An extra draw in between would shift every kind that follows.
    for (int& block : blocks_) block = random.Range(0, 2);
    defaultCameraSetting.ApplyTo(*gameCamera);
    AddPhases();
    fsm_.SwitchTo(GameState::Loading);
}

void PartyGameCrushMineral::AddPhases() {
    using S = GameState;
    fsm_.Add(S::Loading, {.Play = [this] { return PlayLoading(); }});
    fsm_.Add(S::Tip, {.Play = [this] { return PlayTip(); }});
    fsm_.Add(S::Intro, {.Play = [this] { return PlayIntro(); }, .Leave = [this] { EndIntro(); }});
    fsm_.Add(S::Starting, {.Play = [this] { return PlayStarting(); }});
    fsm_.Add(S::Playing, {.Enter = [this] { BeginPlaying(); },
                          .Play = [this] { return SendState(); },
                          .Update = [this] { UpdatePlaying(); },
                          .Leave =
                              [this] {
                                  ShowControls(false);
                                  // How many it were is seen until the ranks.
                                  score->SetActive(true);
                              }});
    fsm_.Add(S::Waiting, {});
    // A result may come when Starting has turned the buttons on already, and that phase has no
    // `Leave` to hide them.
    fsm_.Add(S::Finish, {.Enter = [this] { buttons->SetActive(false); },
                         .Play = [this] { return PlayFinish(); }});
    fsm_.Add(S::Result, {.Play = [this] { return PlayResult(); }});
}

void PartyGameCrushMineral::OnEnterPartyGame(PlayerInfo& player) {
    PutInPlace(player);
    player.container->UseMotions(setting->animator);
    TakeGuns(player);
}

void PartyGameCrushMineral::OnEnterPlayer(PlayerInfo& player) {
    OnEnterPartyGame(player);
    CheckToStartPlayer(player.userId);
}

void PartyGameCrushMineral::TakeGuns(PlayerInfo& player) {
    using Bone = engine::HumanBone;
    for (Bone bone : {Bone::LeftHand, Bone::RightHand}) {
        engine::SceneObject* hand = player.container->GetBoneTransform(bone);
        if (hand) guns_.at(size_t(player.slotNo)).Take("PartyGame/CrushMineral/Gun", *hand);
    }
}

void PartyGameCrushMineral::OnSyncPlayer(PlayerInfo& player,
                                         const qwpb::PlayerPartyGameInfo& state) {
    UpdatePlayerScore(player.slotNo, std::to_string(int(state.score())));
}
void PartyGameCrushMineral::OnResultPlayer(PlayerInfo& player,
                                           const qwpb::PlayerPartyGameInfo& result) {
    OnSyncPlayer(player, result);
}

void PartyGameCrushMineral::OnResultPartyGame(const qwpb::DEPartyGameResult& result) {
    for (const qwpb::PartyGameResult& item : result.items()) {
        if (PlayerInfo* player = Find(item.accountid())) {
            OnSyncPlayer(*player, item.playergamerecord());
        }
    }
    fsm_.SwitchTo(GameState::Finish);
}

void PartyGameCrushMineral::OnLeavePlayer(PlayerInfo& player) {
    guns_.at(size_t(player.slotNo)).Clear();
}

// Stops the running routine and calls the present phase's `Leave`, so a removal in mid-phase
// tidies up like any switch.
void PartyGameCrushMineral::OnDestroyPartyGame() { fsm_.Shutdown(); }

// --- Before it is played ---------------------------------------------------------------------------

Routine PartyGameCrushMineral::PlayLoading() {
    // Enough for a stack of one kind only: nothing is made while the game is played.
    for (size_t kind = 0; kind < free_.size() && kind < setting->mineralNames.size(); ++kind) {
        for (size_t i = 0; i < blocks_.size(); ++i) {
            minerals_.Take(setting->mineralNames[kind], Object(),
                           [this, kind](auto& block) { AddBlock(int(kind), block); });
        }
    }
    TakeEffects(beams_, setting->mineralBeamNames);
    TakeEffects(hits_, setting->mineralParticleNames);
    TakeEffects(misses_, setting->mineralFailParticleNames);
    // One effect for each kind and place, all of kind 0 first: with 10 places, kind 1 at place 3
    // is element 1 * 10 + 3 = 13.
    std::vector<std::string> ends;
    for (const std::string& key : setting->mineralFinishParticleNames)
        ends.insert(ends.end(), blocks_.size(), key);
    TakeEffects(ends_, ends);
    // ShowEffect picks these by position: 0 at the start, 1 and 2 on a miss.
    TakeEffects(machine_, {setting->machineStartParticleName, setting->machineFailParticleName,
                           setting->scoreFailParticleName});
    for (size_t i = 0; i < touches_.size() && i < buttonList.size(); ++i)
        props_.Keep("PartyGame/UIFX_GC_ButtonTouch", *buttonList[i], touches_[i]);
    props_.TakeSounds({alarm, crush, fire, blockDrop});
    co_await minerals_.Arrived(GameProps::WithoutWhichThereIsNoGame);
    co_await props_.Arrived();
    co_await Entered();
    CheckToStartUser();
}

Routine PartyGameCrushMineral::PlayTip() {
    Fade(false);
    co_await Seconds(0.3);
    co_await ShowGameTip("QG_Tip_BlockBreak");
    fsm_.SwitchTo(GameState::Intro);
}

Routine PartyGameCrushMineral::PlayIntro() {
    MusicManager::instance().Play("PartyGame/CrushMineral/game_4_intro", false, 0.5F);
    constexpr int orders[][3] = {{1, 2, 3}, {1, 3, 2}, {2, 1, 3}, {2, 3, 1}, {3, 2, 1}, {3, 1, 2}};
    // If the draw is 1, the order is 1, 3, 2: slots 0 to 3 play INTRO1, INTRO3, INTRO2 and INTRO1
    // again. It is drawn once, however many slots are filled, which keeps later draws in step.
    const auto& order = orders[random.Range(0, int(std::size(orders)))];
    for (int slot = 0; slot < MAX_USER_COUNT; ++slot) {
        const PlayerInfo* player = PlayerIn(slot);
        if (!player) continue;
        player->container->PlayAnimation("INTRO" + std::to_string(order[slot % 3]));
        co_await engine::NextFrame{};
    }
    co_await Seconds(1.7);
    gameFade->Show();
    co_await Seconds(0.4);
    // The tower is built behind the fade, from the bottom up in the ring's order, and hangs above
    // its place until Starting drops it.
    for (int kind : blocks_) PushBlock(kind);
    PlaceBlocks(fallHeight);
    // The players stand right before the camera of the play.
    EndIntro();
    co_await Seconds(0.4);
    fsm_.SwitchTo(GameState::Starting);
}

// PlayIntro calls this behind the fade, and the phase's `Leave` calls it again. So an intro that
// is cut short also ends with the play's camera, without guns and with the players hidden.
void PartyGameCrushMineral::EndIntro() {
    gameFade->Hide();
    playCameraSetting.ApplyTo(*gameCamera);
    for (GameProps& guns : guns_) guns.Clear();
    ShowPlayers(false);
}

void PartyGameCrushMineral::ShowPlayers(bool show) const {
    for (const PlayerInfo* player : Players()) player->container->Object().SetActive(show);
}

Routine PartyGameCrushMineral::PlayStarting() {
    SetGameTime(setting->playTimeInSecond);
    // The goals below are read from the blocks, so these have to stand in their final places
    // first.
    PlaceBlocks();
    Sound(blockDrop);
    // One lands on the other.
    constexpr double fall = 0.3;
    constexpr double gap = 0.08;
    double began = engine::Time::Now();
    // With 10 blocks this is 0.3 + 0.08 * 10 = 1.1 seconds; the last one starts at 0.72 and lands
    // at 1.02.
    double length = fall + gap * double(stack_.size());
    std::vector<Vector3> goals;
    for (const auto& block : stack_) goals.push_back(block ? block->Position() : Vector3());
    for (double now = 0; now < length; now = engine::Time::Now() - began) {
        for (size_t i = 0; i < stack_.size(); ++i) {
            // Goes from 1 to 0 while block i falls. Block 2 starts at 0.16, so at 0.31 half is
            // left and it hangs 3 * 0.5 * 0.5 = 0.75 above its goal. Being squared, the fall is
            // fastest at first and slows into place.
            double left = std::clamp(1 - (now - gap * double(i)) / fall, 0.0, 1.0);
            if (stack_[i])
                stack_[i]->SetPosition(goals[i] + Vector3(0, fallHeight * left * left, 0));
        }
        co_await engine::NextFrame{};
    }
    PlaceBlocks();
    ShowEffect(machine_, 0);
    co_await Start(Shake(0.3F, 0.02F));
    score->SetActive(true);
    buttons->SetActive(true);
    engine::After(*this, 0.7, [] {
        MusicManager::instance().Play("PartyGame/CrushMineral/game_4_bgm", true, 0.5F);
    });
    co_await PlayStartEffect();
    fsm_.SwitchTo(GameState::Playing);
}

// --- While it is played ----------------------------------------------------------------------------

int PartyGameCrushMineral::KindAt(int place) const {
    // Place 0 is the lowest. With 10 places and `blockIndex_` at 8, place 3 is element 11 % 10 =
    // 1.
    return blocks_[(blockIndex_ + size_t(place)) % blocks_.size()];
}

void PartyGameCrushMineral::BeginPlaying() {
    ShowControls(true);
    PlaceBlocks();
    scoreText->text = "0";
    playTime_.Restart();
}

Routine PartyGameCrushMineral::SendState() {
    // Has no end of its own; the state machine stops it when the phase is left.
    while (true) {
        co_await Seconds(0.5);
        SyncResult(State());
    }
}

void PartyGameCrushMineral::OnHandle(int kind) {
    // Taps count only while the time runs and outside a penalty. Several between two frames are
    // all kept, in their order, for UpdatePlaying.
    if (!playTime_.IsRunning() || penaltyTime_.IsRunning()) return;
    taps_.push_back(kind);
    GameProps::Replay(touches_[size_t(kind)]);
}

void PartyGameCrushMineral::UpdatePlaying() {
    float left = float(setting->playTimeInSecond) - playTime_.Seconds();
    // Rounded up: with 12.3 seconds left it shows 13, and 0 only when the time is over.
    SetGameTime(std::max(0, int(std::ceil(left))));
    if (penaltyTime_.IsRunning()) {
        // The time goes on during a penalty, so the play can also end within one.
        if (HasEnded() || penaltyTime_.Seconds() < setting->penaltyTimeInSecond) return;
        penaltyTime_.Reset();
        ShowControls(true);
    }
    while (!taps_.empty()) {
        int kind = taps_.front();
        taps_.pop_front();
        ShowEffect(beams_, kind);
        Sound(fire);
        kind == KindAt(0) ? Hit(kind) : Miss(kind);
    }
    // Checked after the taps, so those queued before the time ran out still count.
    HasEnded();
}

void PartyGameCrushMineral::Hit(int kind) {
    // The block has to be given back first: if the whole tower is of one kind, `free_` may have
    // none of it left for PushBlock.
    PopBlock(kind);
    // The new kind takes the broken one's element, and moving the index on makes that the top.
    // With 4 places and index 1, the order from below becomes 2, 3, 0, 1.
    int next = blocks_[blockIndex_] = random.Range(0, 2);
    PushBlock(next);
    blockIndex_ = (blockIndex_ + 1) % blocks_.size();
    scoreText->text = std::to_string(++breakCount_);
    PlaceBlocks();
    ShowEffect(hits_, kind);
    Sound(crush);
}

void PartyGameCrushMineral::Miss(int kind) {
    penaltyTime_.Restart();
    taps_.clear();
    ShowControls(false);
    // They would flash again with the buttons.
    for (const auto& touch : touches_) {
        if (touch) touch->SetActive(false);
    }
    ShowEffect(misses_, kind);
    ShowEffect(machine_, 1);
    ShowEffect(machine_, 2);
    Sound(alarm);
    Start(Shake(setting->shakeDuration, setting->shakeAmount));
}

bool PartyGameCrushMineral::HasEnded() {
    if (playTime_.Seconds() < float(setting->playTimeInSecond)) return false;
    // Sent once, as Waiting has no `Update` that could come back here.
    SendResult(State());
    fsm_.SwitchTo(GameState::Waiting);
    return true;
}

qwpb::PlayerPartyGameInfo PartyGameCrushMineral::State() const {
    qwpb::PlayerPartyGameInfo state;
    state.set_score(breakCount_);
    int missing = setting->bonusVar2 - breakCount_;
    // If the three variables were 80, 50 and 2, breaking 40 would leave 10 missing and give 60.
    // Breaking 65 would make `missing` -15 and give 110, which is cut to 100.
    state.set_bonusscore(std::clamp(setting->bonusVar1 - setting->bonusVar3 * missing, 0, 100));
    state.set_isplay(breakCount_ > 0);
    return state;
}

// --- After it --------------------------------------------------------------------------------------

Routine PartyGameCrushMineral::PlayFinish() {
    co_await PlayFinishEffect();
    const auto count = int(blocks_.size());
    // Goes by the ring and not by `stack_`, so a place without a block gets its effect as well.
    for (int place = 0; place < count; ++place)
        ShowEffect(ends_, KindAt(place) * count + place, place);
    Sound(crush);
    for (const auto& block : stack_) {
        if (block) block->SetActive(false);
    }
    co_await Seconds(0.7);
    fsm_.SwitchTo(GameState::Result);
}

Routine PartyGameCrushMineral::PlayResult() {
    HideGameTimer();
    score->SetActive(false);
    gameFade->Show();
    co_await Seconds(0.4);
    ShowPlayers(true);
    defaultCameraSetting.ApplyTo(*gameCamera);
    gameFade->Hide();
    co_await PlayRanks(3);
}

// --- What is seen ----------------------------------------------------------------------------------

void PartyGameCrushMineral::TakeEffects(Effects& effects, const std::vector<std::string>& keys) {
    // Sized before the loop, as Keep is given the elements themselves and growing the vector later
    // would move them.
    effects.resize(keys.size());
    for (size_t i = 0; i < keys.size(); ++i) props_.Keep(keys[i], *mineralBlockSlot, effects[i]);
}

void PartyGameCrushMineral::ShowEffect(const Effects& effects, int index, int place) const {
    // An effect that isn't there is left out and the game goes on; a negative index becomes a huge
    // one and is caught here, too.
    if (size_t(index) >= effects.size() || !effects[size_t(index)]) return;
    effects[size_t(index)]->SetLocalPosition({0, BlockHeight * float(place), 0});
    GameProps::Replay(effects[size_t(index)]);
}

void PartyGameCrushMineral::AddBlock(int kind, engine::SceneObject& block) {
    // A block that comes when the tower already stands fills the lowest gap of its kind. Before
    // that `stack_` is empty, and the block goes hidden into `free_`.
    for (size_t i = 0; i < stack_.size(); ++i) {
        if (stack_[i] || KindAt(int(i)) != kind) continue;
        stack_[i] = block;
        return PlaceBlocks();
    }
    block.SetActive(false);
    free_[size_t(kind)].emplace_back(block);
}

void PartyGameCrushMineral::PushBlock(int kind) {
    Blocks& unused = free_[size_t(kind)];
    engine::Ref<engine::SceneObject> block;
    if (!unused.empty()) {
        block = unused.front();
        unused.pop_front();
        if (block) block->SetActive(true);
    }
    // Pushed even if it is null, since `stack_` has to keep one entry for each place of the ring.
    stack_.push_back(block);
}

void PartyGameCrushMineral::PopBlock(int kind) {
    if (stack_.empty()) return;
    auto block = stack_.front();
    stack_.pop_front();
    if (!block) return;
    block->SetActive(false);
    free_[size_t(kind)].push_back(block);
}

void PartyGameCrushMineral::PlaceBlocks(float above) {
    const Vector3 foot = mineralBlockSlot->Position() + Vector3(0, above, 0);
    for (size_t i = 0; i < stack_.size(); ++i) {
        if (stack_[i]) stack_[i]->SetPosition(foot + Vector3(0, BlockHeight * float(i), 0));
    }
}

// The score goes with the buttons, so whoever wants it to stay has to turn it on again.
void PartyGameCrushMineral::ShowControls(bool show) {
    playingGroup->interactable = show;
    for (const auto& part : {buttons, score, crosshair}) part->SetActive(show);
}

Routine PartyGameCrushMineral::Shake(float seconds, float amount) {
    engine::SceneObject& eye = gameCamera->Object();
    struct Back {
        engine::Ref<engine::SceneObject> eye;
        Vector3 place;
        // Puts the camera back even if the routine is stopped halfway, since its locals are
        // destroyed then, too.
        ~Back() {
            if (eye) eye->SetLocalPosition(place);
        }
    } back{eye, playCameraSetting.localPosistion};
    for (double until = engine::Time::Now() + seconds; engine::Time::Now() < until;) {
        // Not drawn from `random`, whose draws decide the blocks. The offsets start from the fixed
        // place each time, so the camera doesn't drift.
        auto any = [amount] { return engine::Random::Range(-amount, amount); };
        eye.SetLocalPosition(back.place + Vector3(any(), any(), any()));
        co_await engine::NextFrame{};
    }
}

}  // namespace QuveloParty
