/*
 * Stands in for the game servers by replacing the factory that managers make their channels with.
 * Calls arrive at a Channel, are answered at once if an answer is registered for their path, and
 * are recorded in any case with a promise that the test can fulfil later. Streams are recorded
 * likewise, and the test plays their server side through FakeStream. All channels share the one
 * FakeGameServer, so calls of several managers end up in one list, in the order they were made.
 */
#pragma once

#include <gtest/gtest.h>

#include "module/app/world-network/connection/RpcManagerBase.h"
#include "module/app/world-protocol/Wire.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {

/// A stream that a test holds the other end of.
class FakeStream : public engine::RpcStream {
public:
    // Calls nothing of the listener yet: the stream counts as open for its user only when the test
    // calls Open.
    FakeStream(std::string method, Listener listener)
        : path(std::move(method)), listener_(std::move(listener)) {}

    bool Write(std::string message) override {
        // Refused once either side has ended the stream, and then not recorded.
        if (ended) return false;
        written.push_back(std::move(message));
        return true;
    }
    void CloseWrites() override { closed = true; }
    // Sets both flags: ended makes later writes fail, and cancelled keeps Open, Push and End from
    // reaching the listener again.
    void Cancel() override { ended = cancelled = true; }

    /// What the module wrote, in order.
    template <typename Request>
    std::vector<Request> Written() const {
        std::vector<Request> requests;
        // Each message must decode as Request, so ask only for the type that the stream was opened
        // with.
        for (const auto& bytes : written) requests.push_back(*Wire::Decode<Request>(bytes));
        return requests;
    }
    void Open() const {
        if (!cancelled && listener_.opened) listener_.opened();
    }
    void Push(const qwpb::DivisionEvent& event) const {
        // The event goes through its encoded form, so the receiver has to decode it as it would
        // from a network.
        if (!cancelled && listener_.received) listener_.received(Wire::Encode(event));
    }
    void End(const engine::RpcStatus& status = {}) {
        // Set before the listener is told, so that a write from within its handler is already
        // refused.
        ended = true;
        if (!cancelled && listener_.ended) listener_.ended(status);
    }

    const std::string path;
    std::vector<std::string> written;
    bool closed = false;
    bool cancelled = false;
    bool ended = false;

private:
    Listener listener_;
};

/// Takes the calls and streams to every game server of a test, without a network. Make it before the first
/// connection. A call that nobody answers waits.
class FakeGameServer {
public:
    // One call as it reached a channel. The promise is a copy that shares its state with the
    // caller's answer, so giving a reply here completes the call.
    struct Call {
        std::string path;
        std::string request;
        engine::RpcHeaders headers;
        double deadline;
        engine::Promise<engine::RpcReply> promise;
        /// Where the connection leads.
        std::string address;
    };

    FakeGameServer() {
        // Holds this, so the server has to outlive every channel made through it. The second
        // argument of the factory is ignored.
        RpcManagerBase::MakeChannel() = [this](const std::string& address, const auto&) {
            return std::make_unique<Channel>(*this, address);
        };
        // Answered by default, so that tests which don't care about tokens still get one. It names
        // the account, which shows whose token is in use.
        Answer(QCommon::ServerToken, [](const qwpb::ReqServerToken& request) {
            qwpb::ResServerToken response;
            response.set_servertoken("token of " + request.accountid());
            return response;
        });
    }

    // Registers the answer under the call's path; a second one for the same path replaces the
    // first. type_identity_t keeps the second parameter out of deduction, so the types come from
    // the call and a plain lambda can be passed.
    template <typename Request, typename Response>
    void Answer(
        const ServiceCall<Request, Response>& call,
        std::type_identity_t<std::function<engine::Result<Response>(const Request&)>> answer) {
        answers_[call.path] = [answer = std::move(answer)](const std::string& bytes) {
            auto response = answer(*Wire::Decode<Request>(bytes));
            // An error becomes the status of the reply, its text the detail, and the message stays
            // empty.
            if (!response) {
                return engine::RpcReply{{response.Error().code, response.Error().text, {}}, {}};
            }
            return engine::RpcReply{{}, Wire::Encode(*response)};
        };
    }
    /// From now on such calls wait.
    template <typename Request, typename Response>
    void Forget(const ServiceCall<Request, Response>& call) {
        // Calls answered before keep their replies; only new ones wait.
        answers_.erase(call.path);
    }
    /// The latest request of that kind; fails the test when there was none.
    template <typename Request, typename Response>
    Request Last(const ServiceCall<Request, Response>& call) const {
        // Goes from the newest back, since the same call may have been made several times.
        for (auto made = calls.rbegin(); made != calls.rend(); ++made) {
            if (made->path == call.path) return *Wire::Decode<Request>(made->request);
        }
        ADD_FAILURE() << "no call of " << call.path;
        return {};
    }
    /// The names of all calls since the last time.
    std::vector<std::string> Names() {
        std::vector<std::string> names;
        // told_ stays where the last listing ended: after two calls and a listing, a third call
        // alone is listed next.
        for (; told_ < calls.size(); ++told_) {
            const std::string& path = calls[told_].path;
            // Keeps what follows the last slash. Without a slash, rfind gives npos, which plus 1
            // is 0, and the whole path is kept.
            names.push_back(path.substr(path.rfind('/') + 1));
        }
        return names;
    }
    /// The latest stream of that kind; throws when there is none.
    template <typename Request, typename Response>
    FakeStream& Stream(const ServiceStream<Request, Response>& stream) const {
        for (auto opened = streams.rbegin(); opened != streams.rend(); ++opened) {
            if ((*opened)->path == stream.path) return **opened;
        }
        throw std::logic_error(std::string("no stream ") + stream.path);
    }

    std::vector<Call> calls;
    std::vector<std::shared_ptr<FakeStream>> streams;
    /// What its connections say of themselves.
    bool isReachable = true;

private:
    // One connection to one address. It remembers the streams and promises that it handed out, so
    // that closing it ends just these and not those of other channels.
    class Channel : public engine::Channel {
    public:
        Channel(FakeGameServer& server, std::string address)
            : server_(server), address_(std::move(address)) {}

        engine::ChannelState State() const override {
            return server_.isReachable ? engine::ChannelState::Ready
                                       : engine::ChannelState::TransientFailure;
        }
        // Answers at once by the flag, whatever time it was given.
        engine::Answer<bool> Connect(double) override {
            return engine::Result<bool>(server_.isReachable);
        }
        engine::Answer<engine::RpcReply> Call(std::string method, std::string request,
                                              const engine::RpcHeaders& headers,
                                              double deadline) override {
            engine::Promise<engine::RpcReply> promise;
            auto answer = server_.answers_.find(method);
            // The answer is worked out before the call is recorded, so an answer function that
            // looks at calls doesn't find its own there yet.
            if (answer != server_.answers_.end()) promise.Give(answer->second(request));
            server_.calls.push_back({method, request, headers, deadline, promise, address_});
            // Kept for Close, which has to end the calls still waiting.
            promises_.push_back(promise);
            return promise.Answer();
        }
        std::shared_ptr<engine::RpcStream> Open(std::string method,
                                                engine::RpcStream::Listener listener,
                                                const engine::RpcHeaders&) override {
            auto stream = std::make_shared<FakeStream>(std::move(method), std::move(listener));
            // Shared with the test, which can still look at the stream after the channel is gone.
            server_.streams.push_back(stream);
            mine_.push_back(stream);
            return stream;
        }
        void Close() override {
            // Cancelled streams fall silent: their listeners aren't told of an end. Waiting calls,
            // in contrast, get a reply with the status Cancelled.
            for (const auto& stream : mine_) stream->Cancel();
            for (const auto& promise : promises_) {
                promise.Give(engine::RpcReply{{engine::RpcStatus::Cancelled, "", {}}, {}});
            }
        }

    private:
        FakeGameServer& server_;
        std::string address_;
        std::vector<std::shared_ptr<FakeStream>> mine_;
        std::vector<engine::Promise<engine::RpcReply>> promises_;
    };

    std::map<std::string, std::function<engine::RpcReply(const std::string&)>> answers_;
    size_t told_ = 0;
};

}  // namespace VezeZurozu::Net
