/*
 * Loads the map of a match and keeps the items, coins and obstacles on it in step with what the
 * server tells. Init subscribes to the server's events. A list that arrives goes through Keep,
 * which drops what is told no more, and whatever is new then gets a body from the object pool,
 * coins and obstacles also a label. The three tables hold the things by the server's ids, and
 * erasing an entry is what takes its thing off the map. Taking an item or a coin is told by events
 * of its own, so an entry can go before the next map info.
 */
#include "module/app/minigame/map/GameMap.h"

#include <algorithm>
#include <set>

#include "engine/audio/SoundSource.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "module/Tremlow.ZevaVodevo.Core/KondriMapLoader.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/flow/MiniGameObjectPoolManager.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/minigame/map/MiniGame4MapController.h"
#include "module/app/minigame/map/UIObstacle.h"
#include "module/app/minigame/screen/UICoin.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/world/hub/MapParts.h"

ENGINE_COMPONENT(MiniGame::GameMap, "MiniGame.GameMap", getGoldAudio)

namespace MiniGame {

using engine::Answer;
using engine::SceneObject;
using engine::Vector3;

// --- The map ---------------------------------------------------------------------------------------

Answer<> GameMap::Load() {
    // A kondriMapId wins; mapId counts only when that is empty. A mapId of 1 then loads
    // "Prefab/MAP_1".
    const MatchRoom& room = Find<GameRoad>()->room();
    if (!room.kondriMapId.empty()) return LoadBuilt(room.kondriMapId);
    const std::string path = "Prefab/MAP_" + std::to_string(room.mapId);
    auto map = MsResourceMgr::Load<engine::Template>(path);
    if (!map) return engine::Result<>(engine::Error{"there is no " + path});
    // A prefab that brings its own controller keeps it, with the gears set there. One added here
    // has no gears, so its lift ignores what it is told.
    Instantiate(*map).GetOrAdd<MiniGame4MapController>();
    return engine::Result<>(engine::Nothing());
}

Answer<> GameMap::LoadBuilt(const std::string& code) {
    SceneObject& root = SceneObject::Create("Map");
    root.Add<MiniGame4MapController>();
    auto& loader = root.Add<Kondri::KondriMapLoader>();
    // Strangers have built it.
    loader.mayHold = QuveloWorld::MayStandInMaps;
    // The copy in the callback outlives this call and settles the answer that is returned here.
    // The callback is added before LoadMap, so a result given during that call isn't missed.
    engine::Promise<> loaded;
    loader.callbackResults.Add(*this, [loaded](const std::string& error) {
        loaded.Give(error.empty() ? engine::Result<>(engine::Nothing()) : engine::Error{error});
    });
    loader.LoadMap(code, true);
    return loaded.Answer();
}

std::optional<Vector3> GameMap::Point(int posId) const {
    const auto* place = MsConfigData::Find<ZombiePositionVOData>(posId);
    if (!place) return std::nullopt;
    // The table counts in hundredths: a posZ of 1500 lies at 15.
    return Vector3(place->posX, place->posY, place->posZ) / 100.F;
}

// --- What lies on it -------------------------------------------------------------------------------

namespace {

/// Ends what isn't told any more, after `ended` has seen it.
template <typename Id, typename Thing, typename Info>
void Keep(std::map<Id, Thing>& things, const std::vector<Info>& told, Id Info::* id,
          void (*ended)(const Thing&) = nullptr) {
    // An empty list ends everything, so whoever takes it for silence has to return before calling
    // this, as ShowItems does.
    std::set<Id> ids;
    for (const Info& info : told) ids.insert(info.*id);
    std::erase_if(things, [&](const auto& thing) {
        bool isGone = !ids.contains(thing.first);
        // Has to come before the entry is erased, while its body can still be asked for its
        // position.
        if (isGone && ended) ended(thing.second);
        return isGone;
    });
}

}  // namespace

void GameMap::Init() {
    auto* server = Find<IGameServer>();
    server->onMapInfo.Add(*this, [this](const MapInfo& info) {
        ShowItems(info.items);
        ShowCoins(info.coins);
        ShowObstacles(info.obstacles);
    });
    server->onGameStart.Add(*this, [this](const GameStart& start) {
        // Without any, those that the map has told of still lie there.
        if (!start.coins.empty()) ShowCoins(start.coins);
    });
    server->onPlayerInfo.Add(*this,
                             [this](const std::vector<RoleState>& states) { TakeItem(states); });
    server->onGameEvent.Add(*this, [this](const GameEvent& event) { TakeCoin(event); });
}

bool GameMap::Lay(Thing& thing, const std::string& model, Vector3 place, float angle) {
    thing.body.Show("Fx/" + model, Object());
    SceneObject* body = thing.body.Get();
    // Callers drop the thing on false, so nothing without a model enters the tables, and it is
    // tried again the next time it is told.
    if (!body) return false;
    body->SetPosition(place);
    body->SetAngles({0, angle, 0});
    return true;
}

SceneObject* GameMap::Label(Thing& thing, const char* path, float height) {
    // Needs a thing that Lay has laid: the body is used unchecked.
    SceneObject& body = *thing.body.Get();
    thing.label.Show(path, body);
    SceneObject* label = thing.label.Get();
    auto* hovering = label ? label->Get<VezeZurozu::Net::Hovering>() : nullptr;
    if (!hovering) return nullptr;
    // Beside the body instead of under it, so the label is no child of something scaled or turned.
    // `over` is what ties the two together.
    label->SetParent(body.Parent());
    hovering->over = body;
    hovering->kind = VezeZurozu::Net::HoverKind::Object;
    hovering->offset = {0, height, 0};
    return label;
}

int GameMap::UserIndex() const {
    const auto* road = Find<GameRoad>();
    const auto& users = road->room().userList;
    auto found = std::ranges::find(users, road->userId());
    // The place in userList is also the index into the server's role states and what the userIndex
    // of its events is compared with.
    return found == users.end() ? -1 : int(found - users.begin());
}

// --- Items

void GameMap::ShowItems(const std::vector<ItemInfo>& items) {
    // Nothing said is not "nothing there".
    if (items.empty()) return;
    Keep(items_, items, &ItemInfo::uuid);
    for (const ItemInfo& info : items) {
        // One that lies there already isn't touched, even if it is told with another place.
        if (items_.contains(info.uuid)) continue;
        const auto* row = MsConfigData::Find<ZombieItemVOData>(info.modelId);
        auto place = Point(info.posId);
        if (!row || !place) {
            engine::Log::Error("数据错误! ");
            continue;
        }
        Thing item(MiniGameObjectPoolManager::Instance());
        if (Lay(item, row->prefabe, *place)) items_.emplace(info.uuid, std::move(item));
    }
}

void GameMap::TakeItem(const std::vector<RoleState>& states) {
    // -1 turns into the greatest size_t, so the range check below also covers a user who isn't in
    // the list.
    auto user = size_t(UserIndex());
    if (user < states.size() && !states[user].items.empty()) {
        // Only the first item of the user's own state counts. The same state may come many times:
        // erasing an unknown uuid does nothing.
        items_.erase(states[user].items[0].uuid);
    }
}

// --- Coins

void GameMap::ShowCoins(const std::vector<CoinOnMap>& coins) {
    // Unlike with items, an empty list clears the coins, and each that goes shows its effect.
    Keep(coins_, coins, &CoinOnMap::index, EndCoin);
    for (const CoinOnMap& info : coins) {
        if (coins_.contains(info.index)) continue;
        Thing coin(MiniGameObjectPoolManager::Instance());
        if (!Lay(coin, "EFF_Gold_diaoluo", info.pos)) continue;
        coin.body.Get()->SetLocalScale(Vector3(info.isBig ? 1.5F : 1.F));
        if (auto* label = Label(coin, "Prefab/UICoin", 0.8F))
            label->Get<UICoin>()->SetNumber(info.count);
        coins_.emplace(info.index, std::move(coin));
    }
}

void GameMap::TakeCoin(const GameEvent& event) {
    if (event.type != GameEvent::Coin || !event.param) return;
    auto found = coins_.find(*event.param);
    if (found == coins_.end()) return;
    const SceneObject* body = found->second.body.Get();
    // The coin vanishes whoever took it, but the sound is played only for the user's own.
    if (body && event.userIndex == UserIndex() && getGoldAudio)
        engine::SoundSource::PlayAt(getGoldAudio, body->Position());
    // Reads the position from the body, so it has to come before the erase.
    EndCoin(found->second);
    coins_.erase(found);
}

void GameMap::EndCoin(const Thing& coin) {
    const SceneObject* body = coin.body.Get();
    auto effect = MsResourceMgr::Load<engine::Template>("Fx/EFF_Gold_huode");
    if (!body || !effect) return;
    // Made without the coin as its parent, so it goes on showing after the coin has been erased.
    SceneObject& shown = Instantiate(*effect);
    shown.SetPosition(body->Position());
    engine::Destroy(shown, 5);
}

// --- Obstacles

void GameMap::ShowObstacles(const std::vector<ObstacleInfo>& obstacles) {
    Keep(obstacles_, obstacles, &ObstacleInfo::obstacleId);
    for (const ObstacleInfo& info : obstacles) {
        auto found = obstacles_.find(info.obstacleId);
        if (found == obstacles_.end()) {
            const auto* row = MsConfigData::Find<ZombieItemVOData>(info.modelId);
            Thing obstacle(MiniGameObjectPoolManager::Instance());
            // The model is named after the item's: a row with "Item_Barrier" gives
            // "Fx/Item_Barrier_obstacle".
            if (!row || !Lay(obstacle, row->prefabe + "_obstacle", info.pos, float(info.angle))) {
                engine::Log::Error("no model for the obstacle " + std::to_string(info.obstacleId));
                continue;
            }
            // The first strength told counts as the full one: 100 now and 25 later leave a quarter
            // of the bar.
            if (auto* label = Label(obstacle, "Prefab/UIObstacle", 1.3F))
                label->Get<UIObstacle>()->TotalHP = info.obstacleHp;
            // From here a new obstacle is treated like one that stood before, so the lines below
            // show its first strength too.
            found = obstacles_.emplace(info.obstacleId, std::move(obstacle)).first;
        }
        // Of one that stands, nothing else changes.
        if (auto* label = found->second.label.Get())
            label->Get<UIObstacle>()->SetHP(info.obstacleHp);
    }
}

}  // namespace MiniGame
