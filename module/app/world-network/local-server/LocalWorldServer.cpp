/*
 * Runs a one-player room as an RPC server inside the process. StartServer builds a Room, registers
 * its handlers, starts the server behind a fresh random word and then puts the address and word in
 * LocalRoom. Enter keeps the stream that events go to; the handlers for moves, voice, objects and
 * vehicles turn requests into events on that stream rather than on their own. A second thread,
 * Beat, sends heartbeats and ends timed objects. The stream, spawn points, shared objects and the
 * end flag are shared between threads under the Room's lock.
 */
#include "module/app/world-network/local-server/LocalWorldServer.h"

#include <algorithm>
#include <condition_variable>
#include <map>
#include <random>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/Type.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/StreamEvent.h"
#include "module/app/world-protocol/RoomEvents.h"

ENGINE_TYPE(VezeZurozu::Net::World::LocalWorldServer, "VezeZurozu.Net.World.LocalWorldServer")

namespace VezeZurozu::Net::World {

using engine::RpcHeaders;
using qwpb::DivisionEvent;
using RoomEvents::Event;

namespace {

constexpr auto heartBeatEvery = std::chrono::seconds(2);
constexpr auto localVehicle = "localVehicle";

/// Only calls that know the word are heard.
engine::RpcServer::Begin Guarded(engine::RpcServer::Begin begin, std::string word) {
    // The pair is compared whole, so both the header's name and its value must match. Other calls
    // finish here with Unauthenticated and don't reach the handlers.
    return [begin = std::move(begin),
            token = std::pair<std::string, std::string>("token", std::move(word))](
               const std::shared_ptr<engine::ServerCall>& call) {
        if (std::ranges::count(call->Headers(), token) > 0) return begin(call);
        call->Finish({engine::RpcStatus::Unauthenticated, "", {}});
    };
}

}  // namespace

// The handlers and the beating thread hold a plain pointer to the Room, so it must stay at one
// address and outlive both.
struct LocalWorldServer::Room {
    explicit Room(std::string user) : me(std::move(user)) {}
    ~Room() {
        // The server goes first, while the lock, stream and maps its handlers use still exist.
        server.reset();
        {
            // Set under the lock, so that Beat can't test the flag, miss the notification and then
            // sleep on.
            std::lock_guard guard(lock);
            over = true;
        }
        changed.notify_all();
        // Not joinable when the port was taken and the thread was never started. Destroying a
        // joinable thread would end the process.
        if (beating.joinable()) beating.join();
    }

    void Serve();
    void ServeVehicles();
    void ServeSharedObjects();
    RequestListener<qwpb::ReqEnter> Enter(const ResponseStream<DivisionEvent>& newStream);
    void Welcome(const qwpb::NewRoomPlayer& visitor);
    qwpb::ResGetSpawnPoint SpawnPoint();
    void Beat();
    double EndTimedObjects();
    // Takes the lock itself, so whoever already holds it must send on the stream directly: the
    // mutex isn't recursive. Without a stream the event is dropped.
    void Push(const DivisionEvent& event) {
        std::lock_guard guard(lock);
        if (stream) stream->Send(event);
    }

    const std::string me;
    std::mutex lock;
    // Notified when the stream, a shared object or the end flag changes, as each of them may alter
    // what Beat waits for.
    std::condition_variable changed;
    /// Under the lock: the latest entry's stream.
    std::optional<ResponseStream<DivisionEvent>> stream;
    std::vector<engine::Vector3> spawnPoints;
    // By object id. It stays when a stream ends, so a later entry finds the things as they were
    // left.
    std::map<std::string, qwcommonpb::SharedObject> shared;
    bool over = false;

    ServiceServer services;
    std::unique_ptr<engine::RpcServer> server;
    std::thread beating;
};

/// A heartbeat for each stream, two seconds after its start and so on; nothing runs without a stream.
void LocalWorldServer::Room::Beat() {
    using Clock = std::chrono::steady_clock;
    std::unique_lock guard(lock);
    while (!over) {
        changed.wait(guard, [this] { return over || stream; });
        auto beats = stream;
        // False once another entry has replaced the stream or it has ended. The round is then
        // dropped without a beat, and a new stream gets its own full two seconds.
        auto isMeant = [&] { return !over && stream == beats; };
        auto next = Clock::now() + heartBeatEvery;
        // Wakes early for timed objects but keeps the beat's time. With an object due in 0.3
        // seconds it sleeps 0.3, ends the object, gets 10 back and sleeps the remaining 1.7. A
        // spurious wake only runs the loop once more.
        while (isMeant() && Clock::now() < next) {
            std::chrono::duration<double> left(EndTimedObjects());
            changed.wait_until(guard,
                               std::min(next, Clock::now() + duration_cast<Clock::duration>(left)));
        }
        if (isMeant() && stream) stream->Send(Event(qwpb::ET_HeartBeat));
    }
}

/// Under the lock. Seconds until the next one's time has come, 10 at most.
double LocalWorldServer::Room::EndTimedObjects() {
    // The events' own clock, the same one SetSharedObject adds to, so the two times can be
    // compared.
    double now = Event({}).ts();
    double next = 10;
    for (auto& [id, object] : shared) {
        if (object.expiretime() == 0) continue;
        double left = object.expiretime() - now;
        if (left > 0) {
            next = std::min(next, left);
            continue;
        }
        // The object takes its next state, and clearing the time keeps it from ending again on
        // each pass. A lamp that is "on" with "off" to follow becomes "off" and stays in the map
        // without a timer.
        object.set_objectstate(object.nextobjectstate());
        object.clear_expiretime();
        object.set_type(qwcommonpb::WO_ChangeableObject);
        DivisionEvent event = Event(qwpb::ET_SharedObject);
        *event.mutable_sharedobject() = object;
        // Beat doesn't come here while nobody is in the room, so an object that falls due
        // meanwhile is switched after the next entry.
        if (stream) stream->Send(event);
    }
    return next;
}

RequestListener<qwpb::ReqEnter> LocalWorldServer::Room::Enter(
    const ResponseStream<DivisionEvent>& newStream) {
    std::lock_guard guard(lock);
    // The newest entry wins: an older stream stays open here but gets no more events. Entered goes
    // out at once, the rest when the request arrives.
    stream = newStream;
    changed.notify_all();
    DivisionEvent entered = Event(qwpb::ET_Entered, me);
    // Touching the empty message marks it as present; without this the field would be unset.
    entered.mutable_entered();
    stream->Send(entered);
    return {[this, newStream](const qwpb::ReqEnter& request) {
                qwpb::NewRoomPlayer visitor;
                if (request.has_enterrandom()) {
                    RoomEvents::Describe(request.enterrandom(), visitor);
                } else if (request.has_enter()) {
                    // Whose device has slept comes back to the room by its id.
                    RoomEvents::Describe(request.enter(), visitor);
                } else {
                    return;
                }
                std::lock_guard entering(lock);
                // The request may come after another entry has taken the room, and then it isn't
                // answered.
                if (stream == newStream) Welcome(visitor);
            },
            [newStream] { newStream.Finish(); },
            [this, newStream] {
                std::lock_guard leaving(lock);
                // When A entered, then B, and A ends now, the stream is B's and must stay.
                if (stream != newStream) return;
                stream.reset();
                changed.notify_all();
            }};
}

/// Under the lock.
void LocalWorldServer::Room::Welcome(const qwpb::NewRoomPlayer& visitor) {
    // Needs a stream to be set, which Enter has checked under the same lock. The order is fixed:
    // the room, the players, the user's own data, then the arrival.
    DivisionEvent info = Event(qwpb::ET_RoomInfo);
    auto& room = *info.mutable_room();
    room.set_id("1");
    room.set_type(qwcommonpb::Lobby);
    room.set_mapcode("KondriLocal");
    room.set_volunteer(me);
    room.set_title("Local");
    room.set_maxusercount(1);
    room.set_createdt(info.ts());
    room.set_owner(me);
    for (const auto& [id, object] : shared) *room.add_sharedobject() = object;
    auto& notice = *room.mutable_divisionnotice();
    notice.set_id(me);
    notice.set_message("Local");
    notice.set_name("Local");

    DivisionEvent players = Event(qwpb::ET_Players);
    players.mutable_roomplayerlist();
    DivisionEvent mine = Event(qwpb::ET_Mine);
    mine.mutable_myinfo();

    DivisionEvent arrival = Event(qwpb::ET_Enter, me);
    // The assignment gives back the event's own copy, so the changes below go into the event and
    // not into the visitor.
    auto& player = *arrival.mutable_newplayer() = visitor;
    player.set_profilemessage("Local");
    player.mutable_itemsactivated();
    for (const DivisionEvent& event : {info, players, mine, arrival}) stream->Send(event);
}

qwpb::ResGetSpawnPoint LocalWorldServer::Room::SpawnPoint() {
    engine::Vector3 point(0, 10, 0);
    {
        std::lock_guard guard(lock);
        // The check for empty also prevents a remainder by zero. With three points, a random 7
        // gives index 1, the second point.
        if (!spawnPoints.empty()) point = spawnPoints[std::random_device()() % spawnPoints.size()];
    }
    qwpb::ResGetSpawnPoint response;
    *response.mutable_spawnpos() = StreamEvent::FromVector3(point);
    response.mutable_spawnangle();
    return response;
}

// Called before the server is made, so that the handlers are there when the first call comes.
void LocalWorldServer::Room::Serve() {
    services.On(QCommon::Enter, [this](const auto& newStream) { return Enter(newStream); });
    services.On(QCommon::Exit, [this](const auto&, const RpcHeaders&) {
        DivisionEvent event = Event(qwpb::ET_Self_Exit, me);
        event.set_banishreason(qwcommonpb::BR_SelfExit);
        Push(event);
        return qwpb::ResExit();
    });
    services.On(QCommon::Move, [this](const ResponseStream<qwpb::ResMove>& moves) {
        auto moved = [this](const qwpb::ReqMove& request) {
            // Goes by the order of the enum: types after MRT_Action, such as switching an item,
            // are accepted without an echo.
            if (request.type() <= qwpb::MRT_Action) Push(RoomEvents::Moved(me, request));
        };
        return RequestListener<qwpb::ReqMove>{moved, [moves] { RoomEvents::Close(moves); }, {}};
    });
    services.On(QCommon::Voice, [this](const ResponseStream<qwpb::ResVoice>& voice) {
        auto spoken = [this](const qwpb::ReqVoice& packet) {
            if (!packet.control()) return;
            DivisionEvent event = Event(qwpb::ET_Voice, me);
            event.set_voice(packet.voice());
            Push(event);
        };
        return RequestListener<qwpb::ReqVoice>{spoken, [voice] { RoomEvents::Close(voice); }, {}};
    });
    services.On(QCommon::BlockList,
                [](const auto&, const RpcHeaders&) { return qwpb::ResBlockList(); });
    services.On(QWorld::GetQuest, [](const auto&, const RpcHeaders&) {
        constexpr double day = 86400;
        qwpb::ResGetQuest response;
        // Counted from each request, so asking again moves the end on.
        response.set_timeexpire(Event({}).ts() + day);
        return response;
    });
    services.On(QWorld::AttachObject, [this](const qwpb::ReqAttachObject& q, const RpcHeaders&) {
        DivisionEvent event = Event(qwpb::ET_SetAttachObject, me);
        event.set_attachobjectid(q.objectid());
        Push(event);
        return qwpb::ResAttachObject();
    });
    services.On(QWorld::ActionObject, [this](const qwpb::ReqActionObject& q, const RpcHeaders&) {
        DivisionEvent event = Event(qwpb::ET_SetActionObject, me);
        event.set_actionobjectid(q.objectid());
        Push(event);
        return qwpb::ResActionObject();
    });
    services.On(QWorld::GetSpawnPoint,
                [this](const auto&, const RpcHeaders&) { return SpawnPoint(); });
    ServeSharedObjects();
    ServeVehicles();
}

void LocalWorldServer::Room::ServeSharedObjects() {
    services.On(QWorld::SetSharedObject,
                [this](const qwpb::ReqSetShareObject& q, const RpcHeaders&) {
                    DivisionEvent event = Event(qwpb::ET_SharedObject, me);
                    auto& object = *event.mutable_sharedobject();
                    object.set_userid(me);
                    object.set_objectid(q.objectid());
                    object.set_objectstate(q.objectstate());
                    object.set_nextobjectstate(q.nextobjectstate());
                    object.set_type(q.type());
                    // The request holds a duration, the object a point in time: 0.3 at 1000
                    // becomes 1000.3. Zero or less leaves it unset, and the object then keeps its
                    // state.
                    if (q.expiretime() > 0) object.set_expiretime(event.ts() + q.expiretime());
                    // Storing and sending happen under one lock, so Beat can't slip in an older
                    // state between them. Storing replaces the whole object, with any timer it
                    // had.
                    std::lock_guard guard(lock);
                    shared[q.objectid()] = object;
                    // Beat may be asleep for longer than this object has, and must work out its
                    // wait again.
                    changed.notify_all();
                    if (stream) stream->Send(event);
                    return qwpb::ResSetSharedObject();
                });
}

void LocalWorldServer::Room::ServeVehicles() {
    services.On(QWorld::CreateVehicle, [this](const qwpb::ReqCreateVehicle& q, const RpcHeaders&) {
        DivisionEvent event = Event(qwpb::ET_CreateVehicle, me);
        auto& vehicle = *event.mutable_vehiclecreate();
        vehicle.set_ownerid(me);
        vehicle.set_vehicle(q.vehicle());
        // One fixed id serves for each vehicle, so getting off needn't look up which one it was.
        vehicle.set_vehicleid(localVehicle);
        Push(event);
        qwpb::ResCreateVehicle response;
        response.set_vehicleid(localVehicle);
        return response;
    });
    services.On(QWorld::GetOffVehicle, [this](const auto&, const RpcHeaders&) {
        DivisionEvent event = Event(qwpb::ET_GetOffVehicle, me);
        event.mutable_vehicle()->set_vehicleid(localVehicle);
        auto& seat = *event.mutable_vehicle()->mutable_seat();
        seat.set_seat("owner");
        seat.set_userid(me);
        Push(event);
        // Getting off also removes the vehicle, in this order: first the seat is left, then the
        // vehicle goes.
        DivisionEvent destroyed = Event(qwpb::ET_DestroyVehicle, me);
        destroyed.set_vehicledestroy(localVehicle);
        Push(destroyed);
        return qwpb::ResGetOffVehicle();
    });
}

LocalWorldServer::LocalWorldServer() = default;
LocalWorldServer::~LocalWorldServer() { Dispose(); }

bool LocalWorldServer::StartServer(int port) {
    // An earlier room ends first, which also gives up its port before the new server asks for one.
    room_.reset();
    auto room = std::make_unique<Room>(Account::id());
    room->Serve();
    const std::string word = engine::Random::Id();
    try {
        room->server =
            std::make_unique<engine::RpcServer>(Guarded(room->services.Begin(), word), port);
    } catch (const std::runtime_error& error) {
        // Whoever asked for it may have another port.
        engine::Log::Info(std::string("The single-player room can't begin: ") + error.what());
        return false;
    }
    // Started only once the server exists, so a failure above leaves no thread behind. Moving the
    // unique_ptr below doesn't move the Room, so the thread's pointer stays good.
    room->beating = std::thread(&Room::Beat, room.get());
    LocalRoom::Now() = {room->server->Address(), word};
    room_ = std::move(room);
    return true;
}

void LocalWorldServer::Dispose() {
    // Only an instance with a room clears the entry; one that failed to start leaves another's
    // address alone.
    if (room_) LocalRoom::Now() = {};
    room_.reset();
}
bool LocalWorldServer::IsRunning() const { return room_ != nullptr; }

void LocalWorldServer::SetSpawnPoints(std::vector<engine::Vector3> points) {
    // The points live in the Room, so they must be set after each start; without a room they are
    // dropped.
    if (!room_) return;
    std::lock_guard guard(room_->lock);
    room_->spawnPoints = std::move(points);
}

}  // namespace VezeZurozu::Net::World
