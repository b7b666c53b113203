/*
 * Opens a web socket for a request to join, makes a Room out of the frames that come back, and
 * brings a player back when the line breaks. The gateway answers a question with an error, with a
 * seat, which is taken over the same socket, or with a room and its whole state; later frames
 * carry changes to that state. joining_ keeps a line alive until its promise is answered, then the
 * room's tell does. When a line with a room ends, the room raises lost, and QuveloMultiplay starts
 * trying to get back.
 */
#include "module/QUVELO.Multiplay/Gateway.h"

#include "engine/base/Log.h"
#include "engine/net/Url.h"
#include "engine/net/WebSocket.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Multiplay/GatewayFrame.h"
#include "module/QUVELO.Multiplay/RoomBook.h"

namespace QUVELO::Multiplay {

using engine::Json;
using engine::Shared;

namespace {

/// From the first question on. The gateway holds it until there is a room, then the room does.
class Line : public std::enable_shared_from_this<Line> {
public:
    Line(const std::string& address, engine::Promise<Shared<Room>> promise,
         engine::Ref<Room> former)
        : socket_(address), promise_(std::move(promise)), room_(former) {}

    // The question waits until the socket is open. The handlers keep a bare this, since a shared
    // pointer in the line's own socket would keep the line alive for good.
    void Ask(Json question) {
        socket_.opened = [this, question = std::move(question)] { Tell(question); };
        socket_.received = [this](const std::string& frame) {
            // End may clear the room's tell, the last thing that holds this line, so it is held
            // here until the handler is through.
            const auto self = shared_from_this();
            if (const auto message = GatewayFrame::Read(frame)) Hear(*message);
        };
        socket_.ended = [this](const std::string& why) {
            const auto self = shared_from_this();
            End(why);
        };
    }

    /// Nothing, once there is a room.
    void GiveUp() {
        if (promise_) End("the gateway doesn't answer");
    }

private:
    void Tell(const Json& message) { socket_.Send(GatewayFrame::Write(message)); }

    void Hear(const Json& message) {
        if (message.Has("error")) return End(message["error"].AsText());
        if (message.Has("seat"))
            return Tell(Json::Object().Set("take", message["seat"]["sessionId"]));
        if (message.Has("room")) return Enter(message);
        const auto changes = ReadChanges(message["changes"]);
        if (!room_ || !changes) return;
        const auto decoded = room_->state.Decode(*changes);
        if (!decoded) engine::Log::Error("a room's changes: " + decoded.Error().text);
    }

    void Enter(const Json& message) {
        const auto whole = ReadChanges(message["whole"]);
        // A former room is filled anew instead of replaced, so whoever holds it sees the new
        // state.
        Shared<Room> room = room_ ? Shared<Room>(*room_) : engine::Make<Room>();
        const auto decoded =
            whole ? room->state.Renew(*whole) : engine::Result<>(engine::Error{"no state"});
        if (!decoded) return End(decoded.Error().text);
        const Json& told = message["room"];
        room->Id = told["id"].AsText();
        room->Name = told["name"].AsText();
        room->SessionId = told["sessionId"].AsText();
        room->player = static_cast<int32_t>(told["player"].AsInt());
        room->SetTime(told["time"].AsDouble());
        // From here on the room holds the line. It must be set before SendAgain, as nothing goes
        // out without tell.
        room->tell = [self = shared_from_this()](const Json& said) { self->Tell(said); };
        room_ = *room;
        room->SendAgain();
        Answer(room);
    }

    /// Once: the answer would hold the room, which holds this.
    void Answer(engine::Result<Shared<Room>> result) {
        if (const auto promise = std::exchange(promise_, {})) promise->Give(std::move(result));
    }

    void End(const std::string& why) {
        // Read before Answer empties promise_. On a way back room_ is already the former room, but
        // the promise still waits, so a failure there is told by the answer alone and doesn't
        // raise lost again.
        const bool wasIn = room_ && !promise_;
        socket_.received = nullptr;
        socket_.ended = nullptr;
        Answer(engine::Error{why});
        if (!wasIn) return;
        // Without tell, what is said from now on waits in the room until a new line is there.
        room_->tell = nullptr;
        room_->lost.Raise();
    }

    engine::WebSocket socket_;
    std::optional<engine::Promise<Shared<Room>>> promise_;
    engine::Ref<Room> room_;
};

}  // namespace

engine::Answer<Shared<Room>> Gateway::CreateMatchMakeRequest(const std::string& method,
                                                             const std::string& roomName,
                                                             const Json& options,
                                                             const Headers& headers) {
    engine::Promise<Shared<Room>> promise;
    Json about = Json::Object();
    for (const auto& [name, value] : headers) about.Set(name, value);
    const auto former = rooms_.find(options["sessionId"].AsText());
    if (const auto url = engine::Url::Parse(address_); !url || !url->Scheme().starts_with("ws"))
        return engine::Result<Shared<Room>>(engine::Error{"the gateway has no address"});
    auto line = std::make_shared<Line>(address_, promise,
                                       former == rooms_.end() ? nullptr : former->second);
    line->Ask(Json::Object()
                  .Set("path", "/matchmake/" + method + "/" + engine::Url::Escape(roomName))
                  .Set("body", options)
                  .Set("headers", std::move(about)));
    // The callbacks below hold the line weakly, so without this entry it would be gone when this
    // method returns.
    joining_.insert(line);
    // The line may stand, with nobody behind it.
    constexpr double patience = 20;
    engine::After(scope_, patience, [line = std::weak_ptr(line)] {
        if (const auto waiting = line.lock()) waiting->GiveUp();
    });
    promise.Answer().Then(scope_, [this, line = std::weak_ptr(line)](const auto& joined) {
        // After a join the room's tell holds the line already, so it lives on; after a failure
        // nothing here keeps it.
        joining_.erase(line.lock());
        if (joined) rooms_[(*joined)->SessionId] = **joined;
    });
    return promise.Answer();
}

// --- A stay ------------------------------------------------------------------------------------------

QuveloMultiplay::QuveloMultiplay(std::unique_ptr<IGateway> gateway, std::string applicationId,
                                 Headers headers)
    : gateway_(std::move(gateway)),
      client_(*gateway_),
      applicationId_(std::move(applicationId)),
      headers_(std::move(headers)) {}

engine::Answer<Shared<Room>> QuveloMultiplay::Join(const std::string& roomId, Json who) {
    who_ = std::move(who.Set("applicationId", applicationId_));
    auto joining = gateway_->CreateMatchMakeRequest("joinById", roomId, who_, headers_);
    joining.Then(scope_, [this](const engine::Result<Shared<Room>>& joined) {
        if (joined && *joined) Keep(*joined);
    });
    return joining;
}

void QuveloMultiplay::Keep(Shared<Room> joined) {
    // A way back through Gateway gives the same Room, so lost isn't listened to twice; otherwise
    // one loss would start two rounds of TryReconnect.
    const bool isNew = room != joined;
    room = std::move(joined);
    if (!isNew) return;
    room->lost.Add(scope_, [this] {
        lineLost.Raise();
        engine::Dispatcher::Start(TryReconnect(), scope_);
    });
}

engine::Routine QuveloMultiplay::TryReconnect() {
    constexpr double patience = 30;
    constexpr double pause = 2;
    // While the phone sleeps, nobody tries.
    const double until = engine::Time::UnscaledNow() + patience;
    std::string why;
    // The server keeps a seat for a while. Whoever comes later is somebody new to it, and so is everybody once it has begun
    // anew.
    Json who = who_;
    // Gateway finds the former Room by this session, so even a new seat fills the same object.
    who.Set("sessionId", room->SessionId);
    // The time is checked only before a try: one begun at second 29 may still wait Gateway's 20
    // seconds, until about 49.
    for (bool isFirst = true; engine::Time::UnscaledNow() < until; isFirst = false) {
        auto joined = co_await (
            isFirst ? client_.Reconnect(room->Id, room->SessionId, applicationId_, headers_)
                    : gateway_->CreateMatchMakeRequest("joinById", room->Id, who, headers_));
        if (joined && *joined) {
            Keep(*joined);
            roomReconnected.Raise();
            co_return;
        }
        if (!joined) why = joined.Error().text;
        // After the first try a plain join follows at once; only then do the pauses begin.
        if (!isFirst) co_await engine::RealSeconds(pause);
    }
    engine::Log::Warning("the room is lost: " + why);
    roomError.Raise(why);
}

}  // namespace QUVELO::Multiplay
