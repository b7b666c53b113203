/*
 * Runs a few clients that visit the server as users do. Company passes the time on to them, and
 * Join sends a pair to a room in which somebody has arrived. Each Friend logs in, holds one stream
 * for its stay and one for its moves, and reacts to the events it hears. The moves of users build
 * up the way that Walk follows, and the departure of the last user makes the friend leave and
 * forget the room.
 */
#include "servers/room/Company.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/app/avatar/StarterLook.h"
#include "module/app/world-protocol/Requests.h"
#include "module/app/world-protocol/ServiceClient.h"
#include "module/app/world-protocol/qw.pb.h"
#include "servers/room/PartyMate.h"

using engine::Random;
using engine::Vector3;

namespace {

/// They go about in pairs, one for each room in which users are.
constexpr size_t pair = 2;
// In lower case these are the accounts. Neighbours form a pair, Mia with Leo and Ida with Max, so
// their number has to be a multiple of `pair`.
constexpr std::array names{"Mia", "Leo", "Ida", "Max"};
constexpr std::array greetings{"Hi!", "Hello, nice to see you!", "Hey there!"};
constexpr std::array answers{"Sounds good!", "Ha, really?", "I like it here.",
                             "Let's look around."};

/// As the service describes it, else as somebody who hasn't made an avatar yet.
std::string LookOf(const std::string& account, const std::string& name) {
    // A file that can't be read counts as an empty one, which leaves the starter look.
    auto known =
        engine::Json::Parse(engine::Files::ReadText("servers/service/contents.json").ValueOr("{}"));
    engine::Json look = engine::Json::Parse(StarterLook(account).ToJSON()).ValueOr({});
    for (const engine::Json& character : known.ValueOr({})["characters"]) {
        if (character["characterId"].Text() == account) look = character;
    }
    // Set last, so that the friend's name replaces one that the look brings along.
    return look.Set("Name", name).Write();
}

const char* AnyOf(const auto& texts) { return texts[size_t(Random::Range(0, int(texts.size())))]; }

}  // namespace

// One visitor with its own connection and account. While room_ is empty it is free to be sent
// somewhere.
class Company::Friend {
public:
    Friend(const std::string& server, std::string name, float side)
        : name_(std::move(name)), side_(side), channel_(server), client_(channel_) {
        account_ = engine::Text::Lower(name_);
        qwpb::ReqServerToken login;
        login.set_accountid(account_);
        // The headers stay empty until the token has come, and Enter does nothing before that.
        client_.Call(QCommon::ServerToken, login).Then(scope_, [this](const auto& answer) {
            if (answer) headers_ = {{"token", answer->servertoken()}};
        });
    }

    const std::string& Account() const { return account_; }
    const std::string& Room() const { return room_; }

    void Enter(const std::string& room) {
        if (room == room_ || headers_.empty()) return;
        Leave();
        room_ = room;
        ResponseListener<qwpb::DivisionEvent> listener;
        // The event is copied and handled later, when the friend may be gone; the reference to the
        // scope is checked before `this` is used.
        listener.received = [this, scope = engine::Ref(scope_)](const qwpb::DivisionEvent& event) {
            engine::Post([this, scope, event] {
                if (scope) Hear(event);
            });
        };
        // However the stay ends, the friend counts as free again, which is what Join looks for.
        listener.ended = [this](const auto&) { Forget(); };
        stay_ = client_.Open(QCommon::Enter, std::move(listener), headers_);
        stay_.Write(Requests::Enter({.avatar = LookOf(account_, name_), .name = name_}, room,
                                    qwcommonpb::RoomPlayType_Enum_Player));
        moves_ = client_.Open(QCommon::Move, ResponseListener<qwpb::ResMove>(), headers_);
    }

    // Adds up the time and walks in one go once 0.2 seconds are reached: ticks of 0.06 lead to a
    // step of 0.24 at every fourth.
    void Advance(float seconds) {
        constexpr float beat = 0.2F;
        sinceMove_ += seconds;
        if (room_.empty() || sinceMove_ < beat) return;
        Walk(std::exchange(sinceMove_, 0.F));
    }

private:
    void Leave() {
        if (room_.empty()) return;
        client_.Call(QCommon::Exit, {}, headers_);
        stay_.Cancel();
        Forget();
    }
    // Drops what belongs to the room. Emptying room_ also keeps acts planned with After from
    // running.
    void Forget() {
        moves_.Cancel();
        moves_ = {};
        room_.clear();
        users_.clear();
        way_.clear();
    }

    void Hear(const qwpb::DivisionEvent& event) {
        const std::string& sender = event.sender();
        // Otherwise they would answer each other without end, take their own moves for a way, and
        // count each other as users who are worth staying for.
        if (IsFriend(sender)) return;
        switch (event.eventtype()) {
            // Those who were there before are noted without a greeting, which is for users who
            // come later.
            case qwpb::ET_Players:
                for (const qwpb::RoomPlayer& player : event.roomplayerlist().players())
                    if (!IsFriend(player.accountid())) users_.insert(player.accountid());
                Stand();
                break;
            case qwpb::ET_Enter:
                users_.insert(sender);
                Greet(AnyOf(greetings));
                break;
            case qwpb::ET_Exit:
                users_.erase(sender);
                if (users_.empty()) Leave();
                break;
            case qwpb::ET_Chat: Greet(AnyOf(answers)); break;
            // No walkable line leads from the old places to the new one, so the way begins again
            // with it.
            case qwpb::ET_Teleport: way_.clear(); [[fallthrough]];
            case qwpb::ET_Move: Remember(event.movedata()); break;
            case qwpb::ET_WaitingForPartyGameStart:
                mate_.Begin(event.partygameinfo());
                After(2, [this] { client_.Call(QParty::PartyGameResourceReady, {}, headers_); });
                break;
            case qwpb::ET_StartPartyGame:
                isPlaying_ = true;
                Choose(Random::Range(9.F, 12.F));
                break;
            case qwpb::ET_PartyGameEndOfInGameRound:
                // The state goes out after 2 seconds and the next choice after 7 at the earliest,
                // so they are sent in this order.
                Tell(mate_.Count(event.partygameingameroundinfo()));
                Choose(Random::Range(7.F, 11.F));
                break;
            case qwpb::ET_PartyGameEndPlayer:
                // The first one who ends it, of several users.
                if (std::exchange(isPlaying_, false)) After(1, [this] { EndGame(); });
                break;
            case qwpb::ET_WaitingForReplayPartyGame:
                After(3, [this] { client_.Call(QParty::ReplayPartyGame, {}, headers_); });
                break;
            default: break;
        }
    }

    /// Where the server wants them, until users have shown a way.
    void Stand() {
        client_.Call(QWorld::GetSpawnPoint, {}, headers_).Then(scope_, [this](const auto& answer) {
            // A user may have moved while the answer was under way; then Walk picks the place.
            if (!answer || !way_.empty()) return;
            place_ = {answer->spawnpos().x(), answer->spawnpos().y(), answer->spawnpos().z()};
            moves_.Write(Requests::Teleport(Here()));
        });
    }

    static bool IsFriend(const std::string& account) {
        return std::ranges::any_of(
            names, [&](const char* name) { return engine::Text::Lower(name) == account; });
    }

    /// Unless they have left the room by then.
    void After(double seconds, std::function<void()> act) {
        // The room is noted now and compared when the time has come. Somebody who has left and
        // come back to the same room still acts.
        engine::After(scope_, seconds, [this, room = room_, act = std::move(act)] {
            if (room == room_) act();
        });
    }

    void Greet(std::string text) {
        After(Random::Range(1.F, 2.5F), [this, text = std::move(text)] {
            if (auto chat = Requests::Chat(text)) client_.Call(QCommon::Chat, *chat, headers_);
            // Stops here and rests for 4 seconds, so that Walk sends no steps during the wave.
            goal_ = place_;
            restsUntil_ = engine::Time::Real() + 4;
            moves_.Write(Requests::Act("ACTION:ANI_WAVE:true"));
        });
    }

    /// Where a game's rounds ask for it, after its beginning or what the last round has shown.
    void Choose(float seconds) {
        if (!mate_.Chooses()) return;
        After(seconds, [this] {
            qwpb::ReqEndPartyGameInGameRound request;
            *request.mutable_gameresult() = mate_.Choice();
            client_.Call(QParty::EndPartyGameInGameRound, request, headers_);
        });
    }
    void Tell(const qwpb::PlayerPartyGameInfo& state) {
        constexpr double untilRingsHaveLanded = 2;
        After(untilRingsHaveLanded, [this, state] {
            qwpb::ReqSyncPartyGame request;
            *request.mutable_gameinfo() = state;
            client_.Call(QParty::SyncPartyGame, request, headers_);
        });
    }
    void EndGame() {
        qwpb::ReqEndPartyGame request;
        *request.mutable_gameresult() = mate_.Result();
        client_.Call(QParty::EndPartyGame, request, headers_);
    }

    /// Where somebody has stood on the ground nothing is in the way.
    void Remember(const qwpb::Move& move) {
        // Neighbouring places are at least 0.8 apart, so a full way of 40 is at least 39 * 0.8 =
        // 31.2 long.
        constexpr size_t most = 40;
        constexpr float apart = 0.8F;
        Vector3 place(move.global().x(), move.global().y(), move.global().z());
        // Skips places in mid-jump, and coordinates that aren't finite, with which no distance
        // could be reckoned any more.
        if (move.jumpstate() != 0 || !std::isfinite(glm::length(place))) return;
        if (!way_.empty() && glm::distance(way_.back(), place) < apart) return;
        // An index into the way before it was cleared means nothing in the new one.
        if (way_.empty()) at_ = 0;
        way_.push_back(place);
        if (way_.size() <= most) return;
        way_.erase(way_.begin());
        // Everything has moved down by one, and the index follows to name the same place. Walk
        // checks wish_ against the size itself.
        if (at_ > 0) --at_;
    }

    /// On no ground in particular both places are the same.
    MoveSample Here(float period = 0, Vector3 velocity = {}) const {
        return {.world = place_,
                .local = place_,
                .velocity = velocity,
                .angle = angle_,
                .period = period};
    }

    /// Along that way, to and fro.
    void Walk(float seconds) {
        constexpr float speed = 1.5F;
        const double now = engine::Time::Real();
        if (way_.empty() || now < restsUntil_) return;
        // For sides of 0.9 and -0.9 this gives (0.9, 0, 0.27) and (-0.9, 0, -0.27), one friend to
        // each side of the way.
        const Vector3 beside(side_, 0, 0.3F * side_);
        // The first time the friend jumps to the start of the way, as nothing is known of the
        // ground in between.
        if (!isThere_) {
            isThere_ = true;
            goal_ = place_ = way_.front() + beside;
            moves_.Write(Requests::Teleport(Here()));
        }
        Vector3 rest = goal_ - place_;
        float distance = glm::length(rest);
        // Near enough counts as arrived. This also keeps the division by the distance below away
        // from zero.
        if (distance < 0.05F) {
            // At the wish, or if the way has become too short for it, draws a new one and rests;
            // the move without velocity shows the friend standing.
            if (wish_ == at_ || wish_ >= way_.size()) {
                wish_ = size_t(Random::Range(0, int(way_.size())));
                restsUntil_ = now + Random::Range(1.F, 5.F);
                moves_.Write(Requests::Move(Here(seconds)));
                return;
            }
            // Goes one place at a time, from 3 over 2 to 1, because only the stretches users have
            // walked are known to be free. It counts down only if wish_ is smaller, so at_ is at
            // least 1 then.
            at_ = std::min(at_ + (wish_ > at_ ? 1 : -1), way_.size() - 1);
            goal_ = way_[at_] + beside;
            return;
        }
        // The limit of 1 prevents overshooting: with 0.1 left and 1.5 * 0.2 = 0.3 possible, the
        // step is just the 0.1.
        Vector3 step = rest * std::min(1.F, speed * seconds / distance);
        place_ += step;
        // In degrees, 0 along z and 90 along x.
        angle_ = std::atan2(step.x, step.z) * 180 / std::numbers::pi_v<float>;
        moves_.Write(Requests::Move(Here(seconds, step / seconds)));
    }

    std::string name_;
    std::string account_;
    /// How far beside the way, so that they don't walk inside each other.
    float side_;
    engine::Channel channel_;
    ServiceClient client_;
    engine::RpcHeaders headers_;
    PartyMate mate_{account_};
    /// Its result isn't told yet.
    bool isPlaying_ = false;
    RequestStream<qwpb::ReqEnter> stay_;
    RequestStream<qwpb::ReqMove> moves_;
    /// "" while they are in none.
    std::string room_;
    std::set<std::string> users_;

    /// Where users have walked, the last place at the end.
    std::vector<Vector3> way_;
    // The place in way_ now headed for, while wish_ is the one to reach in the end.
    size_t at_ = 0;
    size_t wish_ = 0;
    bool isThere_ = false;
    Vector3 place_;
    Vector3 goal_;
    float angle_ = 0;
    float sinceMove_ = 0;
    double restsUntil_ = 0;
    // As the last member it is destroyed first, before the data that its callbacks use.
    engine::Scope scope_;
};

Company::Company(std::string server) {
    for (size_t i = 0; i < names.size(); ++i) {
        friends_.push_back(std::make_unique<Friend>(server, names[i], i % 2 == 0 ? 0.9F : -0.9F));
    }
    engine::Every(scope_, 0, [this](float seconds) { Advance(seconds); });
}
Company::~Company() = default;

void Company::Join(const std::string& account, const std::string& room) {
    for (const auto& each : friends_) {
        // Friends come in as ordinary visitors, and their own coming must not call for more of
        // them.
        if (each->Account() == account) return;
    }
    constexpr double soon = 3;
    engine::After(scope_, soon, [this, room] {
        auto in = [this](const std::string& place) {
            // The index of the first friend in that place, or the number of friends if there is
            // none.
            return std::ranges::find(friends_, place, &Friend::Room) - friends_.begin();
        };
        // Prefers a friend who is already in the room, else a free one. Enter ignores those
        // already there, so only a missing partner follows.
        auto first = size_t(in(room)) < friends_.size() ? in(room) : in("");
        // Nobody leaves a user for another one.
        if (size_t(first) == friends_.size()) return;
        // Rounds down to the start of the pair: 3 / 2 * 2 is 2, which sends Ida and Max.
        for (size_t i = 0; i < pair; ++i) friends_[size_t(first) / pair * pair + i]->Enter(room);
    });
}

void Company::Advance(float seconds) {
    for (const auto& each : friends_) each->Advance(seconds);
}
