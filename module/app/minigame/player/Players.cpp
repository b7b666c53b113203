/*
 * Creates a player for each entry of the room's user list and hands the server's messages on to
 * them. LoadAll asks for all records together, adds the players in list order and then waits for
 * their avatars. A player's place in players_ is therefore the index that messages name it by.
 * Init subscribes to the messages. Whenever a player reports a change, CountZombies counts anew,
 * and a new number leads to a notice or a change of look, and to onCount.
 */
#include "module/app/minigame/player/Players.h"

#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Ask.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/map/GameMap.h"
#include "module/app/minigame/player/MiniGame4PlayerFastLoader.h"
#include "module/app/minigame/player/PlayerLook.h"
#include "module/app/minigame/screen/UINotice.h"

ENGINE_COMPONENT(MiniGame::Players, "MiniGame.Players", localPlayer, remotePlayer)

namespace MiniGame {

using engine::Routine;
using engine::SceneObject;
namespace QuveloServiceManager = Quvelo::Services::QuveloServiceManager;

// --- Coming ----------------------------------------------------------------------------------------

engine::Answer<> Players::Load() { return engine::Ask(LoadAll(), *this); }

engine::RoutineOf<engine::Result<>> Players::LoadAll() {
    constexpr double patience = 20;
    // One deadline serves both waits. If the records take 15 of the 20 seconds, the avatars have
    // the remaining 5.
    const double until = engine::Time::Real() + patience;
    const auto users = Find<GameRoad>()->room().userList;
    auto request = QuveloServiceManager::FindCharactersFullByHashcode(users);
    co_await engine::While(
        [request, until]() mutable { return request.Waiting() && engine::Time::Real() < until; });
    for (int i = 0; i < int(users.size()); ++i) {
        engine::Json record;
        for (const engine::Json& user : request.Json()["users"]) {
            // The search doesn't stop at a match, so the last of several records with the same
            // code is used.
            if (user["hashCode"].AsText() == users[size_t(i)]) record = user;
        }
        // A user without a record is added too, with an empty one. Leaving him out would shift the
        // index of everybody after him.
        Add(i, record);
    }
    // Running out of time isn't an error: the result is the same, and dressed_ still rises when a
    // late loader reports.
    co_await engine::While(
        [this, until] { return dressed_ < Count() && engine::Time::Real() < until; });
    co_return engine::Nothing();
}

/// The user is who he is everywhere, whatever the service has heard yet.
engine::Json Players::Own(engine::Json record) {
    const auto* avatar = MainAvatar::MainContext();
    const std::string& name = QuveloUserInfo::Instance().name;
    if (!name.empty()) record.Set("name", name);
    // Without a main avatar the service's character stays. If the avatar's own text can't be
    // parsed, an empty value takes its place.
    if (avatar) record.Set("character", engine::Json::Parse(avatar->Metadata.ToJSON()).ValueOr({}));
    return record;
}

void Players::Add(int userIndex, const engine::Json& record) {
    const auto* road = Find<GameRoad>();
    const std::string& user = road->room().userList[size_t(userIndex)];
    // Two may have the same code: then the first one is the user.
    bool isLocal = user == road->userId() && !GetMainPlayer();
    const auto& places = road->gameConfig().initPosition;
    // When there are fewer places than users, the rest share the last one: with 3 places, indices
    // 2, 3 and 4 all stand on places[2].
    auto place =
        places.empty() ? engine::Vector3() : places[std::min(size_t(userIndex), places.size() - 1)];
    // Index and isLocalPlayer are set while the copy is being made, because other components rely
    // on them: PlayerLook, for one, reads isLocalPlayer in OnStart.
    SceneObject& object = Instantiate(isLocal ? *localPlayer : *remotePlayer, nullptr,
                                      engine::Keep::Local, [&](SceneObject& copy) {
                                          copy.name = user;
                                          copy.SetPosition(place);
                                          auto* player = copy.Get<MiniGame4PlayerBase>();
                                          player->UserIndex = userIndex;
                                          player->isLocalPlayer = isLocal;
                                      });
    auto& player = *object.Get<MiniGame4PlayerBase>();
    players_.emplace_back(player);
    // The captured reference lasts as long as it is needed, since the event belongs to that same
    // player.
    player.changed.Add(*this, [this, &player] { CountZombies(player); });
    // A loader may report long after LoadAll has returned, so the Ref is tested before counting.
    // The 0 merely gives the conditional its other value.
    object.Get<MiniGame4PlayerFastLoader>()->Initialize(
        user, isLocal ? Own(record) : record,
        [self = engine::Ref(this)] { self ? ++self->dressed_ : 0; });
}

MiniGame4PlayerBase* Players::Get(int userIndex) const {
    bool isThere = userIndex >= 0 && userIndex < Count();
    return isThere ? players_[size_t(userIndex)].Get() : nullptr;
}

MiniGame4PlayerBase* Players::GetMainPlayer() const {
    auto mine = std::ranges::find_if(
        players_, [](const auto& player) { return player && player->isLocalPlayer; });
    return mine == players_.end() ? nullptr : mine->Get();
}

// --- What the server tells -------------------------------------------------------------------------

void Players::Init() {
    auto* server = Find<IGameServer>();
    server->onMoves.Add(*this, [this](const std::vector<MoveInfo>& moves) {
        for (const MoveInfo& move : moves) {
            auto* player = Get(move.userIndex);
            // OnGameOver disables the players. Without this test a late move would set them going
            // again.
            if (player && player->Enabled()) player->OnReceive(move);
        }
    });
    server->onHeartBeat.Add(*this, [this](const std::vector<MoveInfo>& standing) {
        for (const MoveInfo& move : standing) {
            auto* player = Get(move.userIndex);
            if (player && player->Enabled()) player->HandleHeartBeat(move);
        }
    });
    server->onHitPoints.Add(*this, [this](const std::vector<int>& hitPoints) {
        for (int i = 0; i < int(hitPoints.size()); ++i) {
            // Disabled players are included here, unlike with moves: a bite that is told after the
            // end still belongs in the count.
            if (auto* player = Get(i)) player->UpdateHP(hitPoints[size_t(i)]);
        }
    });
    server->onGameStart.Add(*this, [this](const GameStart& start) {
        auto* player = start.state == GameStart::Start ? Get(start.zombieIndex) : nullptr;
        if (player) player->BecomeZombie();
    });
    server->onGameEvent.Add(*this, [this](const GameEvent& event) {
        auto* player = event.type == GameEvent::Transfer ? Get(event.userIndex) : nullptr;
        // An event without a param, or with one for which the map has no point, moves nobody.
        auto place = event.param ? Find<GameMap>()->Point(*event.param) : std::nullopt;
        if (player && place) player->TransferToPlace(*place);
    });
}

void Players::OnGameOver() {
    for (const auto& player : players_) {
        if (player) player->SetEnabled(false);
    }
}

void Players::CountZombies(const MiniGame4PlayerBase& changed) {
    auto isZombie = [](const auto& player) {
        return player && player->state() == PlayerState::Zombie;
    };
    int count = int(std::ranges::count_if(players_, isZombie));
    // The count is taken from the states and not added up, so a change that isn't a bite, or a
    // bite told twice, ends here. The new number is stored before anything below reads it.
    if (std::exchange(zombieCount_, count) == count) return;
    // With three players the first two bites give 1 and 2 and are announced. The third gives 3: no
    // notice is shown, and the player bitten last gets its human look back.
    if (count < Count()) {
        // One that is told late would lie over the result.
        if (changed.Enabled()) TellBite(changed);
    } else if (auto* look = changed.Object().Get<PlayerLook>()) {
        look->BecomeHuman();
    }
    // Raised last, so listeners already find the new number in zombieCount().
    onCount.Raise();
}

void Players::TellBite(const MiniGame4PlayerBase& bitten) const {
    const char* blank = " ";
    // Needs zombieCount_ to include this bite, which CountZombies has seen to.
    const bool isFirst = zombieCount_ == 1;
    const bool isChina = QuveloRuntimeSettings::Active().IsChina();
    std::string text;
    // The very first zombie is announced by name even to himself. The text that addresses the user
    // directly is for later bites.
    if (!isFirst && bitten.isLocalPlayer) {
        text = isChina ? Localization::Get("MINIGAME4_YOUHAVE") +
                             Localization::Get("MINIGAME4_BEZOMBIE")
                       : Localization::Get("MINIGAME4_YOUHAVE_KRENJP");
    } else {
        // Later bites are written without spaces around the name in China; the first keeps them
        // everywhere.
        if (!isFirst && isChina) blank = "";
        text = Localization::Get(isFirst ? "MINIGAME4_USER" : "MINIGAME4_PEOPLE") + blank +
               bitten.displayName + blank + Localization::Get("MINIGAME4_BEZOMBIE");
    }
    constexpr float seconds = 2;
    UINotice::Show(text, seconds);
}

}  // namespace MiniGame
