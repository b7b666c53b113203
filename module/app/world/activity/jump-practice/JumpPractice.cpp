/*
 * Runs the practice courses on the user's side. Messages from the room name the course and its
 * world record; SetUp prepares the map once both the course and the map are there. A run goes from
 * READY through TRANSITION to STARTED and back through TRANSITION, each transition waiting for the
 * server's answer. As answers may come late, each run has a number that the callbacks compare
 * before they touch the state or the clock. The end of a run updates the user's records, then
 * shows the popups one by one and reports the result.
 */
#include "module/app/world/activity/jump-practice/JumpPractice.h"

#include <algorithm>
#include <optional>

#include "engine/audio/SoundSource.h"
#include "engine/base/Record.h"
#include "engine/graphics/Particles.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/Misc.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeRewardPopup.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpGameAreas.h"
#include "module/app/world/activity/jump-tower/JumpGameSavePoints.h"
#include "module/app/world/area/TrackingObject.h"
#include "module/app/world/area/coin/PickUps.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::JumpPractice, "QuveloWorld.JumpPractice")

namespace QuveloWorld {

using Star = qwpb::JumpPracticeClearState;
using Game::JumpGamePracticeRewardPopup;
using MasterData::TowerOfTraining;

namespace {

// The order matters twice: it gives the bits in CodeOf and the order in which the star popups
// appear.
constexpr Star stars[] = {qwpb::JPClearStarBronze, qwpb::JPClearStarSilver, qwpb::JPClearStarGold};

void PlaySound(std::string_view name) {
    VezeZurozu::Audio::SoundManager::instance().Play("Jump/game_jumpmaster_" + std::string(name));
}

const qwcommonpb::RoomInfo* Room() {
    auto* room = RoomController::Find<IWorldRoom>();
    return room ? room->roomInfo() : nullptr;
}

// The pointer leads into the answer and is valid only as long as that is; null when the answer
// lacks the state.
const qwpb::JumpPracticeClearInfo* Find(const qwpb::ResEndJumpPractice& told, Star state) {
    auto found =
        std::ranges::find(told.clearinfo(), state, &qwpb::JumpPracticeClearInfo::clearstate);
    return found == told.clearinfo().end() ? nullptr : &*found;
}

/// 0 for none, then bronze, silver, gold, the pairs and all three; 8 for who had them all before.
int CodeOf(const qwpb::ResEndJumpPractice& told, bool hadAll) {
    // Tested first, since the answer alone can't tell who had all the stars before the run.
    if (hadAll) return 8;
    // Indexed by a bit set: bronze is 1, silver 2, gold 4. Bronze and gold make 5, and codes[5] is
    // 6; gold alone makes 4, and codes[4] is 3.
    constexpr int codes[] = {0, 1, 2, 4, 3, 6, 5, 7};
    size_t earned = 0;
    for (size_t i = 0; i < std::size(stars); ++i)
        earned |= size_t(Find(told, stars[i]) != nullptr) << i;
    return codes[earned];
}

}  // namespace

bool JumpPractice::IsOwner() {
    const qwcommonpb::RoomInfo* room = QuveloWorld::Room();
    return room && Account::IsMe(room->owner());
}

// The pointer leads into records_, which LoadUser and OnEnded change; don't keep it beyond them.
const qwpb::JumpPracticeUserInfo* JumpPractice::RecordOf(std::string_view course) const {
    auto found = std::ranges::find(records_, course, &qwpb::JumpPracticeUserInfo::mapid);
    return found == records_.end() ? nullptr : &*found;
}

// A null record means no star, so callers can pass the result of RecordOf unchecked. The states
// are stored as plain ints, hence the cast.
bool JumpPractice::HasStar(const qwpb::JumpPracticeUserInfo* record, Star star) {
    return record && std::ranges::count(record->clearstate(), int(star)) > 0;
}

void JumpPractice::Init() {
    // Without a dispatcher nothing is subscribed, not even the start area.
    if (!Dispatcher()) return;
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [](const qwcommonpb::RoomInfo* room) {
        // Having no room clears the flag as well, so that OnStartArea does nothing outside a
        // practice map.
        WorldFlags::Set(isJumpGamePractice, room && IsJumpGamePracticeMap(*room));
    });
    Channel<World::JumpGamePracticeChangeMapEvent>()->handler.Add(
        *this, [this](const std::string&, const qwpb::DEUpdateJumpPracticeLevel* told) {
            if (told) OnCourse(*told);
        });
    Channel<World::JumpGamePracticeWorldRecordEvent>()->handler.Add(
        *this, [this](const std::string&, const qwpb::DEJumpPracticeWorldRecord* told) {
            if (told) OnWorldRecord(*told);
        });
    Game::JumpGameStartArea::Entered().Add(*this, [this] { OnStartArea(); });
    if (auto* game = WorldFeature::Find<JumpGame>()) {
        game->OnDoubt.Add(*this, [this] {
            // Before the first course is known there is nothing to renew; OnCourse loads the
            // user's data then.
            if (!level_.empty()) LoadUser();
        });
    }
}

// The map and the course may come in either order. Each side calls SetUp, and the later one gets
// through.
void JumpPractice::OnMapLoaded() {
    hasMap_ = true;
    SetUp();
}

// --- The course ------------------------------------------------------------------------------------

template <typename Event>
void JumpPractice::TakeWorldRecord(const Event& told) {
    // The time comes in milliseconds: 83450 becomes 83.45 seconds. An empty user name marks that
    // there is no record, whatever the time says.
    best_ = {.user = told.worldrecordusername(),
             .picture = told.worldrecorduserthumbnailurl(),
             .seconds = double(told.worldrecodetime()) / 1000,
             .seasonEnd = told.seasoncleartime()};
    OnRefresh.Raise();
}

void JumpPractice::OnCourse(const qwpb::DEUpdateJumpPracticeLevel& told) {
    Debug::LogFormat("[JumpGame.InitJumpGamePracticeData] Level{0}, WRU{1}, WRT{2}",
                     told.maplevel(), told.worldrecordusername(), told.worldrecodetime());
    // Told again after a broken connection: whoever runs goes on.
    if (told.maplevel() == level_) return TakeWorldRecord(told);
    // Must be read before level_ is overwritten: the first course loads the user's data, while
    // later ones are announced by a toast.
    bool isFirst = level_.empty();
    level_ = told.maplevel();
    // Ends a run on the former course. A start that is still waiting for its answer finds the
    // state changed and is dropped.
    state_ = STATE::READY;
    if (auto* clock = JumpGame::Clock()) clock->Stop();
    // Comes after level_ is set, because it raises OnRefresh and listeners may ask for the course.
    TakeWorldRecord(told);
    SetUp();
    if (isFirst) return LoadUser();
    auto course = TowerOfTraining::Get(level_);
    WorldToast::Show<JumpGameNoTimerToast>(TOAST_PRESET::NORMAL, "JumpPractice_Toast_Change_Level",
                                           course ? course->ColorTitleText() : level_);
}

void JumpPractice::OnWorldRecord(const qwpb::DEJumpPracticeWorldRecord& told) {
    // News of another course's record would otherwise replace the one shown for this course.
    if (told.maplevel() == level_) TakeWorldRecord(told);
}

void JumpPractice::SetUp() {
    if (!hasMap_ || level_.empty()) return;
    // The exchange makes the welcome appear once; each later set-up means another course or a
    // newly loaded map, and moves the user back instead.
    if (!std::exchange(wasSetUp_, true)) {
        WorldToast::Show<JumpGameNoTimerToast>(TOAST_PRESET::NORMAL,
                                               IsOwner() ? "JumpPractice_Toast_Welcome_RoomMaster"
                                                         : "JumpPractice_Toast_Welcome_Friend");
    } else {
        RespawnUser();
    }
    ShowCourse();
    Game::JumpGameDeadZoneAreaRegistry::Init();
    if (auto* pickUps = WorldFeature::Find<PickUps>()) pickUps->ShowGroup();
    auto* music = TrackingObject::First("bgm_practice");
    auto* source = music ? music->Object().Get<engine::SoundSource>() : nullptr;
    // Music that already plays goes on through a change of course instead of starting over.
    if (source && !source->Playing()) source->Play();
    ShowLines(false);
}

// Only objects whose name is a key of the course table are touched, so the rest of the map stays
// as it is.
void JumpPractice::ShowCourse() const {
    for (auto& [name, object] : ObjectsNamed(
             [](const std::string& name) { return TowerOfTraining::Get(name) != nullptr; })) {
        object->SetActive(name == level_);
    }
}

// Marks the line that the user has to cross next: the start while waiting, the finish while
// running. A map without one of the places is accepted.
void JumpPractice::ShowLines(bool isRunning) const {
    for (const auto& [kind, isShown] :
         {std::pair("effect_startpoint", !isRunning), {"effect_finishpoint", isRunning}}) {
        auto* place = TrackingObject::First(kind);
        if (!place) continue;
        for (auto* effect : place->Object().GetAllBelow<engine::Particles>()) {
            if (isShown) {
                effect->Play();
            } else {
                effect->Stop();
                effect->Clear();
            }
        }
    }
}

// Replaces the whole list of records, and gives the coins, rewards and items to JumpGame if that
// feature is there. After an error it asks again ten seconds later, and goes on so until an answer
// comes.
void JumpPractice::LoadUser() {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    server->GetJumpGamePractice().Then(
        *this,
        [this](const qwpb::ResGetJumpPracticeUserInfo& told) {
            records_ = {told.userinfo().begin(), told.userinfo().end()};
            if (auto* game = WorldFeature::Find<JumpGame>()) {
                game->user.eventCoins = told.eventcrowncoin();
                game->user.eventRewards = {told.clearstep().begin(), told.clearstep().end()};
                game->SetItems({told.itemlist().begin(), told.itemlist().end()}, told.jumpcoin());
            }
            OnRefresh.Raise();
        },
        [this](const engine::RpcStatus& status, const std::string&) {
            Debug::LogFormat("[JumpGame.GetJumpGamePractice] error: {0}", status.detail);
            constexpr double later = 10;
            engine::After(*this, later, [this] { LoadUser(); });
        });
}

// --- A run -----------------------------------------------------------------------------------------

void JumpPractice::StopRun() {
    state_ = STATE::READY;
    if (auto* clock = JumpGame::Clock()) clock->Stop();
    ShowLines(false);
}

void JumpPractice::OnStartArea() {
    // Who goes back there gives up.
    if (WorldFlags::Is(isJumpGamePractice) && state_ != STATE::READY) StopRun();
}

void JumpPractice::ReqStartJumpGamePractice() {
    auto* server = Static<World::RpcManager>::Instance();
    // READY is required, so crossing the line again while a start is pending or a run goes on does
    // nothing.
    if (!server || state_ != STATE::READY || level_.empty()) return;
    state_ = STATE::TRANSITION;
    PlaySound("whistle");
    // The user may have gone back to the start area meanwhile, or run anew.
    auto waits = [this, run = ++run_] { return run == run_ && state_ == STATE::TRANSITION; };
    auto begin = [server, waits]() -> VezeZurozu::Net::Sent<qwpb::ResStartJumpPractice> {
        if (!waits()) return {};
        // Read within the function, so a repeated request carries the time of the repetition.
        return server->StartJumpGamePractice(Misc::ServerTime());
    };
    AskSurely(
        *this, begin,
        [this, waits](const qwpb::ResStartJumpPractice& told) {
            // The clock counts from the server's start time, not from the moment when the answer
            // arrives.
            if (waits()) OnStarted(told.startpracticetime());
        },
        [this, waits](const engine::RpcStatus& status, const std::string&) {
            Debug::LogFormat("[JumpGame.StartJumpGamePractice] error: {0}", status.detail);
            if (waits()) StopRun();
        });
}

void JumpPractice::OnStarted(double time) {
    state_ = STATE::STARTED;
    if (auto* clock = JumpGame::Clock()) clock->CountUp(time);
    ShowLines(true);
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.practicemode.play",
        {{"region", JumpGame::Region()}, {"pmplayer", ""}, {"stage", level_}},
        AnalyticsType::Ferrow);
}

void JumpPractice::ReqEndJumpGamePractice() {
    auto* server = Static<World::RpcManager>::Instance();
    // Only a run that the server has confirmed can be ended; crossing the finish in READY or
    // TRANSITION does nothing.
    if (!server || state_ != STATE::STARTED) return;
    state_ = STATE::TRANSITION;
    PlaySound("end");
    // Made once more in the user's next run, it would end that one. What it has brought is asked for then.
    auto end = [this, server, run = run_]() -> VezeZurozu::Net::Sent<qwpb::ResEndJumpPractice> {
        if (run == run_) return server->EndJumpGamePractice();
        LoadUser();
        return {};
    };
    AskSurely(
        *this, end,
        // A new world record is told to all, maybe before this answer.
        [this, run = run_, former = best_](const qwpb::ResEndJumpPractice& told) {
            OnEnded(run, told, former);
        },
        [this, run = run_](const engine::RpcStatus& status, const std::string&) {
            OnEndFailed(run, status);
        });
}

void JumpPractice::OnEndFailed(int run, const engine::RpcStatus& status) {
    Debug::LogFormat("[JumpGame.EndJumpGamePractice] error: {0}\n level:{1}", status.detail,
                     level_);
    // A run that was given up or followed by another has already set its own state, which must not
    // be overwritten. The error is passed on below in either case.
    if (run == run_ && state_ == STATE::TRANSITION) {
        // Else the finish can be crossed again.
        status.detail == ServerCodes::runRefused ? StopRun() : void(state_ = STATE::STARTED);
    }
    OnRpcException()(status, "EndJumpGamePractice");
}

// Also handles the answer to an older run: its rewards, record and popups still count, but the
// clock and the state belong to the newer run and stay untouched.
void JumpPractice::OnEnded(int run, const qwpb::ResEndJumpPractice& told, const WorldRecord& best) {
    const qwpb::JumpPracticeUserInfo& record = told.userinfo();
    auto* clock = JumpGame::Clock();
    if (clock && run == run_) {
        // Puts the time that the server measured in place of the one that the clock has counted
        // here.
        clock->SetTime(std::chrono::duration<double>(ClearTimeSpan(record)).count(),
                       TimeText::Hundredths::Yes);
    }
    if (run == run_) StopRun();
    for (const auto& info : told.clearinfo()) {
        if (Reward reward = Reward::Of(info.cash())) reward.Take();
    }
    // A copy, because the pointer from RecordOf is no longer valid once the list changes below.
    // The popups and the report need the record as it was before this run.
    std::optional<qwpb::JumpPracticeUserInfo> former;
    if (const auto* known = RecordOf(record.mapid())) former = *known;
    // Removing before adding keeps one record for each course.
    std::erase_if(records_, [&](const auto& known) { return known.mapid() == record.mapid(); });
    records_.push_back(record);
    Start(JumpPracticeReward(told, former,
                             best.user.empty() ? std::nullopt : std::optional(best.seconds)));
    OnRefresh.Raise();
    // Judged by the former record: a run that completes the three stars is reported by its own
    // code, and only later runs by 8.
    TellReward(told, std::ranges::all_of(stars, [&](Star star) {
                   return HasStar(former ? &*former : nullptr, star);
               }));
}

void JumpPractice::TellReward(const qwpb::ResEndJumpPractice& told, bool hadAll) const {
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.practicemode.reward",
                                             {{"region", JumpGame::Region()},
                                              {"stage", level_},
                                              {"reward", std::to_string(CodeOf(told, hadAll))}},
                                             AnalyticsType::Ferrow);
}

// Takes its parameters by value, because it goes on after OnEnded has returned and the answer may
// be gone by then.
engine::Routine JumpPractice::JumpPracticeReward(qwpb::ResEndJumpPractice told,
                                                 std::optional<qwpb::JumpPracticeUserInfo> former,
                                                 std::optional<double> worldRecord) {
    using Popup = JumpGamePracticeRewardPopup;
    double seconds = double(told.userinfo().cleartime()) / 1000;
    // The stars held before the run; the loop at the end adds the new ones as they are shown.
    std::vector<Star> owned;
    if (former) {
        for (int star : former->clearstate()) owned.push_back(Star(star));
    }
    // At most one of these three popups appears, and the world record goes before the user's own.
    // The namespace is written out because the class inherits another Find, which would hide this
    // one.
    if (QuveloWorld::Find(told, qwpb::JPWorldRecord)) {
        if (auto* popup = Popup::CreateRecord(qwpb::JPWorldRecord, worldRecord, seconds)) {
            co_await popup->Open();
        }
    } else if (QuveloWorld::Find(told, qwpb::JPMyRecord)) {
        std::optional<double> best;
        // The best time before this run, while seconds is the time of the run itself. Without a
        // former record the popup shows the placeholder.
        if (former) best = double(former->clearhighscore()) / 1000;
        if (auto* popup = Popup::CreateRecord(qwpb::JPMyRecord, best, seconds)) {
            co_await popup->Open();
        }
    } else if (QuveloWorld::Find(told, qwpb::JPNone)) {
        if (auto* popup = Popup::CreateClear(seconds)) co_await popup->Open();
    }
    for (Star star : stars) {
        const auto* info = QuveloWorld::Find(told, star);
        if (!info) continue;
        if (auto* popup = Popup::CreateStar(info->cash(), owned, star)) co_await popup->Open();
        // Added after its popup, so that the next one shows it as owned. A first run that earns
        // bronze and silver shows bronze as new, then bronze as owned and silver as new.
        owned.push_back(star);
    }
}

}  // namespace QuveloWorld
