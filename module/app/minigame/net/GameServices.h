/*
 * Describes each remote call as a constant that holds its path, "/package.Service/Method", and
 * whose type names the request first and the answer second. `ServiceCall` stands for one answer,
 * `ServiceStream` for a row of them. The compiler can't compare path and types with the schema, so
 * all three have to be changed together.
 */
#pragma once

#include "module/app/minigame/net/Game4Pb.pb.h"
#include "module/app/minigame/net/HallPb.pb.h"
#include "module/app/world-protocol/Services.h"

// The calls of hall and game server that are made. A stream of answers to one request is a stream whose first request
// is the last.

namespace MiniGame::HallSrv {

// Request and path follow the hall's own schema, `hallPb`, whose `ComResult` is another type than
// the game's.
inline constexpr ServiceStream<hallPb::ComReqWithDdid, hallPb::MatchRoomResponse> MatchRoom{
    "/hallPb.HallSrv/MatchRoom"};
inline constexpr ServiceCall<hallPb::ComReqWithDdid, hallPb::ComResult> ShutDown{
    "/hallPb.HallSrv/ShutDown"};

}  // namespace MiniGame::HallSrv

namespace MiniGame::MiniGame4Srv {

using Game4CommonPb::ComReqArg;
using Game4CommonPb::ComResult;
using Game4CommonPb::EmptyArg;
using Game4CommonPb::PlayerMoveInfo;

inline constexpr ServiceCall<EmptyArg, Game4Pb::GameConfig> GetConfig{
    "/Game4Pb.MiniGame4Srv/GetConfig"};
inline constexpr ServiceStream<Game4Pb::GetReady, Game4Pb::GameStart> StartListener{
    "/Game4Pb.MiniGame4Srv/StartListener"};
inline constexpr ServiceStream<PlayerMoveInfo, Game4CommonPb::SyncMoveInfo> Move{
    "/Game4Pb.MiniGame4Srv/Move"};
// Takes the same request as `Move` but is answered once, with the message that `GetPlayerInfo`
// streams.
inline constexpr ServiceCall<PlayerMoveInfo, Game4Pb::RoleInfo> HeartBeat{
    "/Game4Pb.MiniGame4Srv/HeartBeat"};
inline constexpr ServiceStream<EmptyArg, Game4Pb::RoleHpInfo> GetRoleInfo{
    "/Game4Pb.MiniGame4Srv/GetRoleInfo"};
inline constexpr ServiceStream<EmptyArg, Game4Pb::GameOverResponse> GetGameResult{
    "/Game4Pb.MiniGame4Srv/GetGameResult"};
// `ComResult` is here the one from `Game4CommonPb`, by the using-declaration above.
inline constexpr ServiceCall<EmptyArg, ComResult> GameShutDown{
    "/Game4Pb.MiniGame4Srv/GameShutDown"};
inline constexpr ServiceCall<Game4Pb::UseItemReq, ComResult> GetItemEffect{
    "/Game4Pb.MiniGame4Srv/GetItemEffect"};
inline constexpr ServiceCall<Game4Pb::TransferReq, ComResult> Transfer{
    "/Game4Pb.MiniGame4Srv/Transfer"};
inline constexpr ServiceStream<EmptyArg, Game4CommonPb::GameEvent> GetGameEvent{
    "/Game4Pb.MiniGame4Srv/GetGameEvent"};
// This request and that of `GetMapInfo` carry a `curVersion`, unlike the `EmptyArg` of the other
// listeners.
inline constexpr ServiceStream<ComReqArg, Game4Pb::RoleInfo> GetPlayerInfo{
    "/Game4Pb.MiniGame4Srv/GetPlayerInfo"};
inline constexpr ServiceStream<ComReqArg, Game4CommonPb::MapInfo> GetMapInfo{
    "/Game4Pb.MiniGame4Srv/GetMapInfo"};
inline constexpr ServiceCall<EmptyArg, ComResult> QuitGame{"/Game4Pb.MiniGame4Srv/QuitGame"};
inline constexpr ServiceCall<Game4Pb::FollowReq, ComResult> Follow{"/Game4Pb.MiniGame4Srv/Follow"};
// Events go both ways in this one, whereas `GetGameEvent` takes an empty request and brings events
// back.
inline constexpr ServiceStream<Game4CommonPb::GameEvent, Game4CommonPb::GameEvent> HandleGameEvent{
    "/Game4Pb.MiniGame4Srv/HandleGameEvent"};

}  // namespace MiniGame::MiniGame4Srv
