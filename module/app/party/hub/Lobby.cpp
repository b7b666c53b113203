/*
 * Loads the lobby's map beside the running scene and shows or hides it, with camera, light and
 * music, as games come and go. `Init` subscribes, and the first room info starts `LoadMap`, which
 * feeds the loading screen, keeps the scene in `map_` and then tells the room's features. A game
 * may begin while the map still loads, so the routine and the game hooks meet in either order and
 * agree through `isPlaying_` and `map_`. `Term` stops the routine before it lets the map go.
 */
#include "module/app/party/hub/Lobby.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/hub/Errors.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/party/hub/TweenTextureOffset.h"
#include "module/app/party/screen/BillboardSlot.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloParty::Lobby, "QuveloParty.Lobby", loading, camera, light, enterView,
                 resultView)

namespace QuveloParty {

using State = GameStateController::State;
using VezeZurozu::Audio::MusicManager;
using VezeZurozu::Net::Debug;

namespace {

constexpr const char* map = "PartyGame/VezeZurozuLobby_01";
/// What the way to the party has taken of the loading.
constexpr float begin = 0.3F;

}  // namespace

void Lobby::Init() {
    if (loading) loading->Open(begin);
    if (auto* rooms = Channel<Party::RoomInfoEvent>()) {
        rooms->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
            // `exchange` sets the flag and returns its old value, so repeated room infos load the
            // map once. A null room ends the condition earlier and leaves the flag for the next
            // one.
            if (room && !std::exchange(hasAsked_, true)) Start(LoadMap());
        });
    }
    if (auto* state = Find<GameStateController>()) {
        state->onChangeState.Add(*this, [this](State, State next) {
            // Every state but these two gets the result view. The map is brought back only for
            // `SEARCHING`; after a game `OnGameRemoved` does that.
            bool isComing = next == State::SEARCHING || next == State::COUNT_DOWN;
            MoveCamera(isComing ? enterView : resultView);
            if (next == State::SEARCHING) ShowMap(true, false);
        });
    }
}

// --- The map ---------------------------------------------------------------------------------------

engine::Routine Lobby::LoadMap() {
    Debug::Log(std::string("SelectedMapID : ") + map);
    if (Dispatcher()) Dispatcher()->rpcManager().SetOnlineState("party");
    // It may have been published since the lists came.
    if (!AssetAddressing::HasScene(map)) (void)co_await AssetAddressing::Update();
    auto operation = AssetAddressing::LoadScene(map, engine::Scenes::Mode::Add);
    // One that comes when nobody waits for it any more leaves at once.
    operation.answer.Then(engine::Always(),
                          [self = engine::Ref(this)](const engine::Result<engine::Scene>& late) {
                              // `Term` can't unload this scene, because `map_` is still empty
                              // while the load runs. Once the lobby is gone `self` is false, and
                              // this callback is the one place left that knows the scene.
                              if (!self && late) engine::Scenes::Unload(*late);
                          });
    while (!operation.answer.Ready()) {
        // Fits the load into what is left of the bar: a share of 0.5 gives 0.3 + 0.7 * 0.5 = 0.65.
        if (loading) loading->progress = begin + (1 - begin) * operation.PercentComplete();
        co_await engine::NextFrame{};
    }
    if (loading) loading->progress = 1;
    auto loaded = co_await operation.answer;
    if (!loaded) {
        engine::Log::Error(
            engine::Format("[WorldController] Load Additive Scene failed. '{0}'", map));
        // The user reads the message before being led out. `map_` stays empty on this path, so
        // `ShowMap` does nothing and `GetSlotTransform` gives null.
        co_await QuveloWorld::WorldSystemPopup::Ask(
            {.title = "QW_ALERT_WAIT", .text = "QG_Popup_ServerError_DataLode"}, 10);
        if (auto* entry = Find<IPartyRoom>()) entry->ExitRoom();
        co_return;
    }
    // Has to be set before `ShowMap`, which returns at once without a loaded map, and before
    // `OnMapLoaded`, whose listeners may ask for slots.
    map_ = *loaded;
    if (loading) loading->Close(true);
    // On a slow device the first game may have begun.
    ShowMap(!isPlaying_, false);
    if (!isPlaying_) MusicManager::instance().Play("PartyGame/lobby_bgm", true, 0.5F);
    Room().Tell(&RoomFeature::OnMapLoaded);
}

engine::SceneObject* Lobby::GetSlotTransform(int slot) const {
    if (!map_.Loaded()) return nullptr;
    for (const auto& root : map_.Roots()) {
        engine::SceneObject* ranking = root ? root->Child("Ranking") : nullptr;
        // A negative slot such as `NoPlace`, or one past the last child, matches no root and ends
        // in the error and null below.
        if (!ranking || slot < 0 || ranking->ChildCount() <= size_t(slot)) continue;
        engine::SceneObject& place = ranking->Child(size_t(slot));
        auto* billboard = place.GetBelow<BillboardSlot>(true);
        return billboard ? &billboard->Object() : &place;
    }
    engine::Log::Error(engine::Format("Spawn Point: not found slot no{0}", slot));
    return nullptr;
}

void Lobby::ShowMap(bool show, bool isDark) const {
    if (!map_.Loaded()) return;
    for (const auto& root : map_.Roots()) {
        if (!root || root->name != "Background") continue;
        root->SetActive(show);
        auto* tween = root->GetBelow<TweenTextureOffset>(true);
        if (tween) tween->to = isDark ? engine::Vector2(0, 0) : engine::Vector2(-1, 0);
    }
}

// --- While a game is played ------------------------------------------------------------------------

void Lobby::OnGameLoaded(PartyGameBase& game) {
    // Set even when there is no map yet: `LoadMap` reads it at its end and then keeps the map
    // hidden and the music silent.
    isPlaying_ = true;
    // Kept for `OnGameRemoved`, which gets no game to ask. Round 3 of 3 makes the background dark
    // afterwards, round 2 of 3 doesn't.
    isFinal_ = game.roundIndex == game.roundCount;
    if (camera) camera->Object().SetActive(false);
    if (light) light->SetActive(false);
    ShowMap(false, false);
    MusicManager::instance().Stop(3);
}

void Lobby::OnGameRemoved() {
    isPlaying_ = false;
    ShowMap(true, isFinal_);
    if (camera) camera->Object().SetActive(true);
    if (light) light->SetActive(true);
}

void Lobby::MoveCamera(const CameraSetting& view) {
    if (!camera) return;
    engine::SceneObject& object = camera->Object();
    auto* fitter = object.Get<CameraAspectFitter>();
    CameraSetting from{object.LocalPosition(), object.LocalAngles(),
                       fitter ? fitter->targetFov : camera->angle};
    constexpr float seconds = 1;
    // Each move takes the next number, and a running one that finds a newer number does nothing
    // more. As `from` is read from the camera's present place, a move that is cut short goes on
    // from there without a jump.
    QuveloTween::Tween(
        [self = engine::Ref(this), from, view, move = ++moves_](float share) {
            if (!self || !self->camera || self->moves_ != move) return;
            CameraSetting{engine::Blend(from.localPosistion, view.localPosistion, share),
                          engine::Blend(from.localRotation, view.localRotation, share),
                          from.fov + (view.fov - from.fov) * share}
                .ApplyTo(*self->camera);
        },
        seconds, 0, EaseType::easeInOutQuad);
}

void Lobby::Term() {
    // Comes first, so that `LoadMap` can't go on and touch the map while it is taken down.
    StopRoutines();
    if (MusicManager::IsCreated()) {
        MusicManager::instance().Stop();
    }
    if (map_.Loaded()) engine::Scenes::Unload(map_);
}

}  // namespace QuveloParty
