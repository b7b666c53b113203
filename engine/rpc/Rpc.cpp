/*
 * Carries calls and streams of raw bytes over gRPC's generic callback interface, for a client and
 * for a small local server. On the client, a channel enters each call or stream in its list before
 * it starts, so that closing finds and cancels it; what the server sends passes through `Bring` in
 * order, and stream openings and ends go on to the main thread. On the server, each call becomes a
 * reactor that hands messages to functions set by `begin`. Both sides put their writes in the same
 * kind of queue under a lock, and each reactor owns itself until the library's `OnDone`.
 */
#include "engine/rpc/Rpc.h"

#include <grpcpp/generic/async_generic_service.h>
#include <grpcpp/generic/generic_stub.h>
#include <grpcpp/grpcpp.h>

#include <list>
#include <set>

#include "engine/base/Slow.h"
#include "engine/rpc/Channel.h"
#include "engine/rpc/Server.h"

namespace engine {

// The view points into `trailers`, so it must not outlive this status. Names are compared exactly,
// and the first of several equal ones wins.
std::string_view RpcStatus::Trailer(std::string_view name) const {
    for (const auto& [key, value] : trailers) {
        if (key == name) return value;
    }
    return {};
}

namespace {

using grpc::ByteBuffer;

constexpr auto closedText = "the channel is closed";

ByteBuffer ToBuffer(const std::string& message) {
    // The slice takes a copy, so the message may go away while the buffer waits to be written.
    grpc::Slice slice(message);
    return {&slice, 1};
}

std::string ToText(const ByteBuffer& buffer) {
    std::vector<grpc::Slice> slices;
    std::string text;
    // A buffer that can't be read gives the empty text, just as an empty message does.
    if (!buffer.Dump(&slices).ok()) return text;
    // A message may arrive in several pieces, which are joined here; zero bytes within it are
    // kept.
    for (const grpc::Slice& slice : slices) {
        text.append(reinterpret_cast<const char*>(slice.begin()), slice.size());
    }
    return text;
}

template <typename Metadata>
RpcHeaders ToHeaders(const Metadata& metadata) {
    RpcHeaders headers;
    for (const auto& [key, value] : metadata) {
        // Keys and values are views into the context's memory without a closing zero, so both are
        // copied by their length.
        headers.emplace_back(std::string(key.data(), key.size()),
                             std::string(value.data(), value.size()));
    }
    return headers;
}

RpcStatus ToStatus(const grpc::Status& status, const grpc::ClientContext& context) {
    return {int(status.error_code()), status.error_message(),
            ToHeaders(context.GetServerTrailingMetadata())};
}

/// The library aborts the process for other values.
bool MayBeSent(const RpcHeaders& headers) {
    return std::ranges::all_of(headers, [](const auto& header) {
        // Where `char` is signed, bytes from 0x80 up are negative and fail the first comparison;
        // where it is unsigned, they fail the second.
        return std::ranges::all_of(header.second, [](char c) { return c >= ' ' && c < 0x7F; });
    });
}

void SetHeaders(grpc::ClientContext& context, const RpcHeaders& headers) {
    for (const auto& [name, value] : headers) context.AddMetadata(name, value);
}

/// The library ends its threads with the last channel, and frees them twice when that goes on one of them,
/// with the last call. So one that leads nowhere stays.
void KeepThreads() {
    struct Call {
        grpc::ClientContext context;
        ByteBuffer request, response;
    };
    // A local static is set up once, even when several threads create their first channels
    // together. The pointer is never deleted, so the channel outlasts the end of the process's
    // other statics.
    static const auto* channel = [] {
        auto* kept = new auto(grpc::CreateCustomChannel("", nullptr, {}));
        auto call = std::make_shared<Call>();
        call->request = ToBuffer("");
        // The callback holds `call`, because the context and both buffers must stay until the
        // library has called back.
        grpc::GenericStub(*kept).UnaryCall(&call->context, "/", {}, &call->request, &call->response,
                                           [call](const grpc::Status& /*status*/) {});
        return kept;
    }();
    static_cast<void>(channel);
}

std::chrono::system_clock::time_point After(double seconds) {
    using Clock = std::chrono::system_clock;
    constexpr double tooLongToCount = 1e9;
    // Infinity would overflow the clock's whole-number count, so it becomes the latest time there
    // is. The negated comparison sends NaN the same way. A deadline of 20 gives now plus twenty
    // seconds.
    if (!(seconds < tooLongToCount)) return Clock::time_point::max();
    return Clock::now() +
           std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
}

/// What a server has sent, in its order.
void Bring(std::function<void()> function) { Slow::Bring(Slow::Kind::Server, std::move(function)); }

/// Messages that wait for their turn: two writes at once would abort the process.
class WriteQueue {
public:
    /// The message to write now, if none is on its way.
    const ByteBuffer* Add(const std::string& message, bool fleeting = false) {
        messages_.push_back({ToBuffer(message), fleeting});
        bytes_ += message.size();
        // The new message is already counted here. With one being written and fifty fleeting ones
        // waiting, another makes fifty-one, and the oldest of those that wait goes.
        if (fleeting) DropOld();
        // A size of one means that nothing else is on its way, so the caller must start this
        // write. Otherwise null: `Next` hands the message out when its turn comes.
        return messages_.size() == 1 ? &messages_.front().bytes : nullptr;
    }
    /// The next one after one was written.
    const ByteBuffer* Next() {
        // Call this once for each finished write, while its message is still at the front.
        bytes_ -= messages_.front().bytes.Length();
        messages_.pop_front();
        return messages_.empty() ? nullptr : &messages_.front().bytes;
    }
    /// After a write that failed: no other one would succeed.
    void Clear() {
        messages_.clear();
        bytes_ = 0;
    }
    bool Empty() const { return messages_.empty(); }
    size_t Bytes() const { return bytes_; }

private:
    struct Message {
        ByteBuffer bytes;
        bool fleeting;
    };
    /// The first one is being written.
    void DropOld() {
        constexpr int mostFleeting = 50;
        // The message at the front is skipped even if it is fleeting, since the library still
        // reads its bytes.
        auto waiting = std::next(messages_.begin());
        if (std::ranges::count(waiting, messages_.end(), true, &Message::fleeting) <= mostFleeting)
            return;
        auto oldest = std::ranges::find(waiting, messages_.end(), true, &Message::fleeting);
        bytes_ -= oldest->bytes.Length();
        messages_.erase(oldest);
    }

    /// Places must stay while one is written.
    std::list<Message> messages_;
    // The sum over all messages in the list, including the one being written.
    size_t bytes_ = 0;
};

/// The client's side of a stream. Lives until the library has called `OnDone`.
class ClientStream final : public RpcStream,
                           public grpc::ClientBidiReactor<ByteBuffer, ByteBuffer>,
                           public std::enable_shared_from_this<ClientStream> {
public:
    explicit ClientStream(Listener listener) : listener_(std::move(listener)) {}

    // The caller must already hold the stream in a shared pointer. Headers have to be in the
    // context before the call starts.
    void Begin(grpc::GenericStub& stub, const std::string& method, const RpcHeaders& headers) {
        // The library knows only a raw pointer, so the stream holds itself until `OnDone`, even if
        // the caller drops it at once.
        self_ = shared_from_this();
        SetHeaders(context_, headers);
        stub.PrepareBidiStreamingCall(&context_, method, {}, this);
        AddHold();  // writes come from outside of the reactor's own functions
        StartCall();
        StartRead(&incoming_);
    }

    bool Write(std::string message) override { return Write(message, false); }
    bool WriteFleeting(std::string message) override { return Write(message, true); }
    void CloseWrites() override {
        std::lock_guard guard(lock_);
        if (ended_ || std::exchange(closing_, true)) return;
        // With messages still queued, `OnWriteDone` sends the end after the last of them.
        if (writes_.Empty()) StartWritesDone();
    }
    void Cancel() override {
        // Set before the library is told, so that messages and ends already on their way to the
        // listener are dropped too.
        cancelled_ = true;
        context_.TryCancel();
    }
    /// Ends it before it began.
    void Refuse(const RpcStatus& status) {
        ended_ = true;
        // Posted and not called directly, so that the listener hears of the end only after `Open`
        // could return the stream.
        Post([self = shared_from_this(), status] { self->TellEnd(status); });
    }

private:
    bool Write(const std::string& message, bool fleeting) {
        std::lock_guard guard(lock_);
        if (ended_ || closing_) return false;
        // The write starts under the lock, so two threads can't both find the queue empty and
        // start one each.
        if (const ByteBuffer* now = writes_.Add(message, fleeting)) StartWrite(now);
        return true;
    }
    void TellEnd(const RpcStatus& status) {
        if (!cancelled_ && listener_.ended) listener_.ended(status);
    }
    void OnReadInitialMetadataDone(bool ok) override {
        // No headers came; the end of the call is told by `OnDone`.
        if (!ok) return;
        Bring([self = shared_from_this()] {
            // The first step keeps the order with the messages and the second changes to the main
            // thread. Cancellation is checked only there, so a late `Cancel` still counts.
            Post([self] {
                if (!self->cancelled_ && self->listener_.opened) self->listener_.opened();
            });
        });
    }
    void OnReadDone(bool ok) override {
        // A failed read means that no further message will come. It is the one place that gives up
        // the hold.
        if (!ok) return EndWrites();
        Bring([self = shared_from_this(), message = ToText(incoming_)] mutable {
            if (!self->cancelled_ && self->listener_.received)
                self->listener_.received(std::move(message));
        });
        // Only one read may run at a time. The text was copied out of `incoming_` before, so the
        // buffer can be used again.
        StartRead(&incoming_);
    }
    void OnWriteDone(bool ok) override {
        std::lock_guard guard(lock_);
        const ByteBuffer* next = writes_.Next();
        // After a failure or the end no further write may start, whatever is still queued.
        if (!ok || ended_) return;
        if (next) {
            StartWrite(next);
        } else if (closing_) {
            StartWritesDone();
        }
    }
    /// The server is through: nothing more is written, and the hold that kept the call open ends.
    void EndWrites() {
        {
            // Taking the lock makes sure that no `Write` stands between its check of `ended_` and
            // its `StartWrite` when the hold goes.
            std::lock_guard guard(lock_);
            if (ended_.exchange(true)) return;
        }
        RemoveHold();
    }
    void OnDone(const grpc::Status& status) override {
        // Moving `self_` out ends the stream's hold on itself. From here the queued functions keep
        // it alive, and the last of them to go frees it.
        Bring([self = std::move(self_), status = ToStatus(status, context_)] {
            Post([self, status] { self->TellEnd(status); });
        });
    }

    Listener listener_;
    grpc::ClientContext context_;
    ByteBuffer incoming_;
    std::shared_ptr<ClientStream> self_;
    // Guards the queue and `closing_`, and keeps `ended_` from changing while a write is being
    // started.
    std::mutex lock_;
    WriteQueue writes_;
    bool closing_ = false;
    std::atomic<bool> ended_ = false;
    std::atomic<bool> cancelled_ = false;
};

// What the library uses while a call runs. The callback owns it; the channel's list has only a
// weak pointer.
struct UnaryCall {
    grpc::ClientContext context;
    ByteBuffer request;
    ByteBuffer response;
};

}  // namespace

// --- Client ----------------------------------------------------------------------------------------

struct Channel::Line {
    std::shared_ptr<grpc::Channel> channel;
    std::unique_ptr<grpc::GenericStub> stub;
    std::mutex lock;
    // Kept only so that `Close` can cancel them; weak, so that a finished call is freed without
    // waiting for the channel.
    std::vector<std::weak_ptr<UnaryCall>> calls;
    std::vector<std::weak_ptr<ClientStream>> streams;
    bool closed = false;

    /// False once the channel is closed: nothing begins any more.
    template <typename T>
    bool Keep(std::vector<std::weak_ptr<T>>& list, const std::shared_ptr<T>& entry) {
        std::lock_guard guard(lock);
        if (closed) return false;
        // Finished entries are removed with each new one, so a long-lived channel's lists don't
        // grow without end.
        std::erase_if(list, [](const auto& each) { return each.expired(); });
        list.push_back(entry);
        return true;
    }
};

Channel::Channel(std::string address, const Options& settings, Safety safety)
    : line_(std::make_shared<Line>()) {
    KeepThreads();
    grpc::ChannelArguments options;
    // Its own connection: else it inherits another channel's waiting time after a failure.
    options.SetInt(GRPC_ARG_USE_LOCAL_SUBCHANNEL_POOL, 1);
    // 64 << 20 is 67,108,864 bytes, or 64 MB. A larger message fails its call.
    options.SetMaxReceiveMessageSize(64 << 20);
    for (const auto& [name, value] : settings) options.SetInt(name, value);
    auto credentials =
        safety == Safety::Encrypted ? grpc::SslCredentials({}) : grpc::InsecureChannelCredentials();
    line_->channel = grpc::CreateCustomChannel(address, credentials, options);
    line_->stub = std::make_unique<grpc::GenericStub>(line_->channel);
}

// Virtual calls don't reach derived classes from a destructor; naming the class makes plain which
// `Close` runs.
Channel::~Channel() { Channel::Close(); }

ChannelState Channel::State() const {
    if (std::lock_guard guard(line_->lock); line_->closed) return ChannelState::Shutdown;
    // False: asking doesn't make an idle channel connect. The cast relies on `ChannelState`
    // listing its values in the library's order.
    return ChannelState(line_->channel->GetState(false));
}

Answer<bool> Channel::Connect(double deadline) {
    Promise<bool> promise;
    // Waiting blocks, so it gets its own thread. That thread shares the library's channel and
    // touches nothing of this object, which may be gone before the wait ends.
    std::thread([promise, channel = line_->channel, deadline] {
        promise.Give(channel->WaitForConnected(After(deadline)));
    }).detach();
    return promise.Answer();
}

Answer<RpcReply> Channel::Call(std::string method, std::string request, const RpcHeaders& headers,
                               double deadline) {
    auto fail = [](int code, const char* detail) {
        // A failure is still a reply, with its code in the status, so callers have one place to
        // look.
        return Result<RpcReply>(RpcReply{{code, detail, {}}, {}});
    };
    if (!MayBeSent(headers)) return fail(RpcStatus::InvalidArgument, "a header can't be sent");
    Promise<RpcReply> promise;
    auto call = std::make_shared<UnaryCall>();
    // Entered before the call starts: from here on `Close` can cancel it.
    if (!line_->Keep(line_->calls, call)) return fail(RpcStatus::Cancelled, closedText);
    SetHeaders(call->context, headers);
    call->context.set_deadline(After(deadline));
    call->request = ToBuffer(request);
    promise.OnCancel([call] { call->context.TryCancel(); });
    line_->stub->UnaryCall(&call->context, method, {}, &call->request, &call->response,
                           [call, promise](const grpc::Status& status) {
                               // The response is read only after a success; otherwise the message
                               // stays empty.
                               RpcReply reply{ToStatus(status, call->context),
                                              status.ok() ? ToText(call->response) : ""};
                               Bring([promise, reply] { promise.Give(reply); });
                           });
    return promise.Answer();
}

std::shared_ptr<RpcStream> Channel::Open(std::string method, RpcStream::Listener listener,
                                         const RpcHeaders& headers) {
    // Unlike `Call`, which answers with a status, this throws.
    if (!MayBeSent(headers)) throw std::invalid_argument("a header can't be sent");
    auto stream = std::make_shared<ClientStream>(std::move(listener));
    if (line_->Keep(line_->streams, stream)) {
        stream->Begin(*line_->stub, method, headers);
    } else {
        // The caller still gets a stream: its `Write` returns false and its listener hears
        // `Cancelled`.
        stream->Refuse({RpcStatus::Cancelled, closedText, {}});
    }
    return stream;
}

void Channel::Close() {
    // A derived channel made without a connection has no line.
    if (!line_) return;
    std::lock_guard guard(line_->lock);
    // Set under the lock that `Keep` takes, so a call that starts at the same moment is either
    // refused or already in the list and cancelled below.
    line_->closed = true;
    for (const auto& each : std::exchange(line_->streams, {})) {
        if (auto stream = each.lock()) stream->Cancel();
    }
    for (const auto& each : std::exchange(line_->calls, {})) {
        if (auto call = each.lock()) call->context.TryCancel();
    }
}

// --- Server ----------------------------------------------------------------------------------------

namespace {

// The server's side of one call. `last_` holds the status once it is decided, and `finished_` says
// that it was given to the library. Between the two, queued messages still go out.
class ServedCall final : public ServerCall,
                         public grpc::ServerGenericBidiReactor,
                         public std::enable_shared_from_this<ServedCall> {
public:
    explicit ServedCall(grpc::GenericCallbackServerContext& context)
        : context_(context),
          method_(context.method()),
          headers_(ToHeaders(context.client_metadata())) {}

    void Begin(const RpcServer::Begin& begin) {
        self_ = shared_from_this();
        // Runs before the first read, so the call's functions are set when a message arrives.
        begin(self_);
        StartSendInitialMetadata();
        StartRead(&incoming_);
    }

    const std::string& Method() const override { return method_; }
    const RpcHeaders& Headers() const override { return headers_; }

    void Send(std::string message) override {
        std::lock_guard guard(lock_);
        // Once an end is decided, further messages are dropped without a word.
        if (finished_ || last_) return;
        if (const ByteBuffer* now = writes_.Add(message)) StartWrite(now);
        constexpr size_t mostUnread = 64 << 20;
        // The count includes the message being written. Exactly 64 MB may wait; one byte more ends
        // the call.
        if (writes_.Bytes() <= mostUnread) return;
        // Set before the cancel, so that the `Finish` in `OnCancel` changes nothing and this
        // reason stays.
        last_ = {RpcStatus::ResourceExhausted, "it reads too slowly", {}};
        context_.TryCancel();
    }
    void Finish(RpcStatus status) override {
        std::lock_guard guard(lock_);
        if (finished_ || last_) return;
        last_ = std::move(status);
        // Otherwise a write is on its way, and `OnWriteDone` finishes after the last one.
        if (writes_.Empty()) FinishNow();
    }

private:
    void FinishNow() {
        // The caller holds the lock. The library accepts one finish for each call, and this flag
        // keeps a second from following.
        finished_ = true;
        // Named in full because this class's own `Finish` hides the library's.
        grpc::ServerGenericBidiReactor::Finish(
            grpc::Status(grpc::StatusCode(last_->code), last_->detail));
    }
    void OnReadDone(bool ok) override {
        if (!ok) {
            if (closed) closed();
            return;
        }
        if (received) received(ToText(incoming_));
        StartRead(&incoming_);
    }
    void OnWriteDone(bool ok) override {
        std::lock_guard guard(lock_);
        const ByteBuffer* next = writes_.Next();
        if (next && ok && !finished_) return StartWrite(next);
        // What stayed in the queue would keep the call from ending, and the server with it.
        writes_.Clear();
        // Reached when the queue has run dry or a write failed. Without a decided status the call
        // stays open for later messages.
        if (last_ && !finished_) FinishNow();
    }
    void OnCancel() override { Finish({RpcStatus::Cancelled, "", {}}); }
    void OnDone() override {
        // Told first, while the other functions are still there. They are then dropped, since they
        // may hold on to things, even to this call.
        if (ended) ended();
        received = nullptr;
        closed = ended = nullptr;
        // May be the last owner, so the object can be gone when this function returns; nothing may
        // come after it.
        auto last = std::move(self_);
    }

    grpc::GenericCallbackServerContext& context_;
    std::string method_;
    RpcHeaders headers_;
    ByteBuffer incoming_;
    std::shared_ptr<ServedCall> self_;
    std::mutex lock_;
    WriteQueue writes_;
    std::optional<RpcStatus> last_;
    bool finished_ = false;
};

class Service final : public grpc::CallbackGenericService {
public:
    explicit Service(RpcServer::Begin begin) : begin_(std::move(begin)) {}

    grpc::ServerGenericBidiReactor* CreateReactor(
        grpc::GenericCallbackServerContext* context) override {
        auto call = std::make_shared<ServedCall>(*context);
        call->Begin(begin_);
        // The library gets a raw pointer. `self_`, set in `Begin`, keeps the call alive after the
        // local pointer goes.
        return call.get();
    }

private:
    RpcServer::Begin begin_;
};

}  // namespace

struct RpcServer::State {
    explicit State(Begin begin) : service(std::move(begin)) {}
    // Declared before the server and so destroyed after it: the server uses the service until it
    // has ended.
    Service service;
    std::unique_ptr<grpc::Server> server;
    int port = 0;
};

RpcServer::RpcServer(Begin begin, int port) : state_(std::make_unique<State>(std::move(begin))) {
    grpc::ServerBuilder builder;
    // Without this a second server would share the port, and calls would reach either.
    builder.AddChannelArgument(GRPC_ARG_ALLOW_REUSEPORT, 0);
    // Listens on this machine only. For port 0 the system picks a free one, and the number is
    // written to `state_->port` when the server starts.
    builder.AddListeningPort("127.0.0.1:" + std::to_string(port), grpc::InsecureServerCredentials(),
                             &state_->port);
    builder.RegisterCallbackGenericService(&state_->service);
    builder.SetMaxReceiveMessageSize(64 << 20);
    state_->server = builder.BuildAndStart();
    if (!state_->server || state_->port == 0) {
        throw std::runtime_error("can't listen on port " + std::to_string(port));
    }
}

// A deadline of now cancels open calls instead of waiting for clients. The shutdown still waits
// until each call has finished, which is why `OnWriteDone` must not leave one open.
RpcServer::~RpcServer() { state_->server->Shutdown(std::chrono::system_clock::now()); }

int RpcServer::Port() const { return state_->port; }

}  // namespace engine
