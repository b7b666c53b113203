#pragma once

#include <optional>
#include <vector>

#include "module/app/minigame/net/Game4Pb.pb.h"
#include "module/app/minigame/net/IGameServer.h"

// Messages of the game server become records and back. What names nobody or has no place is left out, with a line in
// the log. `users` is how many play.

namespace MiniGame {

/// Hundredths of a metre, cut toward zero.
Game4CommonPb::Vec3 FromVector3(const engine::Vector3& place);
engine::Vector3 FromVec3(const Game4CommonPb::Vec3& place);

GameConfig Read(const Game4Pb::GameConfig& config);
std::vector<MoveInfo> Read(const Game4CommonPb::SyncMoveInfo& moves, size_t users);
/// Entry by entry those of the users, whatever index an entry names.
std::vector<MoveInfo> ReadInOrder(const Game4CommonPb::SyncMoveInfo& moves, size_t users);
/// Those of the first users when it tells of too few.
std::vector<int> Read(const Game4Pb::RoleHpInfo& hitPoints, size_t users);
std::optional<std::vector<RoleState>> Read(const Game4Pb::RoleInfo& roles, size_t users);
MapInfo Read(const Game4CommonPb::MapInfo& map);
std::optional<GameStart> Read(const Game4Pb::GameStart& start, size_t users);
std::optional<GameEvent> Read(const Game4CommonPb::GameEvent& event, size_t users);
std::optional<std::vector<BattleResult>> Read(const Game4Pb::GameOverResponse& over, size_t users);

Game4CommonPb::MoveInfo Write(const MoveInfo& move);
Game4CommonPb::MapInfo Write(const MapInfo& map);
Game4Pb::GameStart Write(const GameStart& start);
Game4CommonPb::GameEvent Write(const GameEvent& event);
Game4Pb::RoleInfo Write(const std::vector<RoleState>& roles);

}  // namespace MiniGame
