/*
 * Runs the local side of a fishing session as a small state machine. OnEnable puts it in WAIT,
 * AwaitBite starts a timed countdown that asks Fishing to start the game, Fight opens the game and
 * hands its outcome to Fishing, and Land and ShowCatch play the result. Fishing is told of each
 * step's end and is looked up anew each time, so a missing one is simply skipped. The state and
 * the line position are kept apart, yet both announce themselves through one shared event, which
 * the cast button listens to. OnDisable closes the windows and returns to NONE.
 */
#include "module/app/world/activity/fishing/FishingUser.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/fishing/Fishing.h"
#include "module/app/world/activity/fishing/tackle/WorldFishingItemController.h"
#include "module/app/world/activity/treasure/Treasure.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/item/WorldRewardToast.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/WorldScreen.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/screen/WorldTutorialController.h"

ENGINE_TYPE(QuveloWorld::FishingUser, "QuveloWorld.FishingUser")

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Hovering;
using VezeZurozu::Net::HoverKind;
using VezeZurozu::Net::RoomController;

namespace {

// One event for the whole program, not one per component, so a listener can subscribe before any
// FishingUser exists and needs no new subscription when another one takes its place.
engine::Global<engine::Event<>> changed;

// The name is the tail of the sound's path: "cast" plays "Fishing/game_fishing_cast".
void PlaySound(std::string_view name) {
    VezeZurozu::Audio::SoundManager::instance().Play("Fishing/game_fishing_" + std::string(name));
}

void ShowFeedButton(bool isShown) {
    if (auto* capture = RoomController::Find<Capture>()) capture->ShowSimpleFeedButton(isShown);
}

/// What the collection has gained.
void TellCollection(const qwpb::FishingResult& result) {
    // A new fish wins over a new record, so one catch gives at most one of these two messages. The
    // grade message below is separate and may follow either.
    if (result.newfish()) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_CollecteComplete_New");
    } else if (result.updatesize()) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_CollecteComplete_Record");
    }
    if (!result.newgrade()) return;
    std::string grade = result.species().grade();
    // The text keys spell the grade with a capital: "gold" becomes "QW_Collection_Grade_Gold". The
    // test for empty guards the access to the first letter.
    if (!grade.empty()) grade[0] = char(std::toupper(grade[0]));
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_CollecteComplete_Grade",
                     WorldLocalization::Get("QW_Collection_Grade_" + grade));
}

}  // namespace

engine::Event<>& FishingUser::Changed() { return *changed; }

// The state must be stored before anything else here, because IsWaiting reads it for the ready
// flag and for the exit popup. The event comes last, so listeners find flags and popup already in
// step with the new state.
void FishingUser::SetState(STATE state) {
    state_ = state;
    WorldFlags::Set(isFishingMode, state != STATE::NONE);
    WorldFlags::Set(isFishingReady, IsWaiting());
    WorldFlags::Set(isFishingPulling, state == STATE::FISHING);
    WorldFlags::Set(isFishingResult, state == STATE::RESULT);
    OfferExit(IsWaiting());
    changed->Raise();
}

void FishingUser::SetLine(LINE line) {
    line_ = line;
    changed->Raise();
}

// May be called again with the same value: an exit popup that is still open is kept, so going from
// WAIT to READY neither closes nor doubles it. The button in it asks Fishing to leave and does not
// change the state here.
void FishingUser::OfferExit(bool isOpen) {
    if (!isOpen && exit_) exit_->Close();
    if (!isOpen || (exit_ && exit_->IsOpen())) return;
    exit_ = WorldExitContentsPopup::Create(WorldLocalization::Get("QW_Fishing_Mode_Info"),
                                           WorldLocalization::Get("QW_Button_Fishing_Exit"), [] {
                                               if (auto* fishing = RoomController::Find<Fishing>())
                                                   fishing->AskToLeave();
                                           });
    if (exit_) exit_->Open();
}

void FishingUser::OnEnable() {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    if (user) user->SetIdleState();
    LookAtWater();
    for (HoverKind kind : {HoverKind::Object, HoverKind::State}) Hovering::HideAll(kind, *this);
    // Sets the flags and opens the exit popup, so it has to come before the watchers below, which
    // rely on that state.
    SetState(STATE::WAIT);
    // A broken connection closes all popups, and may come back.
    engine::Watch(
        *this, [this] { return bool(game_); },
        [this](bool isThere) {
            // isFighting_ tells a game that vanished by itself from one that has reported its end.
            // EndGame clears it first, so a game that closes after its result is not reported
            // again as lost.
            if (!isThere && isFighting_) EndGame(false);
        });
    // Brings the exit popup back when it has gone while the user still waits for a cast or a bite.
    WorldActionStrip::KeepOpen(
        *this, [this] { return IsWaiting() && !exit_; }, [this] { OfferExit(true); });
    FishingTackle::Changed().Add(*this, [this] {
        // The rod in the hand changes while nothing is cast; in the other states a change of
        // tackle is not shown from here.
        if (state_ == STATE::WAIT) stay->ShowRod(FishingTackle::Rod());
    });
    OpenTutorial();
}

// Ends with NONE, which clears the four flags, closes the exit popup and tells the listeners.
void FishingUser::OnDisable() {
    if (game_) game_->Close();
    if (card_) card_->Close();
    if (tutorial_) Destroy(*tutorial_);
    WorldBasePopup::CloseActive<WorldFishingItemController>();
    ShowFeedButton(false);
    SetState(STATE::NONE);
}

void FishingUser::OpenTutorial() {
    auto* tutorial = WorldTutorialController::Show("Fishing/Tutorial");
    if (!tutorial) return;
    tutorial_ = tutorial->Object();
    // Behind it nobody casts.
    tutorial->onChangePage.Add(
        *this, [this](int page) { SetState(page < 1 ? STATE::WAIT : STATE::FISHING); });
}

// --- The line --------------------------------------------------------------------------------------

void FishingUser::Wait() {
    countdown_.Stop();
    // A view exists after Look has made one for the fight or the catch. Without one the camera
    // stays as the user has turned it.
    if (view_) LookAtWater();
    SetLine(LINE::In);
    SetState(STATE::WAIT);
}

void FishingUser::AwaitBite(int seconds) {
    WorldBasePopup::CloseActive<WorldFishingItemController>();
    SetState(STATE::READY);
    PlaySound("cast");
    // An earlier countdown must end before the new one starts, or both would reach StartGame.
    countdown_.Stop();
    countdown_ = Start(CountDown(seconds));
}

// The steps take seconds - 3, then 1, then 1.6, so the game is asked for 0.4 seconds before the
// given time. With 10 seconds: bite at 7, count at 8, StartGame at 9.6. Wait, Fight and Land stop
// the routine through countdown_.
engine::Routine FishingUser::CountDown(int seconds) {
    constexpr float notice = 3;
    SetLine(LINE::Out);
    co_await engine::Seconds(float(seconds) - notice);
    SetLine(LINE::Bites);
    PlaySound("bite");
    co_await engine::Seconds(1);
    SetLine(LINE::Counts);
    if (WorldFishingObjectArea* area = stay->Area()) area->PlayBaitEffect();
    constexpr float count = 1.6F;
    co_await engine::Seconds(count);
    SetLine(LINE::Out);
    if (auto* fishing = RoomController::Find<Fishing>()) fishing->StartGame();
}

// --- The fight -------------------------------------------------------------------------------------

void FishingUser::Fight(const qwpb::FishSpecies& species) {
    countdown_.Stop();
    SetLine(LINE::In);
    SetState(STATE::FISHING);
    Look(3, 0, 35, 0.8333333F, true);
    FishingStay::ClearScreen();
    if (game_) game_->Close();
    game_ = WorldFishingController::Catch(species);
    // Without a game nobody could report an end, so the fight counts as lost at once and
    // isFighting_ stays false.
    if (!game_) return EndGame(false);
    game_->onFishing.Add(*this, [this](auto) { stay->Pull(); });
    game_->onEndGame.Add(*this, [this](bool isLanded) {
        // Kept here because Land closes the game, while ShowCatch needs the answer later to choose
        // effect and sound.
        wasLucky_ = game_ && game_->IsLuckySuccess();
        EndGame(isLanded);
    });
    isFighting_ = true;
}

void FishingUser::EndGame(bool isLanded) {
    isFighting_ = false;
    if (auto* fishing = RoomController::Find<Fishing>()) fishing->EndGame(isLanded);
}

// Closes the game and turns the camera to the avatar, then starts the white flash 1.883 seconds
// later. ShowCatch plays the outcome itself.
void FishingUser::Land() {
    countdown_.Stop();
    SetLine(LINE::In);
    SetState(STATE::RESULT);
    if (game_) game_->Close();
    PlaySound("reel");
    Look(1.5F, 130, 25, 0.7083333F, false);
    constexpr double whiteOut = 1.883;
    engine::After(*this, whiteOut, [this] { ShowOnScreen(white_, "UIFX_WhiteOut"); });
}

// Both outcomes end in EndShow, even if the card could not be created, so Fishing can go on in any
// case.
engine::Routine FishingUser::ShowCatch(FishingStay::Result result) {
    Look(2.5F, 170, 15, 0.7083333F, false);
    if (!result->success()) {
        ShowOnScreen(effect_, "UIFX_FS_Fail");
        PlaySound("fail");
        constexpr float pause = 3.5F;
        co_await engine::Seconds(pause);
    } else {
        ShowOnScreen(effect_, wasLucky_ ? "UIFX_FS_Lucky" : "UIFX_FS_Success");
        PlaySound(wasLucky_ ? "lucky" : "success");
        using TYPE = WorldFishingRewardView::TYPE;
        TYPE type = WorldFishingRewardView::TypeOf(*result);
        if (type == TYPE::ITEM) {
            QuveloAnalytics::CustomEvent("quveloworld.fishing.reward",
                                         engine::Json::Object()
                                             .Set("type", "coin")
                                             .Set("reason", "fish")
                                             .Set("quantity", result->cash().changedcash()),
                                         AnalyticsType::Ferrow);
        }
        CheckQuests("fishingsuccess");
        CheckQuests("getselectedfish", result->species().species());
        card_ = WorldBasePopup::Create<WorldFishingRewardView>(WorldBasePopup::LAYER::CONTENTS);
        if (card_) {
            // The content has to be in place before Open. The feed button stays for as long as the
            // await on the card lasts.
            card_->SetContent(*result, Treasure::treasureBoxName());
            ShowFeedButton(true);
            auto* toast = type == TYPE::ITEM ? WorldBasePopup::Create<WorldRewardToast>() : nullptr;
            if (toast) {
                toast->Open(2);
                // Started beside the card and not awaited, so the coin flies while the card is
                // open.
                Start(ShowFishingRewardEffect(card_->iconCoin, toast->iconCoin));
            }
            co_await card_->Open();
            ShowFeedButton(false);
        }
        // A treasure is no fish for the collection, so its result is not searched for news.
        if (type != TYPE::TREASURE) TellCollection(*result);
    }
    if (auto* fishing = RoomController::Find<Fishing>()) fishing->EndShow();
}

// Card and notice may be gone after a wait, hence the tests of `from` and `to` after the pauses.
// The coin appears after 1 second at the card, moves to the notice after 2 and is cleared after 5.
engine::Routine FishingUser::ShowFishingRewardEffect(engine::Ref<engine::SceneObject> from,
                                                     engine::Ref<engine::SceneObject> to) {
    co_await engine::Seconds(1);
    auto* screen = engine::Scenes::First<WorldScreen>();
    if (!screen || !from) co_return;
    coin_.Show("Fishing/UIFX_FS_coin_2D", screen->Object(),
               [place = from->Position()](engine::SceneObject& coin) { coin.SetPosition(place); });
    co_await engine::Seconds(1);
    if (coin_.Get() && to) coin_.Get()->SetPosition(to->Position());
    co_await engine::Seconds(3);
    coin_.Clear();
}

// --- What is seen ----------------------------------------------------------------------------------

void FishingUser::Look(float distance, float turn, float pitch, float height, bool isFixed) {
    // Removed at once, so the old view is gone before a new one is made. It also goes when the
    // tests below end the method early.
    if (view_) DestroyNow(*view_);
    auto* camera = ThirdPersonCamera::instance();
    PlayerInfo* player = WorldPlayerRegistry::Local();
    if (!camera || camera->cameraMode() != VIEW_MODE::TPS || !player || !player->object) return;
    view_ = engine::SceneObject::Create("View", Object());
    // `turn` counts from where the avatar faces: facing 90 with a turn of 130 gives a heading of
    // 220.
    float heading = player->object->Angles().y + turn;
    view_->Add<CameraView>([&](CameraView& view) {
        view.distance = distance;
        view.heightRatio = height;
        // A view that is not fixed sets distance and height alone; its angles come from the single
        // SetCameraRotation below.
        if (!isFixed) return;
        view.rotateX = heading;
        view.rotateY = pitch;
    });
    camera->SetCameraRotation(heading, pitch);
}

// Makes no view of its own, so distance and height are no longer set from here; the camera is
// merely turned once, 24 degrees beside the avatar's heading.
void FishingUser::LookAtWater() {
    if (view_) DestroyNow(*view_);
    auto* camera = ThirdPersonCamera::instance();
    PlayerInfo* player = WorldPlayerRegistry::Local();
    if (camera && player && player->object)
        camera->SetCameraRotation(player->object->Angles().y + 24, 22);
}

void FishingUser::ShowOnScreen(VezeZurozu::Net::PoolSlot& slot, const std::string& effect) {
    auto* screen = engine::Scenes::First<WorldScreen>();
    if (screen) slot.Show("Fishing/" + effect, screen->Object());
}

}  // namespace QuveloWorld
