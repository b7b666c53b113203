/*
 * Times the user's run and sends the result to the server. Start opens the clock popup and
 * restarts the time, OnFrame collects what the user stands on, HasRun compares that with the
 * finish's course, and OnFinish closes the clock and sends the score. Popup and time together are
 * the state: a run needs both, and Close clears both. The class also fetches the room's ranking
 * for the boards and reports progress on the course to analytics.
 */
#include "module/app/world/activity/race/Stopwatch.h"

#include <cmath>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/TimeText.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/activity/race/CourseAreas.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/movement/IMoveInput.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloWorld::Stopwatch, "QuveloWorld.Stopwatch")

namespace QuveloWorld {

namespace {

bool IsUnderwater(const WorldFinishStopwatchArea& finish) {
    return finish.ranking == WorldFinishStopwatchArea::RAKING::MERMAID;
}

/// Null in the air.
const engine::SceneObject* GroundOfUser() {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!user || !user->object) return nullptr;
    constexpr float touching = 0.1F;
    // The ray starts a little above the feet so that it also hits ground they have sunk into
    // slightly. With feet at height 1.0 it goes from 1.1 down to 0.9.
    engine::Vector3 feet = user->object->Position() + engine::Vector3(0, touching, 0);
    auto ground = engine::Physics::Ray({feet, {0, -1, 0}}, 2 * touching,
                                       CharacterMovementBase::EnvironmentMask());
    return ground ? &ground->collider->Object() : nullptr;
}

}  // namespace

void Stopwatch::Init() {
    // Brings the popup back if it vanishes while the time still runs; ShowClock doesn't touch the
    // time, so the run goes on. After Close the time no longer runs, and the clock stays away.
    WorldActionStrip::KeepOpen(
        *this, [this] { return time_.IsRunning() && !popup_; }, [this] { ShowClock(); });
}

void Stopwatch::Start(const StartEffect& effect) {
    if (popup_ || WorldFlags::Is(isSingleMode)) return;
    ShowClock();
    // Without a popup no time is started, so no run goes on unseen.
    if (!popup_) return;
    time_.Restart();
    // Blocks touched before the start, or in an earlier run, must not count for this one.
    stoodOn_.clear();
    if (!effect.uiEffect.empty()) ShowStart(effect);
}

void Stopwatch::ShowClock() {
    popup_ = WorldBasePopup::Create<WorldStopwatchPopup>(WorldBasePopup::LAYER::CONTENTS);
    if (popup_) popup_->Open();
}

void Stopwatch::ShowStart(const StartEffect& effect) {
    auto* screen = WorldPopupUIController::Instance();
    engine::SceneObject* layer = screen ? screen->GetLayer(effect.targetLayer) : nullptr;
    // Free when the effect ends, in whatever way.
    auto blocks = std::make_shared<engine::Scope>();
    auto* input = Find<IMoveInput>();
    if (input && effect.blockVPad) input->Block(*blocks);
    // The empty last callback is there to hold the scope: its copy of the pointer outlives this
    // function, and walking is blocked until the effect lets go of it.
    engine::Component::Start(Misc::PlayEffect(
        effect.uiEffect, layer ? engine::Ref(*layer) : nullptr, 0, true,
        [offset = effect.offset](engine::SceneObject& shown) {
            shown.SetLocalPosition({offset, 0});
        },
        [blocks] {}));
}

void Stopwatch::Close() {
    if (popup_) popup_->Close();
    // Cleared at once, so isStopwatchOpened is false straight after this call. Calling Close again
    // does no harm.
    popup_ = nullptr;
    time_.Reset();
}

void Stopwatch::OnPlayer(PlayerInfo& player) {
    // Whoever is only told of anew, after a broken connection, runs on.
    if (player.IsLocal() && !player.Plays()) Close();
}

void Stopwatch::OnFrame() {
    // In the air this adds null, which HasRun never looks up. The pointers are only compared, not
    // followed, so they may outlast their objects.
    if (time_.IsRunning()) stoodOn_.insert(GroundOfUser());
}

// Order doesn't matter, and an empty course is always fulfilled. References that are unset or
// whose object is gone are passed over. If the finish asks for Landing, Turn and Last, having
// stood on Landing and Last gives false.
bool Stopwatch::HasRun(const WorldFinishStopwatchArea& finish) const {
    return std::ranges::all_of(finish.course, [this](const auto& place) {
        return !place || stoodOn_.contains(place.Get());
    });
}

void Stopwatch::OnFinish(const WorldFinishStopwatchArea& finish) {
    if (!popup_) return;
    // Rounded to milliseconds, so 83.70046 becomes 83.7. Has to be read before Close, which resets
    // the time to 0.
    double seconds = std::round(GetElapsedTime() * 1000) / 1000;
    Close();
    if (auto* screen = WorldPopupUIController::Instance()) {
        auto showTime = [seconds](engine::SceneObject& shown) {
            auto* time = shown.Child("Text/Time");
            if (time)
                time->Get<engine::Label>()->text =
                    TimeText::Minutes(seconds, TimeText::Hundredths::Yes);
        };
        engine::Component::Start(
            Misc::PlayEffect("UIFX_RS_Success", *screen->GetLayer(WorldBasePopup::LAYER::CONTENTS),
                             0, true, showTime));
    }
    auto* server = Static<World::RpcManager>::Instance();
    // A time under half a millisecond has been rounded to 0 and isn't sent.
    if (!server || seconds <= 0) return;
    // Handed to AskSurely to run on the server's reply, so that the boards are asked for again
    // once the new time has been sent.
    auto refresh = [this](const auto&) {
        if (auto* boards = Find<IRankingBoards>()) boards->RefreshRoomRanking(*this);
    };
    if (IsUnderwater(finish)) {
        AskSurely(
            *this, [=] { return server->SendMermaidRoomScore(seconds); }, refresh,
            OnRpcException());
    } else {
        AskSurely(
            *this, [=] { return server->SendJumpingRoomScore(seconds); }, refresh,
            OnRpcException());
    }
}

bool Stopwatch::AskRoomRanking(Show show) {
    auto* server = Static<World::RpcManager>::Instance();
    // The first finish found in the scene decides which of the two rankings is asked for.
    auto* finish = engine::Scenes::First<WorldFinishStopwatchArea>();
    if (!finish || !server) return false;
    auto tell = [show](SCORE_TYPE type, const auto& told) {
        show(type, Ranks(told.roomrank().begin(), told.roomrank().end()));
    };
    if (IsUnderwater(*finish)) {
        server->GetMermaidRoomRanking().Then(
            *this, [tell](const auto& told) { tell(SCORE_TYPE::TIMER_MM_SS_FF, told); });
    } else {
        server->GetJumpingRoomRanking().Then(
            *this, [tell](const auto& told) { tell(SCORE_TYPE::TIMER_MM_SS, told); });
    }
    // True means that the request is on its way; show is called later, when the reply comes. On
    // false it isn't called.
    return true;
}

// Static, so that areas can report without holding a stopwatch. Nothing is sent without a map
// loader, and the "stopwatch" entry reflects the moment of the call, so the order relative to
// Close matters.
void Stopwatch::Tell(const std::string& kind) {
    auto* stopwatch = RoomController::Find<Stopwatch>();
    auto* map = RoomController::Find<IWorldMap>();
    const auto* loader = map ? map->mapLoader() : nullptr;
    if (!loader) return;
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.jumping.play",
        {{"region", World::Connector::ReferrerRegion()},
         {"place", loader->mapName()},
         {"maptype", engine::Text::Lower(qwcommonpb::MapType_Enum_Name(loader->mapType()))},
         {"player", Account::id()},
         {"stopwatch", stopwatch && stopwatch->isStopwatchOpened() ? "on" : "off"},
         {"levelarea", std::to_string(map->GetSelectedLevel())},
         {"jumpobjtype", kind}},
        AnalyticsType::Ferrow);
}

}  // namespace QuveloWorld
