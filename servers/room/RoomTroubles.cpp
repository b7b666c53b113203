/*
 * Wraps a server's Begin so that chosen calls and events go wrong on their way. Around puts an
 * object between the real call and the server's handler: answers pass through its Send and Finish,
 * and what comes from the user reaches the handler through the callbacks that Join sets. Find
 * picks the trouble from one list under the lock and uses it up. The real call's callbacks own the
 * object between, which holds only a weak pointer back, so the two don't keep each other alive.
 */
#include "servers/room/RoomTroubles.h"

#include "module/app/world-protocol/Wire.h"
#include "module/app/world-protocol/qw.pb.h"

using engine::RpcHeaders;
using engine::RpcStatus;
using engine::ServerCall;
using Kind = RoomTrouble::Kind;

namespace {

/// Hands on what comes and goes. The server alone holds the real one.
class Between : public ServerCall {
public:
    // Method and headers are copied, so they can still be read when the real call is gone; Send
    // and Finish then do nothing.
    explicit Between(const std::shared_ptr<ServerCall>& call)
        : call_(call), method_(call->Method()), headers_(call->Headers()) {}

    const std::string& Method() const override { return method_; }
    const RpcHeaders& Headers() const override { return headers_; }
    void Send(std::string message) override {
        if (auto call = call_.lock()) call->Send(std::move(message));
    }
    void Finish(RpcStatus status) override {
        if (auto call = call_.lock()) call->Finish(std::move(status));
    }
    // The callbacks look for a handler only when something comes, so the server may set its own on
    // `between` after this.
    static void Join(ServerCall& call, const std::shared_ptr<ServerCall>& between) {
        call.received = [between](std::string message) {
            if (between->received) between->received(std::move(message));
        };
        call.closed = [between] {
            if (between->closed) between->closed();
        };
        // The handlers are let go only once `ended` has run; one that captured `between` would
        // otherwise keep it alive in a circle.
        call.ended = [between] {
            if (between->ended) between->ended();
            // These hold it.
            between->received = nullptr;
            between->closed = between->ended = nullptr;
        };
    }

private:
    std::weak_ptr<ServerCall> call_;
    std::string method_;
    RpcHeaders headers_;
};

}  // namespace

/// The events that one member hears.
class RoomTroubles::Stream : public Between {
public:
    Stream(RoomTroubles& all, const std::shared_ptr<ServerCall>& call, std::string account)
        : Between(call), all_(all), account_(std::move(account)) {}

    void Send(std::string message) override {
        auto event = Wire::Decode<qwpb::DivisionEvent>(message);
        if (!event || event->eventtype() == qwpb::ET_HeartBeat)
            return Between::Send(std::move(message));
        // Cuts off the prefix: `ET_Honk` is looked up as "Honk".
        std::string name = qwpb::EventType_Name(event->eventtype()).substr(3);
        auto trouble = all_.Find(true, name, account_);
        if (trouble && trouble->kind == Kind::Silence) return;
        // For EventTwice a copy goes first, and the original is moved into the second sending.
        if (trouble) Between::Send(message);
        Between::Send(std::move(message));
    }

private:
    RoomTroubles& all_;
    std::string account_;
};

/// A call whose answer is lost or late.
class RoomTroubles::Call : public Between {
public:
    Call(const std::shared_ptr<ServerCall>& call, RoomTrouble trouble, After after)
        : Between(call), trouble_(std::move(trouble)), after_(std::move(after)), real_(call) {}

    // Kept until Finish, which decides whether and when it goes out.
    void Send(std::string message) override { answer_ = std::move(message); }
    void Finish(RpcStatus status) override {
        if (trouble_.kind == Kind::AnswerLost) return;
        // Takes copies and a weak pointer instead of `this`, as this object may be gone with its
        // call when the time comes.
        after_(trouble_.seconds, [real = real_, answer = answer_, status = std::move(status)] {
            auto call = real.lock();
            if (!call) return;
            if (answer) call->Send(*answer);
            call->Finish(status);
        });
    }

private:
    RoomTrouble trouble_;
    After after_;
    std::weak_ptr<ServerCall> real_;
    std::optional<std::string> answer_;
};

void RoomTroubles::Add(RoomTrouble trouble) {
    std::lock_guard guard(lock_);
    all_.push_back(std::move(trouble));
}
void RoomTroubles::Clear() {
    std::lock_guard guard(lock_);
    all_.clear();
}

std::optional<RoomTrouble> RoomTroubles::Find(bool isEvent, std::string_view what,
                                              const std::string& account) {
    std::lock_guard guard(lock_);
    for (auto trouble = all_.begin(); trouble != all_.end(); ++trouble) {
        // Relies on the order of the enum: kinds from EventTwice on concern events, those before
        // it calls.
        bool isOfEvents = trouble->kind >= Kind::EventTwice;
        bool isMeant = isOfEvents == isEvent && (trouble->what.empty() || trouble->what == what) &&
                       (trouble->account.empty() || trouble->account == account);
        // Only a trouble that fits moves the count, which all of them share. With `each` = 3 and a
        // count of 0, two matches pass and the third is hit. `each` must not be 0.
        if (!isMeant || ++count_ % trouble->each != 0) continue;
        RoomTrouble found = *trouble;
        // Copied first, because erasing ends the iterator. Silence is never used up and lasts
        // until Clear.
        if (found.kind != Kind::Silence && --trouble->times == 0) all_.erase(trouble);
        return found;
    }
    return std::nullopt;
}

RoomTroubles::Begin RoomTroubles::Around(Begin begin) {
    return [this, begin = std::move(begin)](const std::shared_ptr<ServerCall>& call) {
        std::string name = call->Method().substr(call->Method().rfind('/') + 1);
        std::string account = caller_(call->Headers());
        std::shared_ptr<ServerCall> between;
        // Wrapped even when no trouble is waiting: each event looks for one anew, so a trouble
        // added later still reaches an open stream.
        if (name == "Enter") {
            between = std::make_shared<Stream>(*this, call, account);
        } else if (auto trouble = Find(false, name, account)) {
            // Neither begun nor finished: the user gets no answer at all.
            if (trouble->kind == Kind::CallLost) return;
            if (trouble->kind == Kind::Refused) return call->Finish(trouble->status);
            between = std::make_shared<Call>(call, std::move(*trouble), after_);
        }
        if (!between) return begin(call);
        Between::Join(*call, between);
        begin(between);
    };
}
