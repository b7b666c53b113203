/*
 * Runs the room server: it gives out tokens, turns a client's open stream into a stay in a room,
 * and lets the owning program interfere from outside. Calls pass through Troubles, which may
 * disturb them, to the handlers registered on the services of Rooms. Handlers and outside methods
 * share one State and take the rooms' lock before touching it. A stay belongs to the stream that
 * began it, and when that stream ends, so does the stay, unless a newer stream has taken over.
 */
#include "servers/room/RoomServer.h"

#include <optional>

#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "servers/room/Purse.h"
#include "servers/room/Rooms.h"
#include "servers/troubles/Troubles.h"

using engine::RpcHeaders;
using engine::RpcStatus;
using qwpb::DivisionEvent;
using RoomEvents::Event;

namespace {

/// Heartbeats always arrive.
std::string EventOf(const std::string& message) {
    // The names in the enum begin with "ET_", which the substr takes off: ET_ChangeNotice becomes
    // "ChangeNotice". What can't be decoded has no name either.
    auto event = Wire::Decode<DivisionEvent>(message);
    if (!event || event->eventtype() == qwpb::ET_HeartBeat) return "";
    return qwpb::EventType_Name(event->eventtype()).substr(3);
}

}  // namespace

struct RoomServer::State {
    // Declared before the troubles and the server, so it is destroyed after them; both hold
    // callbacks that reach into it.
    Rooms rooms;
    /// Under the rooms' lock.
    std::string refusal;
    // Counted apart from the tokens, since old tokens are dropped once there are too many.
    int logins = 0;
    Troubles troubles{{.caller =
                           [this](const RpcHeaders& headers) {
                               std::lock_guard guard(rooms.lock);
                               return rooms.Caller(headers);
                           },
                       .after =
                           [this](double seconds, std::function<void()> call) {
                               std::lock_guard guard(rooms.lock);
                               rooms.After(seconds, std::move(call));
                           },
                       .streams = {"Enter"},
                       .eventOf = [](const std::string&,
                                     const std::string& message) { return EventOf(message); }}};
    std::unique_ptr<engine::RpcServer> server;

    void Serve();
    engine::Result<qwpb::ResServerToken> LogIn(const qwpb::ReqServerToken& request);
    RequestListener<qwpb::ReqEnter> Enter(const ResponseStream<DivisionEvent>& stream);
};

namespace {

void Stand(Rooms::Member& member, const RoomServer::Place& place) {
    member.player.mutable_pos()->set_x(place.x);
    member.player.mutable_pos()->set_y(place.y);
    member.player.mutable_pos()->set_z(place.z);
    member.player.set_angle(place.angle);
}

// Just ends the stream. The member is still in the room until the stream's end handler, set up in
// Enter, lets him leave.
void Break(const Rooms::Member& member) {
    member.stream.Finish({RpcStatus::Unavailable, "cut", {}});
}

}  // namespace

engine::Result<qwpb::ResServerToken> RoomServer::State::LogIn(const qwpb::ReqServerToken& request) {
    constexpr size_t longestAccount = 200;
    constexpr size_t mostTokens = 10'000;
    // An account must not be empty, because Enter takes an empty caller for one without a token.
    // The limit of 200 is in bytes, as size() counts them.
    if (request.accountid().empty() || request.accountid().size() > longestAccount) {
        return engine::Error{"no account", RpcStatus::InvalidArgument};
    }
    std::lock_guard guard(rooms.lock);
    // One token makes way when 10,000 are held, so the table doesn't grow beyond that however
    // often clients log in.
    if (rooms.tokens.size() >= mostTokens) rooms.tokens.erase(rooms.tokens.begin());
    qwpb::ResServerToken response;
    ++logins;
    // Good here only: who comes from another server is asked to log in.
    response.set_servertoken(engine::Random::Id());
    rooms.tokens[response.servertoken()] = request.accountid();
    return response;
}

RequestListener<qwpb::ReqEnter> RoomServer::State::Enter(
    const ResponseStream<DivisionEvent>& stream) {
    std::lock_guard guard(rooms.lock);
    std::string account = rooms.Caller(stream.Headers());
    // With no refusal set the detail is empty, and that means welcome. After Refuse("10109") the
    // stream ends with Unknown and the detail "10109". A missing token overrides both.
    RpcStatus refused{RpcStatus::Unknown, refusal, {}};
    if (account.empty()) refused = {RpcStatus::Unauthenticated, "no token", {}};
    if (!refused.detail.empty()) {
        stream.Finish(refused);
        return {};
    }
    // An account has one stay at a time, so opening a new stream ends the former stay before
    // anything is sent on the new one.
    rooms.Leave(account, qwcommonpb::BR_Duplicated);
    DivisionEvent entered = Event(qwpb::ET_Entered, account);
    // Reading it through mutable_ marks the empty submessage as present, so the client can tell
    // which kind of event this is.
    entered.mutable_entered();
    stream.Send(entered);
    // Compares the stream as well as the account: after a reconnect the account is in a room
    // again, but by another stream, and the old one must not count as its own. Callers hold the
    // lock.
    auto isIn = [this, account, stream] {
        Rooms::Member* member = rooms.Find(account);
        return member && member->stream == stream;
    };
    return {[this, account, stream, isIn](const qwpb::ReqEnter& request) {
                std::lock_guard entering(rooms.lock);
                // Answered before the question whether the user is in a room, so a ping works on a
                // stream that has not entered yet.
                if (request.rt() == qwpb::RT_Ping) return stream.Send(Event(qwpb::ET_HeartBeat));
                // A second request to enter on the same stream changes nothing while the stay
                // lasts.
                if (isIn()) return;
                // Another stream of the same user may have been quicker.
                rooms.Leave(account, qwcommonpb::BR_Duplicated);
                rooms.Enter({account, stream}, request);
            },
            {},
            [this, account, isIn] {
                std::lock_guard leaving(rooms.lock);
                // After an Exit, or when a newer stream has taken over, there is nothing of this
                // stream's left to end.
                if (isIn()) rooms.Leave(account, qwcommonpb::BR_PingTimeout);
            }};
}

void RoomServer::State::Serve() {
    rooms.services.On(QCommon::ServerToken, [this](const qwpb::ReqServerToken& request,
                                                   const RpcHeaders&) { return LogIn(request); });
    rooms.services.On(QCommon::Enter, [this](const auto& stream) { return Enter(stream); });
    rooms.services.On(QCommon::Exit, [this](const qwpb::ReqExit&, const RpcHeaders& headers) {
        std::lock_guard guard(rooms.lock);
        rooms.Leave(rooms.Caller(headers), qwcommonpb::BR_SelfExit);
        return qwpb::ResExit();
    });
    rooms.OnComing([](Rooms::Member& member) {
        // The note belongs to the user and not to the stay, so a place given by Put holds for
        // later visits. It is empty until the first Put.
        const auto& place = member.user->Note<std::optional<Place>>();
        if (place) Stand(member, *place);
    });
}

// --- Outside -------------------------------------------------------------------------------------

RoomServer::RoomServer(const std::function<void(ServiceServer&)>& more, int port)
    : state_(std::make_unique<State>()) {
    // The own handlers go in first, so that `more` can answer some of them differently. Both must
    // be done before Begin, as calls may arrive once the server runs.
    state_->Serve();
    if (more) more(state_->rooms.services);
    state_->server = std::make_unique<engine::RpcServer>(
        state_->troubles.Around(state_->rooms.services.Begin()), port);
    // With port 0 the address is known only when the server is up. By then calls may already be
    // running, hence the lock.
    std::lock_guard guard(state_->rooms.lock);
    state_->rooms.address = state_->server->Address();
}

// The server goes first, while the rooms and troubles that its calls use are still there.
RoomServer::~RoomServer() { state_->server.reset(); }

std::string RoomServer::Address() const { return state_->server->Address(); }

void RoomServer::Push(const DivisionEvent& event, const std::string& account) {
    std::lock_guard guard(state_->rooms.lock);
    for (const auto& [id, room] : state_->rooms.All()) {
        for (const Rooms::Member* member : state_->rooms.In(id)) {
            if (account.empty() || member->account == account) member->stream.Send(event);
        }
    }
}

void RoomServer::Remove(const std::string& account, qwcommonpb::BanishReason reason) {
    std::lock_guard guard(state_->rooms.lock);
    state_->rooms.Leave(account, reason);
}

void RoomServer::Refuse(std::string code) {
    std::lock_guard guard(state_->rooms.lock);
    state_->refusal = std::move(code);
}

// --- What may go wrong -----------------------------------------------------------------------------

void RoomServer::Cut(const std::string& account) {
    std::lock_guard guard(state_->rooms.lock);
    if (const Rooms::Member* member = state_->rooms.Find(account)) Break(*member);
}

void RoomServer::ForgetThings() {
    std::lock_guard guard(state_->rooms.lock);
    for (const auto& [id, room] : state_->rooms.All()) {
        // The loop sees the rooms as const; Named gives the same room for changing.
        state_->rooms.Named(id).info.clear_sharedobject();
        for (const Rooms::Member* member : state_->rooms.In(id)) Break(*member);
    }
}

void RoomServer::Put(const std::string& account, const Place& place) {
    std::lock_guard guard(state_->rooms.lock);
    // Noted even when the account is in no room or just watches; then nobody is told, and the
    // place counts from the next coming.
    state_->rooms.User(account)->Note<std::optional<Place>>() = place;
    Rooms::Member* member = state_->rooms.Find(account);
    if (!member || member->watches) return;
    // Must come before the events, which copy their spawnpos from the player.
    Stand(*member, place);
    // Who comes back from watching begins where the server says.
    for (auto type :
         {qwcommonpb::RoomPlayType_Enum_Spectator, qwcommonpb::RoomPlayType_Enum_Player}) {
        DivisionEvent event = Event(qwpb::ET_ChangePlayType, account);
        auto& change = *event.mutable_changeplaytype();
        change.set_accountid(account);
        change.set_playtype(type);
        *change.mutable_spawnpos() = member->player.pos();
        change.mutable_spawnangle()->set_y(place.angle);
        state_->rooms.Tell(event);
    }
}

bool RoomServer::Obey(std::string_view order) {
    std::vector<std::string> words = engine::Text::Split(order, ' ');
    // Several blanks in a row would leave empty words, which would shift the positions of the
    // others.
    std::erase(words, "");
    auto word = [&words](size_t at) { return at < words.size() ? words[at] : ""; };
    auto number = [&word](size_t at, float other) {
        return engine::Text::Read<float>(word(at)).value_or(other);
    };
    if (word(0) == "cut" && words.size() == 2) return Cut(word(1)), true;
    if (word(0) == "forget") return ForgetThings(), true;
    // The angle may be missing: "put ann 1 2 3" turns her to 0.
    if (word(0) == "put" && words.size() >= 5)
        return Put(word(1), {number(2, 0), number(3, 0), number(4, 0), number(5, 0)}), true;
    return state_->troubles.Obey(order);
}

// --- What is owned elsewhere -----------------------------------------------------------------------

RoomServer::Balance RoomServer::Earn(const std::string& account, Balance change) {
    std::lock_guard guard(state_->rooms.lock);
    // The purse is a note of the user, so it outlasts his stays. A negative change is what he
    // spends.
    auto& purse = state_->rooms.User(account)->Note<Purse>();
    purse.coins += change.coins;
    purse.vokk += change.vokk;
    return {purse.coins, purse.vokk};
}

void RoomServer::Give(const std::string& account, const std::string& item, int32_t count) {
    std::lock_guard guard(state_->rooms.lock);
    state_->rooms.User(account)->Note<Purse>().Give(item, count);
}

std::map<std::string, int32_t> RoomServer::Owned(const std::string& account) const {
    std::lock_guard guard(state_->rooms.lock);
    return state_->rooms.User(account)->Note<Purse>().items;
}

size_t RoomServer::TokensGiven() const {
    std::lock_guard guard(state_->rooms.lock);
    return static_cast<size_t>(state_->logins);
}
