/*
 * Brings the map of the entered room onto the screen. Room info from the server picks a loader,
 * whose result leads either to the start of the level or to a message and the way out. The loading
 * popup and the muted sound span the whole of it: Init sets both, success fades the sound in, and
 * Term restores the volume in any case. A loader that has finished is kept when room info comes
 * again, so a reconnect doesn't load the map twice.
 */
#include "module/app/world/hub/RoomMap.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/Sound.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/app/application/EntryFeatures.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/hub/Errors.h"
#include "module/app/world/hub/KondriMapLoader.h"
#include "module/app/world/hub/WorldMapLoader.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/screen/WorldSystemPopup.h"

using VezeZurozu::Net::World::Connector;

ENGINE_COMPONENT(QuveloWorld::RoomMap, "QuveloWorld.RoomMap")

namespace QuveloWorld {

namespace {

/// For whoever looks for the cause of a later failure.
void Note(const IMapLoader& loader, std::string_view outcome = {}) {
    // Gives "[LoadMap] (park)" at the start and "[LoadMap] (OK, park)" with an outcome.
    std::string map = loader.mapName();
    VezeZurozu::Net::VELNAR::Breadcrumb(outcome.empty()
                                            ? "[LoadMap] (" + map + ")"
                                            : engine::Format("[LoadMap] ({0}, {1})", outcome, map));
}

// Without a connector the game counts as not single.
bool IsSingle() { return Connector::instance() && Connector::instance()->isSingleMode; }

}  // namespace

void RoomMap::Init() {
    if (!Dispatcher()) return;
    WorldLoadingPopup::Show();
    engine::Mix::SetVolume(0);
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        // After a broken connection the map is still there.
        if (room && !(loader_ && loader_->isLoaded())) Load(*room);
    });
}

void RoomMap::Load(const qwcommonpb::RoomInfo& room) {
    // The former loader is destroyed before the next one is made, so the two never exist side by
    // side.
    loader_ = nullptr;
    roomId_ = room.id();
    // In single mode the Kondri loader is taken for official maps too.
    if (!IsSingle() && room.maptype() != qwcommonpb::MapType_Enum_Custom) {
        loader_ = std::make_unique<WorldMapLoader>();
    } else {
        // The runtime is a component of this object and is used again by later loads, while the
        // loader around it is new each time.
        auto& runtime = Object().GetOrAdd<Kondri::KondriMapLoader>();
        loader_ = std::make_unique<KondriMapLoader>(runtime, [this] { Leave(); });
    }
    auto loaded = loader_->LoadAsync(room, WorldLoadingPopup::Progress);
    Note(*loader_);
    // Of a former one, which was given up, nobody hears.
    coming_.Ask(loaded, [this](const engine::Result<int>& level) {
        // Tests whether there is a result, not its number: level 0 is a success as well.
        if (level) return OnLoaded(*level);
        OnFailed(level.Error().text);
    });
}

void RoomMap::OnLoaded(int level) {
    WorldFlags::Set(isInventoryEnabled, loader_->useInventory());
    // Done before the features are told, so that they find the chosen area already active.
    SelectLevel(level);
    Start(FadeIn());
    Note(*loader_, "OK");
    Room().Tell(&RoomFeature::OnMapLoaded);
}

void RoomMap::OnFailed(const std::string& error) {
    WorldBasePopup::CloseActive<WorldLoadingPopup>();
    Note(*loader_, error == IMapLoader::Cancelled ? "CANCELLED" : "FAILED");
    if (error == IMapLoader::Cancelled) {
        // Set before Leave, so that it is known by the time the room is left. It is true only for
        // somebody who came for the tutorial.
        EntryFeatures::Now().exitToMain =
            Connector::instance() && Connector::instance()->isEnterTutorial;
        QuveloAnalytics::CustomEvent("qw_download_deny");
        return Leave();
    }
    // An outdated map is reported under its own error and not as "LoadMapFail". No message and no
    // leaving are started from here for it.
    bool isOutdated = error == KondriMapLoader::Outdated;
    // Whoever has made the map can do something about it.
    if (!isOutdated) engine::Log::Warning(loader_->mapName() + " can't be loaded: " + error);
    if (auto* errors = Find<Errors>()) {
        errors->Table().SendErrorFerrow(loader_->mapName(), isOutdated ? error : "LoadMapFail");
    }
    if (!isOutdated) engine::Dispatcher::Start(TellAndLeave(), *this);
}

engine::Routine RoomMap::TellAndLeave() {
    co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT", .text = "QW_Popup_ServerError_DataLode"}, 10);
    // Follows whatever the answer was; without a map there is nothing to stay for.
    Leave();
}

void RoomMap::Leave() const {
    if (auto* room = Find<IWorldRoom>()) room->ExitRoom();
}

void RoomMap::SelectLevel(int level) {
    // A level of 0 or more comes from the loader and is just stored. A negative one means that an
    // area has to be chosen here; until then 0 stands.
    selectedLevel_ = std::max(level, 0);
    if (level >= 0) return;
    std::vector<engine::SceneObject*> areas;
    // Counts up from "Level Area (0)" and stops at the first gap: with areas 0, 1 and 3 just two
    // are found.
    while (auto* area = engine::Scenes::Find(engine::Format("Level Area ({0})", areas.size()))) {
        areas.push_back(area);
    }
    if (areas.empty()) return;
    // The choice is made from the room's id and the number of areas; nothing of the single user
    // goes into it.
    selectedLevel_ = MapLoaderCommon::Choose(roomId_, int(areas.size()));
    for (size_t i = 0; i < areas.size(); ++i) areas[i]->SetActive(int(i) == selectedLevel_);
}

// --- Sound -----------------------------------------------------------------------------------------

/// Quiet for a second, then louder in two.
engine::Routine RoomMap::FadeIn() {
    double began = engine::Time::Now();
    co_await engine::Seconds(1);
    while (true) {
        // Counts from the start, the silent second included. The first step at 1 second thus has a
        // share of 1/3 and a volume of about 0.22; at 1.5 seconds both formulas meet at 0.5, and
        // at 3 seconds it is 1.
        auto share = float(engine::Time::Now() - began) / 3;
        if (share >= 1) co_return engine::Mix::SetVolume(1);
        engine::Mix::SetVolume(share < 0.5F ? 2 * share * share
                                            : 1 - 2 * (1 - share) * (1 - share));
        co_await engine::NextFrame{};
    }
}

void RoomMap::Term() {
    // The fade has to stop before the volume is set, or it could lower it again.
    StopRoutines();
    engine::Mix::SetVolume(1);
    // Cleared ahead of the loader, because the callbacks use loader_ without testing it.
    coming_.Clear();
    loader_ = nullptr;
}

}  // namespace QuveloWorld
