"""A hall and game server for Game4NetMgrTest.cpp, which shares only the schema with us. It prints its port, matches the
first who comes with "ann", and ends the game when that one has moved."""

import subprocess
import sys
import tempfile
import threading
from concurrent import futures

import grpc

FOLDER = "module/app/minigame/net"
with tempfile.TemporaryDirectory() as classes:
    subprocess.run(["protoc", f"--proto_path={FOLDER}", f"--python_out={classes}", "Game4CommonPb.proto",
                    "Game4Pb.proto", "HallPb.proto"], check=True)
    sys.path.insert(0, classes)
    import Game4CommonPb_pb2 as common
    import Game4Pb_pb2 as game
    import HallPb_pb2 as hall

moved = threading.Event()
over = threading.Event()


def served(kind, request, answer):
    return getattr(grpc, kind + "_rpc_method_handler")(
        answer, request_deserializer=request.FromString,
        response_serializer=lambda message: message.SerializeToString())


def match(request, context):
    headers = dict(context.invocation_metadata())
    assert headers["account"] == request.ddid and "token" in headers
    yield hall.MatchRoomResponse(userList=[request.ddid, "ann"], host="127.0.0.1", port=port, roomId="r1", mapId=1)


def start(request, _):
    assert request.roomId == "r1"
    yield game.GameStart(state=1)
    yield game.GameStart(state=2, zombieIndex=1)
    over.wait(30)


def move(requests, _):
    for request in requests:
        yield common.SyncMoveInfo(moveDatas=[request.moveData])
        moved.set()


def result(*_):
    moved.wait(30)
    yield game.GameOverResponse(result=[game.BattleResult(result=True, campId=2), game.BattleResult(campId=1, killNum=3)])


def wait(*_):
    over.wait(30)
    yield from ()


def leave(*_):
    over.set()
    return common.ComResult(isSuccess=True)


server = grpc.server(futures.ThreadPoolExecutor(12))
server.add_generic_rpc_handlers([
    grpc.method_handlers_generic_handler("hallPb.HallSrv", {
        "MatchRoom": served("unary_stream", hall.ComReqWithDdid, match)}),
    grpc.method_handlers_generic_handler("Game4Pb.MiniGame4Srv", {
        "GetConfig": served("unary_unary", common.EmptyArg, lambda *_: game.GameConfig(humanSpeedMax=3, gameTime=60)),
        "StartListener": served("unary_stream", game.GetReady, start),
        "Move": served("stream_stream", common.PlayerMoveInfo, move),
        "GetGameResult": served("unary_stream", common.EmptyArg, result),
        "GetRoleInfo": served("unary_stream", common.EmptyArg, wait),
        "GetGameEvent": served("unary_stream", common.EmptyArg, wait),
        "GetPlayerInfo": served("stream_stream", common.ComReqArg, wait),
        "GetMapInfo": served("stream_stream", common.ComReqArg, wait),
        "HandleGameEvent": served("stream_stream", common.GameEvent, wait),
        "GameShutDown": served("unary_unary", common.EmptyArg, leave)}),
])
port = server.add_insecure_port("127.0.0.1:0")
server.start()
print(port, flush=True)
over.wait(60)
server.stop(grace=1).wait()
