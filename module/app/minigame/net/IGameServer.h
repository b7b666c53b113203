#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Event.h"
#include "engine/base/Math.h"

// What the game's servers say, checked: a user's index is one of `MatchRoom::userList`, and lists for players are as
// long as it, unless told otherwise. Metres, seconds, whole degrees.

namespace MiniGame {

struct MatchRoom {
    /// Codes; whoever has an index is this one.
    std::vector<std::string> userList;
    std::string roomId;
    int mapId = -1;
    /// A map that a user built, unless "": then it is the game's own of that number.
    std::string kondriMapId;
};

struct GameConfig {
    float humanSpeedInit = 0;
    float humanSpeedMax = 0;
    float zombieSpeedInit = 0;
    float zombieSpeedMax = 0;
    /// In which players come to full speed.
    float speedTime = 0;
    /// From how far zombies bite.
    float reach = 0;
    /// How long an emoji is shown, and when the next one may follow.
    float faceTime = 0;
    float faceCdTime = 0;
    int humanInitHp = 0;
    int gameTime = 0;
    /// In the order of the users; there may be too few.
    std::vector<engine::Vector3> initPosition;
    /// Its lowest and highest corner; above it is open.
    std::optional<std::pair<engine::Vector3, engine::Vector3>> mapSize;
};

struct MoveInfo {
    int userIndex = 0;
    engine::Vector3 pos;
    int angle = 0;
    /// 0 stands, 100 to 200 runs.
    int action = 0;
};

struct CoinOnMap {
    int index = 0;
    int count = 0;
    engine::Vector3 pos;
    bool isBig = false;
};

/// On the map or in somebody's hand.
struct ItemInfo {
    std::string uuid;
    int modelId = 0;
    int posId = 0;
};

struct ObstacleInfo {
    int obstacleId = 0;
    int modelId = 0;
    int obstacleHp = 0;
    int angle = 0;
    engine::Vector3 pos;
};

struct BuffInfo {
    int buffId = 0;
    /// By the server's clock: another value is another effect.
    int64_t expireTime = 0;
};

struct GameStart {
    enum State : uint8_t { Warning = 1, Start = 2 } state = Warning;
    /// From here on only with `Start`.
    int zombieIndex = 0;
    std::vector<CoinOnMap> coins;
};

struct MapInfo {
    std::vector<ItemInfo> items;
    std::vector<CoinOnMap> coins;
    std::vector<ObstacleInfo> obstacles;
};

/// What one player has.
struct RoleState {
    std::vector<BuffInfo> buffs;
    std::vector<ItemInfo> items;
    int coins = 0;
};

struct GameEvent {
    /// `param` is a place of the table, a coin's index, nothing, the seconds that are left, an emoji's index.
    enum Type : uint8_t {
        Transfer = 1,
        Coin = 4,
        Abort = 5,
        TimeCheck = 6,
        Emoji = 9
    } type = Abort;
    /// -1: nobody is meant.
    int userIndex = -1;
    std::optional<int> param;
    /// False hides that emoji.
    bool shows = true;
};

struct BattleResult {
    bool result = false;
    bool isZombie = false;
    /// The user has won all coins that a day allows.
    bool coinLimit = false;
    int killNum = 0;
    int winCoin = 0;
    int killCoin = 0;
    /// For each user whether this one follows them.
    std::vector<uint8_t> followInfo;
};

/// Hall and game as the features see them. Main thread; nothing here waits.
class IGameServer {
public:
    virtual ~IGameServer() = default;

    /// Without users there is no match. None comes once the game is being loaded.
    engine::Event<const MatchRoom&> onMatch;
    /// From here on after `StartNetStreamListen`.
    engine::Event<const GameStart&> onGameStart;
    /// In the order of the users; the last ones may be missing.
    engine::Event<const std::vector<int>&> onHitPoints;
    engine::Event<const std::vector<MoveInfo>&> onMoves;
    engine::Event<const std::vector<MoveInfo>&> onHeartBeat;
    engine::Event<const std::vector<RoleState>&> onPlayerInfo;
    /// All that there is at this moment.
    engine::Event<const MapInfo&> onMapInfo;
    engine::Event<const GameEvent&> onGameEvent;
    engine::Event<const std::vector<BattleResult>&> onResult;
    /// A stream broke. What we end ourselves ends silently.
    engine::Event<const std::string&> onFailed;

    /// `again`: the user has just played.
    virtual void MatchPlayer(bool again) = 0;
    virtual void CancelMatch() = 0;
    virtual engine::Answer<GameConfig> GetGameInfo() = 0;
    virtual void StartNetStreamListen() = 0;
    /// False: not taken, so the next one has to say it.
    virtual bool SendMoveData(const MoveInfo& move) = 0;
    virtual void SendEmoji(int index) = 0;
    /// Brings `onHeartBeat`, `onHitPoints` and what changed on map and players.
    virtual void HeartBeat(const MoveInfo& standing) = 0;
    virtual engine::Answer<> UseItemEffect(const std::string& uuid) = 0;
    /// An error when refused.
    virtual engine::Answer<> Follow(const std::string& userCode) = 0;
    virtual void QuitGame() = 0;
};

}  // namespace MiniGame
