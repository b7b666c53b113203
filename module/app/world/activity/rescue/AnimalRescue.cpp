/*
 * Runs the rescue courses of a room: it listens to room, ride and area events, keeps the user's
 * progress and moves the active save point as the server confirms it. Entering a save point or
 * clicking a goal goes through AnimalRescueClear and Report to the server, and the answer comes
 * back in OnCleared, which updates progress, rewards and the goal's popups. OnRefresh then tells
 * the map's objects and popups to look again. The room info must have set the isAnimalRescue flag
 * before OnMapLoaded and OnPlayer, which do nothing without it. When an answer may have been lost,
 * Reload fetches the user's data afresh.
 */
#include "module/app/world/activity/rescue/AnimalRescue.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.Common/phone/Retry.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/activity/rescue/AnimalRescueAchievementPopup.h"
#include "module/app/world/activity/rescue/AnimalRescueAreas.h"
#include "module/app/world/activity/rescue/AnimalRescueManagePopup.h"
#include "module/app/world/activity/rescue/AnimalRescueRankPopup.h"
#include "module/app/world/activity/rescue/AnimalRescueRewardPopup.h"
#include "module/app/world/activity/rescue/RiddenAnimal.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/room/IPortraitMode.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::AnimalRescue, "QuveloWorld.AnimalRescue")

namespace QuveloWorld {

using Game::AnimalRescueRewardPopup;
using MasterData::AnimalRescueMap;

namespace {

World::RpcManager* Server() { return Static<World::RpcManager>::Instance(); }
void PlaySound(std::string_view key) { VezeZurozu::Audio::SoundManager::instance().Play(key); }

// May be null, so callers that come here after a wait test it again.
CharacterMovementController* User() {
    return WorldPlayerRegistry::Local<CharacterMovementController>();
}

void ShowCoins(const qwpb::CashItem& cash) {
    WorldToast::Show(TOAST_PRESET::NORMAL, "AnimalRescue_Toast_Achievement_Reward", CashName(cash),
                     cash.changedcash());
}

/// How many rewards are seen before the user.
int MostRewards() {
    // This is the width of the window in IsAhead: with grade B the next step and the two after it
    // are shown.
    switch (QuveloSystemInfo::Grade()) {
        case QuveloSystemGrade::S:
        case QuveloSystemGrade::A: return 5;
        case QuveloSystemGrade::B: return 3;
        default: return 2;
    }
}

}  // namespace

void AnimalRescue::Init() {
    // Without a dispatcher nothing below is bound, neither the buttons nor the areas.
    if (!Dispatcher()) return;
    // Set on each room info and not only on a match, so the flag goes off again when the room is
    // of another kind or there is no info.
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [](const qwcommonpb::RoomInfo* room) {
        WorldFlags::Set(isAnimalRescue, room && IsAnimalRescueMap(*room));
    });
    // Comes for every player in the room, but the popups and map objects show only the user's own
    // state, so only his change raises OnRefresh.
    Channel<World::AnimalRescueChangeEquipEvent>()->handler.Add(
        *this, [this](const std::string& player, const qwpb::DEChangeAnimalRescueEquip* told) {
            if (!told || !WorldFlags::Is(isAnimalRescue)) return;
            RiddenAnimal::Ride(player, told->equipanimal().animalid(), told->equipanimal().level());
            if (Account::IsMe(player)) OnRefresh.Raise();
        });
    Channel<World::AnimalRescueLevelupEvent>()->handler.Add(
        *this, [](const std::string& player, const qwpb::DELevelUpAnimalRescue* told) {
            if (told) RiddenAnimal::SetLevel(player, told->animalid(), told->level());
        });
    WorldButtonBind::Pressed("RescueManage").Add(*this, Game::AnimalRescueManagePopup::Show);
    WorldButtonBind::Pressed("RescueAchievement")
        .Add(*this, Game::AnimalRescueAchievementPopup::Show);
    // Only the local player's entry counts here, since progress is reported for the user himself.
    Point::Entered().Add(*this, [this](Point& point, PlayerInfo& player) {
        if (WorldFlags::Is(isAnimalRescue) && player.IsLocal()) OnEnterAnimalRescueSavePoint(point);
    });
    // Unlike the save points this isn't limited to the local player: whoever has fallen is passed
    // on by id.
    Game::WorldGameRespawnedArea::Entered().Add(
        *this, [this](Game::WorldGameRespawnedArea&, PlayerInfo& player) {
            if (WorldFlags::Is(isAnimalRescue)) AnimalRescueRespawn(player.userId);
        });
}

void AnimalRescue::OnMapLoaded() {
    if (!WorldFlags::Is(isAnimalRescue)) return;
    auto sky = engine::Resources::Load<engine::Template>("AnimalRescue/Sky");
    // The check on sky_ keeps a second call from putting up a second sky.
    if (sky && !sky_) sky_ = engine::Instantiate(*sky);
    // Area_1 is opened without a click, so that there is a course to begin with. Further areas are
    // opened in OnClickAnimalRescueLockArea.
    AnimalRescueUser::SetUnlockArea("Area_1");
    auto* room = Find<IWorldRoom>();
    // Taken from the room and not drawn here, so that clients with the same room info give the
    // giraffes the same looks. Without room info the seed is 0.
    uint32_t seed =
        room && room->roomInfo() ? uint32_t(room->roomInfo()->sharedobjectrandomseed()) : 0;
    for (auto* giraffe : engine::Scenes::All<Game::AnimalRescueGiraffe>()) giraffe->Set(seed);
    // One guide at a time: the one for managing waits until the one for achievements is completed.
    // Closing the achievement popup creates it as well, so the user needn't load the map again.
    if (!RescueGuides::IsCompletedGuide(RescueGuides::FIRST_ACHIEVEMENT_GUIDE)) {
        guides.CreateGuide("RescueAchievement", RescueGuides::FIRST_ACHIEVEMENT_GUIDE);
    } else {
        guides.CreateGuide("RescueManage", RescueGuides::FIRST_MANAGE_GUIDE);
    }
    Reload();
}

void AnimalRescue::Term() {
    guides.Clear();
    if (sky_) Destroy(*sky_);
}

void AnimalRescue::OnPlayer(PlayerInfo& player) {
    // The flag is checked first, as players turn up in other kinds of rooms too.
    if (!WorldFlags::Is(isAnimalRescue) || !player.Plays() || !player.object) return;
    RiddenAnimal::Ride(player.userId, player.member.animalRescueId,
                       player.member.animalRescueLevel);
    // The user's data may have come before his character. What RideAsLeft had to put off in
    // OnUserData is done now.
    if (player.IsLocal()) RideAsLeft();
}

void AnimalRescue::RideAsLeft() {
    // Needs both the animal and the local player, and either may come first. So OnUserData and
    // OnPlayer both call this, and whichever comes second gets through.
    if (left_.animalid().empty() || !WorldPlayerRegistry::Local()) return;
    // Taken out of left_ at once, so it is used one time only. Otherwise a later OnPlayer would
    // put the user back on an animal he has changed since.
    qwpb::EquipAnimal left = std::exchange(left_, {});
    RiddenAnimal::Ride(Account::id(), left.animalid(), left.level());
}

// --- What the user has -----------------------------------------------------------------------------

engine::Routine AnimalRescue::LoadUserData() {
    // Made once outside the loop, so all tries wait on the same Retry. The loop ends when the data
    // has been taken over or there is no server any more.
    Retry later;
    while (Server() && !co_await AskUserData()) co_await later;
}

engine::RoutineOf<bool> AnimalRescue::AskUserData() {
    if (!Server()) co_return false;
    auto told = co_await Server()->GetAnimalRescueUserInfo();
    // Looked up after the wait and not held across it, as the room may have been left meanwhile.
    // The answer is then dropped and false returned.
    auto* rescue = RoomController::Find<AnimalRescue>();
    if (!told || !rescue) co_return false;
    rescue->OnUserData(*told);
    co_return true;
}

void AnimalRescue::OnUserData(const qwpb::ResGetAnimalRescueUserInfo& told) {
    // The new data goes in first and OnRefresh comes last, so listeners see progress, save points
    // and rewards that fit together.
    user.Set(told);
    left_ = told.equipanimal();
    RideAsLeft();
    // Each area has its own active save point, so each info is applied separately.
    for (const auto& info : told.areainfo()) ActivateSavePoint(info);
    // Every entry is taken on its own, and afterwards a single popup shows them together.
    for (const qwpb::CashItem& cash : told.promotioncash()) Reward::Of(cash).Take();
    if (told.promotioncash_size() > 0) {
        AnimalRescueRewardPopup::Show({told.promotioncash().begin(), told.promotioncash().end()});
    }
    OnRefresh.Raise();
}

// Also the way in which a new animal is added: OnCleared calls this with level 1 for the animal of
// a goal.
void AnimalRescue::SetLevel(const std::string& animal, int32_t level) {
    AnimalRescueUser::PetInfo info;
    info.set_id(animal);
    info.set_level(level);
    user.AddAnimalInfo(info);
    RiddenAnimal::SetLevel(Account::id(), animal, level);
    OnRefresh.Raise();
}

void AnimalRescue::RequestMileageReward(const std::string& area, int32_t step,
                                        std::function<void()> received,
                                        std::function<void()> failed) {
    // The caller hears of it even when nothing is sent. The achievement popup waits for one of the
    // two callbacks before it lets the user ask again.
    if (!Server()) return failed();
    Server()
        ->GetAnimalRescueMileageReward(area, step)
        .Then(
            *this,
            [this, area, received = std::move(received)](const qwpb::ResGetMileageReward& told) {
                if (const auto* known = user.GetClearInfo(area)) {
                    // The known info is const, so a copy is changed and put back. The received
                    // steps are replaced by the server's whole list, not added to, so hearing the
                    // same answer twice changes nothing.
                    AnimalRescueUser::ClearInfo info = *known;
                    *info.mutable_mileagestep() = told.step();
                    user.AddClearInfo(info);
                }
                if (told.has_cash()) {
                    Reward::Of(told.cash()).Take();
                    ShowCoins(told.cash());
                }
                // Before OnRefresh, so that the caller has already finished with its request when
                // its own refresh runs.
                received();
                OnRefresh.Raise();
            },
            [this, failed = std::move(failed)](const engine::RpcStatus& status,
                                               const std::string& label) {
                // The server may have given it.
                if (VezeZurozu::Net::IsLost(status)) {
                    NativeProxyService::SyncCredit();
                    Reload();
                }
                Debug::LogFormat("[AnimalRescue.GetAnimalRescueMileageReward] error: {0}",
                                 status.detail);
                OnRpcException()(status, label);
                failed();
            });
}

// --- The way ---------------------------------------------------------------------------------------

void AnimalRescue::ActivateSavePoint(const AnimalRescueUser::ClearInfo& info) {
    auto row = AnimalRescueMap::Get(info.area(), info.section());
    bool canSave = row && row->CanSave();
    for (Point* point : WorldConditionalActiveAreaRegistry::All()) {
        if (point->At(0) != info.area()) continue;
        point->SetActive(canSave && point->At(1) == info.section());
    }
}

AnimalRescue::Point* AnimalRescue::ActivePoint(std::string_view area) {
    return WorldConditionalActiveAreaRegistry::GetActive(
        [area](const Point& point) { return point.At(0) == area; });
}

void AnimalRescue::OnEnterAnimalRescueAreaSection(const std::string& area,
                                                  const std::string& section) {
    // Both are set before OnRefresh, because IsAhead reads area_ while the listeners run. The
    // respawn uses area_ as well.
    area_ = area;
    section_ = section;
    OnRefresh.Raise();
}

// True for a window of steps that begins right after the saved one. Saved at step 4 with grade B,
// next is 5 and the width 3, so 5, 6 and 7 are ahead while 4 and 8 aren't. False in an area where
// the user isn't, before anything is known of it, and when no step follows the saved one.
bool AnimalRescue::IsAhead(std::string_view area, std::string_view section) const {
    const auto* info = area == area_ ? user.GetClearInfo(area) : nullptr;
    auto saved = info ? AnimalRescueMap::Get(info->area(), info->section()) : nullptr;
    auto next = saved ? saved->Next() : nullptr;
    auto row = AnimalRescueMap::Get(area, section);
    return next && row && row->step >= next->step && row->step < next->step + MostRewards();
}

void AnimalRescue::OnEnterAnimalRescueSavePoint(const Point& point) {
    const std::string area = point.At(0);
    const std::string section = point.At(1);
    const Point* active = ActivePoint(area);
    auto saved = active ? AnimalRescueMap::Get(area, active->At(1)) : nullptr;
    auto entered = AnimalRescueMap::Get(area, section);
    // Going back doesn't lower the progress. With step 4 saved, entering 2 does nothing, entering
    // 4 is only told to analytics with reward 0, and entering 5 or 7 is reported. With no active
    // point in the area, or with no step after the saved one, the entered point is reported
    // whatever its step.
    if (saved && entered && saved->Next() && entered->step <= saved->step) {
        if (entered->step == saved->step) Tell(area, std::to_string(entered->step), 0);
        return;
    }
    AnimalRescueClear(area, section);
}

void AnimalRescue::AnimalRescueClear(const std::string& area, const std::string& section) {
    if (!Server()) return;
    auto row = AnimalRescueMap::Get(area, section);
    // An unknown section counts as a goal just like one that can't be saved at. OnCleared must
    // decide by the same test, or the answer would be treated as something else than what was
    // sent.
    bool isGoal = !row || !row->CanSave();
    // Whoever runs on isn't held up by the answer.
    if (isGoal && std::exchange(isAtGoal_, true)) return;
    Report(area, section, isGoal);
}

void AnimalRescue::Report(const std::string& area, const std::string& section, bool isGoal) {
    // Shared, because the lambda that sends and the one that hears the answer each keep their own
    // copy of what they capture. A plain number would still be 0 in the second.
    auto reports = std::make_shared<int>(0);
    auto report = [area, section, reports] {
        ++*reports;
        return Server()->ClearAnimalRescue(area, section);
    };
    AskSurely(
        *this, report,
        [=, this](const qwpb::ResClearAnimalRescue& told) {
            if (isGoal) isAtGoal_ = false;
            OnCleared(area, section, told);
            // The first one may have counted, and what it brought wasn't heard.
            if (*reports > 1) Reload();
        },
        [this, isGoal](const engine::RpcStatus& status, const std::string&) {
            Debug::LogFormat("[AnimalRescue.ClearAnimalRescue] error: {0}", status.detail);
            // Lifted on failure as well, else the goal couldn't be reported again.
            if (isGoal) isAtGoal_ = false;
            OnRpcException()(status, "AnimalRescue.ClearAnimalRescue");
        });
}

void AnimalRescue::OnCleared(const std::string& area, const std::string& section,
                             const qwpb::ResClearAnimalRescue& told) {
    // Must be read before AddClearInfo puts the new info in its place. A count that goes from 0 to
    // 1 gives isSaved, an unchanged one doesn't, and an area not known so far counts as 0.
    const auto* former = user.GetClearInfo(area);
    bool isSaved = told.areainfo().clearcnt() > (former ? former->clearcnt() : 0);
    user.AddClearInfo(told.areainfo());
    ActivateSavePoint(told.areainfo());
    if (told.has_cash()) Reward::Of(told.cash()).Take();
    auto row = AnimalRescueMap::Get(area, section);
    bool isGoal = !row || !row->CanSave();
    std::string animal = told.item().changed().item();
    // On the first clear without cash the animal is taken from the master data and not from the
    // answer's item. From the second clear on, or when there is cash, the item stays as it was
    // told.
    if (isSaved && !told.has_cash() && told.areainfo().clearcnt() == 1) {
        auto reward = MasterData::AnimalRescuePlayReward::GetAnimalReward(area);
        animal = reward ? reward->reward : "";
    }
    // On the way a toast is enough, so the run isn't interrupted. At the goal ShowGoal opens a
    // popup for the coins instead.
    if (!isGoal && told.has_cash()) {
        ShowCoins(told.cash());
        PlaySound("Jump/game_jumpmaster_coin");
    }
    if (isGoal) {
        // The item may be empty or something other than an animal; then there is no row and no
        // level to set.
        if (MasterData::AnimalRescueAnimal::Get(animal)) SetLevel(animal, 1);
        if (isSaved || told.has_cash()) Start(ShowGoal(area, animal, told));
    }
    // The row exists whenever this isn't the goal, so its step can be read. The last number is 2
    // with an item and 1 without, and 0 comes only from entering a point that is already saved.
    Tell(area, isGoal ? "Finish" : std::to_string(row->step), animal.empty() ? 1 : 2);
    OnRefresh.Raise();
}

// The parameters are taken by value because the routine outlives the call: the answer it was
// started from is gone after the first wait.
engine::Routine AnimalRescue::ShowGoal(std::string area, std::string animal,
                                       qwpb::ResClearAnimalRescue told) {
    bool isFirstTime = told.areainfo().clearcnt() == 1;
    auto saved = MasterData::AnimalRescueAnimal::Get(animal);
    if (auto* popup = saved ? AnimalRescueRewardPopup::Show(*saved) : nullptr) {
        co_await popup->Open();
        // Waits for the animal's popup, so that the guide doesn't appear underneath it.
        if (isFirstTime && area == "Area_1") {
            guides.CreateGuide("RescueManage", RescueGuides::RESCUE_GUIDE);
        }
    }
    auto* popup = told.has_cash() ? AnimalRescueRewardPopup::Show(told.cash()) : nullptr;
    if (popup) co_await popup->Open();
    // Asked for after the popups, as the character may have gone while they were open.
    if (User()) CourseFall::TakeBack(*User());
    std::string next = AnimalRescueUser::GetNextAreaKey(area);
    // Only the first clear opens something new. The row for step 1 shows that the next area
    // exists, so nothing is announced after the last one.
    if (isFirstTime && user.IsLockedArea(next) && AnimalRescueMap::Get(next, 1)) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "AnimalRescue_Toast_NewStageOpen");
    }
}

void AnimalRescue::Tell(const std::string& area, const std::string& stage, int reward) {
    QuveloAnalytics::CustomEvent(
        "quveloworld.animalrescue.play",
        engine::Json::Object().Set("area", area).Set("stage", stage).Set("reward", reward),
        AnalyticsType::Ferrow);
}

// --- Things of the map -----------------------------------------------------------------------------

bool AnimalRescue::OnClickAnimalRescueLockArea(const std::string& area) {
    // An area that is already open gives false too: true makes the lock play its opening, which
    // must happen only once.
    if (!user.IsLockedArea(area)) return false;
    if (!user.CanUnlockArea(area)) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "AnimalRescue_Toast_ImpossibleToEnter");
        return false;
    }
    AnimalRescueUser::SetUnlockArea(area);
    PlaySound("AnimalRescue/game_aa_areaunlock");
    OnRefresh.Raise();
    return true;
}

void AnimalRescue::OnClickAnimalRescueGoal(const std::string& area) {
    // The click names no section, so the area's last one is reported, by the same path as a save
    // point.
    auto last = AnimalRescueMap::GetLast(area);
    if (last && !user.IsLockedArea(area)) AnimalRescueClear(area, last->section);
}

void AnimalRescue::OnClickAnimalRescueTeleportToSave(const std::string& area) {
    Point* point = ActivePoint(area);
    if (!point || !user.GetClearInfo(area) || user.IsLockedArea(area)) {
        return WorldToast::Show(TOAST_PRESET::NORMAL, "AnimalRescue_Toast_NoSavePoint");
    }
    // One question at a time: further clicks are ignored until the running teleport has ended.
    if (teleport_.Done()) teleport_ = Start(TeleportToSave(*point));
}

engine::Routine AnimalRescue::TeleportToSave(engine::Ref<Point> point) {
    bool agrees = co_await WorldSystemPopup::Ask({.text = "QW_Popup_General_Portal",
                                                  .confirm = "COMMON_CONFIRM_OK",
                                                  .cancel = "COMMON_CONFIRM_CANCLE"});
    // Point and character are both checked again, since either may have gone while the question
    // was open.
    if (!agrees || !point || !User()) co_return;
    User()->Teleport(point->Object().Position(), point->Object().Angles());
}

void AnimalRescue::AnimalRescueRespawn(const std::string& fallen) const {
    CourseFall::Begin(fallen, [this](CharacterMovementController& character) {
        // Looked up when the character is about to be put back and not when the fall begins, so
        // the area and save point of that moment count.
        const Point* saved = user.GetClearInfo(area_) ? ActivePoint(area_) : nullptr;
        // Where one has fallen one would only fall again.
        if (!saved) return CourseFall::TakeBack(character);
        character.Teleport(saved->Object().Position(), saved->Object().Angles());
    });
}

// --- The ranking -----------------------------------------------------------------------------------

bool AnimalRescue::AskWorldRanking(Show show) {
    // False means that nothing was asked and show won't be called.
    if (!WorldFlags::Is(isAnimalRescue) || !Server()) return false;
    Server()->GetAnimalRescueWorldRank().Then(
        *this, [show = std::move(show)](const qwpb::ResGetAnimalRescueWorldRanking& told) {
            show(SCORE_TYPE::SCORE, {told.worldrank().begin(), told.worldrank().end()});
        });
    return true;
}

RankingBoardLook AnimalRescue::WorldBoard() const {
    return {.guide = "AnimalRescue/animalRescue_RankingBoardBG",
            .arrow = "AnimalRescue/UIFX_AR_UserMark",
            .title = "AnimalRescue_RankingBoard_Title"};
}

void AnimalRescue::OnClickAnimalRescueRankingObject() {
    auto* portrait = Find<IPortraitMode>();
    // When CheckPortrait answers true the click ends here, before anything is asked of the server.
    if (!Server() || (portrait && portrait->CheckPortrait())) return;
    Server()->GetAnimalRescueWorldRank().Then(
        *this,
        [](const qwpb::ResGetAnimalRescueWorldRanking& told) {
            Game::AnimalRescueRankPopup::Show(told);
        },
        OnRpcException());
}

}  // namespace QuveloWorld
