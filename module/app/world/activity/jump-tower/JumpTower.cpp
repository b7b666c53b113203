/*
 * Leads the user through the rounds that the server announces. An announcement fills round_, and
 * SetUp starts Play, which prepares the map, waits for the user at the start, opens the way and
 * shows the alarm near the end. The state goes from INTER_MISSION over ON_GROUND to STARTED; the
 * routines watch it, and steps are reported in STARTED alone. A round is known by its start time,
 * which answers that come late are compared with. Map and announcement may come in either order,
 * and SetUp does nothing until both are there.
 */
#include "module/app/world/activity/jump-tower/JumpTower.h"

#include <cmath>

#include "engine/animation/ClipPlayer.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/Misc.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpGameAreas.h"
#include "module/app/world/activity/jump-tower/JumpGameSavePoints.h"
#include "module/app/world/activity/jump-tower/JumpShop.h"
#include "module/app/world/area/TrackingObject.h"
#include "module/app/world/area/coin/PickUps.h"
#include "module/app/world/area/motion/SyncAnimations.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/chat/NameTags.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/people/Tutorials.h"
#include "module/app/world/ranking/WorldRankingRewardController.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/WorldScreen.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::JumpTower, "QuveloWorld.JumpTower")

namespace QuveloWorld {

using engine::SceneObject;
using RewardPopup = WorldRankingRewardController;

namespace {

// The first tracking object of that kind carries the sound. Null when the map has none, which the
// callers check for.
engine::SoundSource* Music(std::string_view kind) {
    auto* place = TrackingObject::First(kind);
    return place ? place->Object().Get<engine::SoundSource>() : nullptr;
}
void PlayMusic(std::string_view next, std::string_view former) {
    if (auto* music = Music(former)) music->Stop();
    if (auto* music = Music(next)) music->Play();
}

/// Afterwards it is as loud as before.
engine::Routine FadeOut(engine::Ref<engine::SoundSource> music, float seconds) {
    if (!music) co_return;
    float volume = music->volume;
    while (music && music->volume > 0) {
        // Takes an equal share of the first volume per second, however long the frames are: from
        // 0.8 with `seconds` at 1, a frame of 0.1 s takes 0.08. The music may go with its map
        // between two frames, hence the checks after the wait.
        music->volume -= volume * engine::Time::Delta() / seconds;
        co_await engine::NextFrame{};
    }
    if (!music) co_return;
    music->Stop();
    // Set back after Stop, or the end of the fade would be heard at full volume.
    music->volume = volume;
}

CharacterMovementController* User() {
    return WorldPlayerRegistry::Local<CharacterMovementController>();
}
/// To where one waits, with a look at the gate.
void Respawn() {
    Debug::Log("[JumpGame.InitJumpGameMap] : rewpawn");
    RespawnUser([](CharacterMovementController& user) {
        auto* gate = engine::Scenes::First<Game::JumpGameStartArea>();
        auto* camera = ThirdPersonCamera::instance();
        if (!gate || !camera || camera->cameraMode() == VIEW_MODE::SELF) return;
        const engine::Vector3 way = gate->Object().Position() - user.Object().Position();
        // The heading counts from the z axis towards x: a gate straight along x, as with way (8,
        // 0, 0), gives 90 degrees. The other angle stays as the user has it.
        camera->SetCameraRotation(glm::degrees(std::atan2(way.x, way.z)), camera->rotateY());
    });
}

/// The whole screen, below its buttons; null without one.
SceneObject* Screen() {
    auto* screen = engine::Scenes::First<WorldScreen>();
    return screen ? &screen->Object() : nullptr;
}

}  // namespace

void JumpTower::Init() {
    if (!Dispatcher()) return;
    Channel<World::JumpGameEnterEvent>()->handler.Add(
        *this, [this](const std::string&, const qwpb::DETowerOfHell* told) {
            if (told) OnJumpGameEnter(*told);
        });
    Channel<World::JumpGameRankEvent>()->handler.Add(
        *this, [this](const std::string& user, int32_t rank) { OnJumpGameRank(user, rank); });
    // Start is 0 until the first announcement; who stands at the gate before that has no round to
    // begin.
    Game::JumpGameStartArea::Entered().Add(*this, [this] {
        if (round_.start > 0) OnJumpGamePlayGround();
    });
    if (auto* game = Find<JumpGame>()) {
        game->OnDoubt.Add(*this, [this] {
            if (round_.start > 0) LoadUser();
        });
    }
    if (auto* pickUps = Find<PickUps>()) {
        pickUps->OnPickedUp.Add(*this, [this](const WorldPickUpObject&, int64_t gain) {
            if (round_.start > 0) TellCoin(gain);
        });
    }
}

void JumpTower::OnJumpGameRank(const std::string& user, int32_t rank) {
    if (auto* tags = Find<NameTags>()) tags->SetRank(user, rank);
    // Only those with a medal are shown.
    constexpr int32_t medals = 3;
    if (rank < 1 || rank > medals) return;
    // Ranks may come out of order. If rank 2 is told first, the list becomes an empty name and
    // then that user, so readers must expect empty places.
    first_.resize(std::max(first_.size(), size_t(rank)));
    first_[size_t(rank) - 1] = user;
    OnRank.Raise();
}

void JumpTower::OnMapLoaded() {
    hasMap_ = true;
    SetUp();
}
// The time that Prepare has set is static and would otherwise outlast this tower.
void JumpTower::Term() { TriggerSyncAnimation::SetTriggerTime({}); }

// --- A round ---------------------------------------------------------------------------------------

float JumpTower::ElapsedTimeSec() const { return float(Misc::ServerTime() - round_.start); }

// Changes of state go through here, so that the flag, which others read, is on just while the user
// climbs.
void JumpTower::SetState(STATE state) {
    state_ = state;
    WorldFlags::Set(isJumpGameRunning, state == STATE::STARTED);
}

void JumpTower::OnJumpGameEnter(const qwpb::DETowerOfHell& told) {
    Debug::LogFormat("[JumpGame.InitJumpGameData] : Level:{0}, SP:{1}", told.level(),
                     ::IsSavePointOn(told));
    // Told again after a broken connection: nobody who climbs is thrown out.
    if (told.starttime() == round_.start) return;
    // Has to be read before round_ is overwritten: what the user owns is loaded with the first
    // round alone.
    bool isFirst = round_.start == 0;
    round_ = {.start = told.starttime(),
              .seconds = told.playtime(),
              .level = told.level(),
              .isSavePointOn = ::IsSavePointOn(told)};
    cleared_.clear();
    for (const auto& clear : told.clearinfo()) {
        if (!Account::IsMe(clear.userid())) continue;
        // Steps come as text. What isn't a number is left out, and a step told twice counts once,
        // as this is a set.
        for (const std::string& step : clear.clearlist()) {
            if (auto number = engine::Text::Read<int32_t>(step)) cleared_.insert(*number);
        }
        break;
    }
    // Comes before SetUp: Wait goes on only in this state, and after a former climb it would
    // otherwise end at once and open the map early.
    SetState(STATE::INTER_MISSION);
    alarm_.Clear();
    first_.clear();
    OnRank.Raise();
    if (auto* tags = Find<NameTags>()) tags->ResetRanks();
    if (auto* clock = JumpGame::Clock()) clock->CountDown(round_.start);
    if (isFirst) LoadUser();
    SetUp();
}

void JumpTower::SetUp() {
    // Called for the map and for each new round; whichever of the first two comes last gets
    // through.
    if (!hasMap_ || round_.start == 0) return;
    if (map_.Levels() == 0) map_.FindLevels();
    Start(TellToWait());
    if (std::exchange(wasPlayed_, true)) Respawn();
    // The former round may still be waiting for its alarm. As Play reads round_ afresh, two of
    // them would both act on the new round.
    play_.Stop();
    play_ = Start(Play());
}

engine::Routine JumpTower::TellToWait() {
    co_await Tutorials::UntilFreeToLook();
    // The gate may have opened meanwhile.
    if (ElapsedTimeSec() < 0)
        WorldToast::Show<JumpGameToast>(TOAST_PRESET::NORMAL, "JumpGame_Toast_Intermission_Info");
}

// One round from the preparation to its end. The times are taken from the server's clock, so a
// user who begins late isn't given more: with 60 seconds to play and 55 gone, 5 are left and the
// alarm shows right after the start.
engine::Routine JumpTower::Play() {
    co_await engine::NextFrame{};
    Prepare();
    co_await Wait();
    // The climb doesn't begin in mid-air. Nor does it without a user, who may not be there yet.
    co_await engine::Until([] {
        auto* user = User();
        return user &&
               (user->JumpState() == JUMP_STATE::NONE || user->JumpState() == JUMP_STATE::LAND);
    });
    OnStartJumpGame();
    auto left = [this] { return float(round_.seconds) - ElapsedTimeSec(); };
    co_await engine::Until([left] { return left() < ALARM_SEC; });
    ShowAlarm();
    co_await engine::Until([left] { return left() <= 0; });
    // The state remains STARTED until the next announcement, so a step touched in between is still
    // reported.
    alarm_.Clear();
}

// Makes the map ready for the wait: the round's level is shown but closed. Coins are placed by
// cleared_, as a user who comes back into a running round may have been rewarded for some steps
// already.
void JumpTower::Prepare() {
    TriggerSyncAnimation::SetTriggerTime(round_.start);
    Game::JumpGameSaveObjectAreaRegistry::SetEnable(round_.isSavePointOn);
    map_.Show(round_.level);
    map_.Close();
    map_.PlaceCoins(cleared_);
    ResetSavePoints();
    if (auto* pickUps = Find<PickUps>()) pickUps->ShowGroup();
    PlayMusic("bgm_intermission", "bgm_playgame");
}

/// Until the user stands at the start of a round that has begun.
engine::Routine JumpTower::Wait() {
    if (SceneObject* screen = Screen()) ready_.Show("Jump/UIFX_Jump_Ready", *screen);
    bool isMusicOver = false;
    float read = 0;
    while (state_ == STATE::INTER_MISSION) {
        float elapsed = ElapsedTimeSec();
        SceneObject* ready = ready_.Get();
        auto* motion = ready ? ready->GetBelow<engine::ClipPlayer>() : nullptr;
        // "Go!" waits until the user has read what a card explains or a shop sells, unless he is called back before.
        const bool reads = Tutorials::AreOpen() || !FreeScreen::Read().empty();
        // While something is open, `read` keeps up with the time and the motion stands at 0.
        // Closed 3 seconds into the round, it plays from its beginning, and at 5 seconds shows its
        // second 2. Before the round both clamps keep it at 0.
        if (reads) read = std::max(elapsed, 0.0F);
        if (motion && !motion->clips.empty()) {
            motion->ShowAt(motion->clips.front()->name, std::max(elapsed - read, 0.0F));
        }
        // The exchange is reached only once the round has begun, so the fade starts a single time.
        if (elapsed >= 0 && !std::exchange(isMusicOver, true)) {
            if (auto* music = Music("bgm_intermission")) Start(FadeOut(*music, 1));
        }
        constexpr float patience = 10;
        // Counted from the true start, not from `read`. Who enters a round that is 30 seconds old
        // is therefore taken to the start at once, as soon as the user exists. The call below then
        // sets ON_GROUND, which ends this loop.
        if (elapsed > patience && User()) {
            CourseFall::TakeBack(*User());
            OnJumpGamePlayGround();
        }
        co_await engine::NextFrame{};
    }
    ready_.Clear();
}

// Reached by touching the start, or from Wait when patience ends. Before the round has begun the
// user is sent back to the waiting place; from then on ON_GROUND lets Play continue. Later touches
// of the start are merely told to the analytics as step 0.
void JumpTower::OnJumpGamePlayGround() {
    if (state_ != STATE::INTER_MISSION) return Tell("clear", "0");
    ElapsedTimeSec() >= 0 ? SetState(STATE::ON_GROUND) : Respawn();
}

void JumpTower::OnStartJumpGame() {
    Debug::Log("[JumpGame.OnStartJumpGame]");
    SetState(STATE::STARTED);
    WorldToast::Show<JumpGameToast>(TOAST_PRESET::NORMAL, "JumpGame_Toast_StartGame");
    map_.Open();
    // Until now the clock ran towards the start; from here it runs to the end, so a round from
    // 1000 with 60 seconds ends at 1060.
    if (auto* clock = JumpGame::Clock()) clock->CountDown(round_.start + round_.seconds);
    PlayMusic("bgm_playgame", "bgm_intermission");
    Tell("jmplayer", "");
}

void JumpTower::ShowAlarm() {
    SceneObject* screen = Screen();
    if (!screen) return;
    alarm_.Show("Jump/UIFX_Jump_AlarmLight", *screen,
                [](SceneObject& light) { light.SetPlace(0); });
}

void JumpTower::OnPlayer(PlayerInfo& player) {
    auto* user = player.IsLocal() ? player.Get<CharacterMovementController>() : nullptr;
    if (!user) return;
    // The handler keeps the bare pointer to the user's controller, so the connection must end in
    // OnPlayerReset before that player is gone.
    landing_ = user->jumpStateChanged.Add(*this, [this, user](JUMP_STATE before, JUMP_STATE now) {
        constexpr float deepest = 10;
        bool hasLanded = before == JUMP_STATE::FALL && now == JUMP_STATE::LAND;
        // A fall of exactly 10 is still no deep one. During the wait no fall leads back, however
        // deep it is.
        if (hasLanded && state_ == STATE::STARTED && user->FallDepth() > deepest) {
            JumpGame::JumpGameLocalRespawn(user->Object().name);
        }
    });
}
void JumpTower::OnPlayerReset(PlayerInfo& player) {
    if (player.IsLocal()) landing_.End();
}

// Both registries start over together, as touching save points also decides which dead zones are
// there. Done for a new round and at the top, from where a climb begins anew.
void JumpTower::ResetSavePoints() const {
    Game::JumpGameSaveObjectAreaRegistry::Init();
    Game::JumpGameDeadZoneAreaRegistry::Init();
}

void JumpTower::Tell(const std::string& name, const std::string& value) const {
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.jumpmaster.play",
        {{"region", JumpGame::Region()},
         {"level", std::to_string(map_.ValidLevel(round_.level))},
         {name, value}},
        AnalyticsType::Ferrow);
}

// The floor is 1 plus the number of markers at or below the user. With markers at heights 20 and
// 40, a coin taken at 25 is on floor 2. A marker that the map lacks adds nothing.
void JumpTower::TellCoin(int64_t gain) const {
    // How high up it was.
    int floor = 1;
    const PlayerInfo* user = WorldPlayerRegistry::Local();
    for (const char* kind : {"CoinObjectTracking_02", "CoinObjectTracking_03"}) {
        auto* place = TrackingObject::First(kind);
        bool isAbove = place && user && user->object &&
                       user->object->Position().y >= place->Object().Position().y;
        if (isAbove) ++floor;
    }
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.jumpmaster.quvelocoin",
        {{"level", std::to_string(map_.ValidLevel(round_.level))},
         {"floor", std::to_string(floor)},
         {"gain", std::to_string(gain)}},
        AnalyticsType::Ferrow);
}

// --- Rewards ---------------------------------------------------------------------------------------

void JumpTower::LoadUser(std::function<void(bool isKnown)> heard) {
    // Asks until an answer comes, 10 seconds after each failure. `heard` is called at most once:
    // the first failure tells it false, and the later tries go without it. With no server it isn't
    // called at all.
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    server->GetJumpGameInfo().Then(
        *this,
        [this, heard](const qwpb::ResGetTowerOfHell& told) {
            if (auto* game = Find<JumpGame>()) {
                game->user.eventCoins = told.eventcoin();
                game->user.eventRewards = {told.clearstep().begin(), told.clearstep().end()};
                game->SetItems({told.itemlist().begin(), told.itemlist().end()}, told.coin());
            }
            if (heard) heard(true);
            Start(RewardSeason(told));
        },
        [this, heard](const engine::RpcStatus& status, const std::string&) {
            Debug::LogFormat("[JumpGame.GetJumpGameInfo] error: {0}", status.detail);
            if (heard) heard(false);
            constexpr double later = 10;
            engine::After(*this, later, [this] { LoadUser(); });
        });
}

// The popups come one after the other, as the first is awaited. The answer is taken by value
// because the routine outlives the callback that got it.
engine::Routine JumpTower::RewardSeason(qwpb::ResGetTowerOfHell told) {
    if (told.has_rankingreward()) {
        if (auto* popup = RewardPopup::Show(told.rankingreward())) co_await popup->Open();
    }
    if (told.has_promotioncash()) RewardPopup::Show(told.promotioncash());
}

void JumpTower::ReqClearJumpGame(int32_t step) {
    if (state_ != STATE::STARTED) return;
    // A step already rewarded isn't sent again. At the top the save points still start over, so
    // that the next climb of the same round begins from below.
    if (cleared_.contains(step)) {
        if (step == MasterData::TowerOfHellPlayReward::TotalRewardStep()) ResetSavePoints();
        return;
    }
    auto* server = Static<World::RpcManager>::Instance();
    if (!server || !MasterData::TowerOfHellPlayReward::Get(step)) return;
    // Made once more in the next round, it would count there. What it has brought is asked for then.
    using Cleared = VezeZurozu::Net::Sent<qwpb::ResClearTowerOfHell>;
    // Keeps the start time of the round in which the step was touched. Each try runs this anew and
    // so notices when another round has begun since.
    auto clear = [=, this, round = round_.start]() -> Cleared {
        if (round == round_.start) return server->ClearJumpGame(step);
        LoadUser();
        return {};
    };
    AskSurely(
        *this, clear,
        [this, step, round = round_.start](const qwpb::ResClearTowerOfHell& told) {
            // The step was touched again before the first answer.
            if (round == round_.start && !cleared_.insert(step).second) return;
            // A second answer for the same step has left above, so nothing is added twice. One
            // from a former round gets here too: its coins count, but cleared_ belongs to the new
            // round and stays untouched.
            if (auto* game = Find<JumpGame>()) game->user.eventCoins += told.eventcoin();
            JumpGameUser::SetCoins(JumpGameUser::Coins() + told.rewardcoin());
            if (round == round_.start) return OnCleared(step, told);
            // Who came to the top at the last moment is told all the same.
            if (step == MasterData::TowerOfHellPlayReward::TotalRewardStep())
                Start(RewardTop(told));
        },
        [step](const engine::RpcStatus& status, const std::string&) {
            // The step hasn't been put into cleared_, so touching it again sends it anew.
            Debug::LogFormat("[JumpGame.ReqClearJumpGame] step({0}) error: {1}", step,
                             status.detail);
        });
}

void JumpTower::OnCleared(int32_t step, const qwpb::ResClearTowerOfHell& told) {
    if (step == MasterData::TowerOfHellPlayReward::TotalRewardStep()) {
        Start(RewardTop(told));
        ResetSavePoints();
        if (auto* shop = Find<JumpShop>()) shop->CheckPurchaseGuide();
    } else {
        WorldToast::Show<JumpGameNoTimerToast>(TOAST_PRESET::NORMAL, "JumpGame_Toast_GetAreaReward",
                                               step, told.rewardcoin());
        map_.TakeCoin(step);
        VezeZurozu::Audio::SoundManager::instance().Play("Jump/game_jumpmaster_coin");
    }
    // By now cleared_ holds the step, so whoever listens and reads ClearStep or Coins finds it
    // counted.
    OnStep.Raise(step);
    Tell("clear", std::to_string(step));
}

engine::Routine JumpTower::RewardTop(qwpb::ResClearTowerOfHell told) {
    if (told.rewardcoin() > 0) {
        auto* popup = RewardPopup::Show(told.roomrank(), told.rewardcoin());
        if (popup) co_await popup->Open();
    }
    if (told.eventcoin() > 0) {
        if (auto* popup = RewardPopup::Show(told.eventcoin())) co_await popup->Open();
    }
    bool wantsToGo = co_await WorldSystemPopup::Ask(
        {.text = "JumpGame_PopUp_FastRoomChange", .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    // Looked up after the question, which may stand open for long: a room found earlier could be
    // gone. Asking for the map code the user is in leads to the same map again.
    auto* room = Find<IWorldRoom>();
    if (wantsToGo && room && room->roomInfo()) room->ChangeRoom(room->roomInfo()->mapcode());
}

}  // namespace QuveloWorld
