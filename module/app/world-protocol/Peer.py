"""The other end of the wire for ServiceTest.cpp, which shares only the schema with us.

Peer.py server         serves some calls, prints its port, ends with the call Exit
Peer.py client PORT    calls our server and exits with 0 when all answers are right
"""

import subprocess
import sys
import tempfile
from concurrent import futures

import grpc

FOLDER = "module/app/world-protocol"
with tempfile.TemporaryDirectory() as classes:
    subprocess.run(["protoc", f"--proto_path={FOLDER}", f"--python_out={classes}", "common.proto", "qw.proto"],
                   check=True)
    sys.path.insert(0, classes)
    import common_pb2 as common
    import qw_pb2 as qw


def served(kind, request, answer):
    return getattr(grpc, kind + "_rpc_method_handler")(
        answer, request_deserializer=request.FromString,
        response_serializer=lambda message: message.SerializeToString())


def enter(requests, _):
    """Answers each entry with the room, each ping with a heartbeat."""
    for request in requests:
        if request.Rt == qw.RT_Ping:
            yield qw.DivisionEvent(EventType=qw.ET_HeartBeat, TS=1.5)
        else:
            room = common.RoomInfo(Id=request.Enter.DivisionId, Tags=["a", ""])
            yield qw.DivisionEvent(EventType=qw.ET_RoomInfo, Room=room)


def move(requests, _):
    assert [request.MoveData.Velocity.X for request in requests] == [1, 2, 3]
    return qw.ResMove()


def serve():
    server = grpc.server(futures.ThreadPoolExecutor(4))

    def invite(request, context):
        if dict(context.invocation_metadata()).get("token") != "t1":
            context.abort(grpc.StatusCode.UNKNOWN, "10062")
        return qw.ResInvite(WaitTill=len(request.Invited))

    done = futures.Future()

    def leave(*_):
        done.set_result(None)
        return qw.ResExit()

    server.add_generic_rpc_handlers([
        grpc.method_handlers_generic_handler("qwpb.QWorld", {"Invite": served("unary_unary", qw.ReqInvite, invite)}),
        grpc.method_handlers_generic_handler("qwpb.QCommon", {
            "Enter": served("stream_stream", qw.ReqEnter, enter),
            "Move": served("stream_unary", qw.ReqMove, move),
            "Exit": served("unary_unary", qw.ReqExit, leave)}),
    ])
    print(server.add_insecure_port("127.0.0.1:0"), flush=True)
    server.start()
    done.result(timeout=60)
    server.stop(grace=1).wait()


def call(port):
    channel = grpc.insecure_channel(f"127.0.0.1:{port}")

    def to(kind, path, response):
        return getattr(channel, kind)(path, request_serializer=lambda message: message.SerializeToString(),
                                      response_deserializer=response.FromString)

    invite = to("unary_unary", "/qwpb.QWorld/Invite", qw.ResInvite)
    assert invite(qw.ReqInvite(Invited="u2"), metadata=[("token", "t1")], timeout=20).WaitTill == 2
    try:
        invite(qw.ReqInvite(), timeout=20)
        raise AssertionError("an error was expected")
    except grpc.RpcError as error:
        assert (error.code(), error.details()) == (grpc.StatusCode.UNKNOWN, "10062")
    try:
        to("unary_unary", "/qwpb.QWorld/Honk", qw.ResHonk)(qw.ReqHonk(), timeout=20)
        raise AssertionError("an error was expected")
    except grpc.RpcError as error:
        assert (error.code(), error.details()) == (grpc.StatusCode.UNIMPLEMENTED, "")

    entry = qw.ReqEnter(Enter=qw.ReqEnterRoom(DivisionId="r1"))
    events = list(to("stream_stream", "/qwpb.QCommon/Enter", qw.DivisionEvent)(
        iter([entry, qw.ReqEnter(Rt=qw.RT_Ping)]), timeout=20))
    assert [event.EventType for event in events] == [qw.ET_RoomInfo, qw.ET_HeartBeat]
    assert events[0].Room.Id == "r1" and events[1].WhichOneof("Data") is None


serve() if sys.argv[1] == "server" else call(sys.argv[2])
