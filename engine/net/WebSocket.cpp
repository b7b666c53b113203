/*
 * Carries web sockets, encrypted or not, on one background thread and brings their events back to
 * the main thread. An outgoing line looks up its host, connects, encrypts if asked to, greets and
 * begins; an accepted one gets its socket from the listener, answers the greeting and begins the
 * same way. From there reading and writing are two chains of handlers, in which the end of one
 * operation starts the next. The chains keep the line alive, while posted events hold it weakly
 * and look for its `owner` on the main thread.
 */
#include "engine/net/WebSocket.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast.hpp>
#include <boost/beast/ssl.hpp>
#include <deque>
#include <thread>

#include "engine/base/Answer.h"
#include "engine/base/Ref.h"
#include "engine/net/Url.h"

namespace engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = boost::beast::websocket;
using asio::ip::tcp;

namespace {

constexpr size_t largestMessage = 1 << 20;
constexpr size_t mostUnsent = 8 << 20;
constexpr int mostUnheard = 64;
constexpr std::chrono::seconds patience(10);

/// One thread for all lines.
struct Network {
    Network() : thread([this] { context.run(); }) {}
    ~Network() {
        context.stop();
        thread.join();
        // What was posted may hold lines, which need the context to the last.
        detail::DropPosted();
    }

    asio::io_context context;
    // Without it `run` would return as soon as no line has work, and later lines would wait for
    // ever.
    asio::executor_work_guard<asio::io_context::executor_type> stays{context.get_executor()};
    // Built last, as members are built in this order: it runs the context at once, with the guard
    // already in place.
    std::thread thread;
};
Global<std::shared_ptr<Network>> network;

std::shared_ptr<Network> TheNetwork() {
    if (!*network) *network = std::make_shared<Network>();
    return *network;
}

asio::ssl::context& Trust() {
    // Never deleted, so lines that end late in the program still find it.
    static auto* context = [] {
        auto* made = new asio::ssl::context(asio::ssl::context::tls_client);
        made->set_default_verify_paths();
        made->set_verify_mode(asio::ssl::verify_peer);
        return made;
    }();
    return *context;
}

/// What a web socket goes over, encrypted or not. It forgets of which kind the handlers are: each kind would otherwise be
/// compiled anew down to the socket, which takes a minute.
class Wire {
public:
    using executor_type = beast::tcp_stream::executor_type;

    template <typename Place>
    explicit Wire(Place&& place) : tcp(std::forward<Place>(place)) {}

    executor_type get_executor() { return tcp.get_executor(); }

    // The buffers become a vector and the handler a function before they reach the socket or the
    // encrypted layer, which so see one type of each.
    template <typename Buffers, typename Handler>
    auto async_read_some(const Buffers& buffers, Handler&& handler) {
        return Begin<asio::mutable_buffer>(buffers, handler, [this](const auto& into, Done done) {
            encrypted ? encrypted->async_read_some(into, done) : tcp.async_read_some(into, done);
        });
    }
    template <typename Buffers, typename Handler>
    auto async_write_some(const Buffers& buffers, Handler&& handler) {
        return Begin<asio::const_buffer>(buffers, handler, [this](const auto& from, Done done) {
            encrypted ? encrypted->async_write_some(from, done) : tcp.async_write_some(from, done);
        });
    }
    template <typename Handler>
    friend void async_teardown(beast::role_type role, Wire& wire, Handler&& handler) {
        std::function<void(boost::system::error_code)> done =
            Copied(std::forward<Handler>(handler));
        wire.encrypted ? async_teardown(role, *wire.encrypted, done)
                       : async_teardown(role, wire.tcp, done);
    }
    friend void beast_close_socket(Wire& wire) { wire.tcp.close(); }

    beast::tcp_stream tcp;
    // Refers to `tcp`, so it must be declared after it, to be destroyed first, and a wire must
    // stay where it is once this is set.
    std::optional<beast::ssl_stream<beast::tcp_stream&>> encrypted;

private:
    using Done = std::function<void(boost::system::error_code, size_t)>;

    /// Handlers can only be moved, functions must be copied.
    template <typename Handler>
    static auto Copied(Handler&& handler) {
        using Kept = std::decay_t<Handler>;
        // All copies of the function share the one handler, which is moved from when called, so
        // just one of them may be called, and once.
        return [kept = std::make_shared<Kept>(std::forward<Handler>(handler))](auto... result) {
            std::move (*kept)(result...);
        };
    }
    template <typename Buffer, typename Buffers, typename Handler, typename Work>
    static auto Begin(const Buffers& buffers, Handler& handler, Work work) {
        std::vector<Buffer> all(asio::buffer_sequence_begin(buffers),
                                asio::buffer_sequence_end(buffers));
        return asio::async_initiate<Handler, void(boost::system::error_code, size_t)>(
            [work, all = std::move(all)](auto&& kept) { work(all, Copied(std::move(kept))); },
            handler);
    }
};

}  // namespace

/// Its own things belong to the network's thread, but for `owner`, which is the main thread's.
class WebSocket::Line : public std::enable_shared_from_this<Line> {
public:
    template <typename Place>
    explicit Line(Place&& place) : stream_(std::forward<Place>(place)) {}

    void Connect(const Url& address) {
        address_ = address;
        const std::string port =
            address.Port() > 0 ? std::to_string(address.Port()) : (IsEncrypted() ? "443" : "80");
        resolver_.emplace(stream_.get_executor());
        resolver_->async_resolve(address.Host(), port, [self = Self()](auto error, auto found) {
            if (error) return self->End(error);
            // Counts for connecting and encrypting together, until `Prepare` lifts it.
            self->Tcp().expires_after(patience);
            self->Tcp().async_connect(
                found, [self](auto failed, auto) { failed ? self->End(failed) : self->Encrypt(); });
        });
    }
    void Accept(std::function<void()> accepted) {
        Prepare(beast::role_type::server);
        stream_.async_accept([self = Self(), accepted = std::move(accepted)](auto error) {
            if (error) return;
            // Before `Begin`, so the post that makes the owner goes ahead of the one for `opened`,
            // which would otherwise find nobody.
            accepted();
            self->Begin();
        });
    }

    void Send(std::string message) {
        asio::post(stream_.get_executor(), [self = Self(), message = std::move(message)]() mutable {
            self->unsent_ += message.size();
            self->messages_.push_back(std::move(message));
            if (self->unsent_ > mostUnsent) return self->Close();
            // The front message stays in the queue while it is written, so a size of 1 means that
            // no write is running.
            if (self->isOpen_ && self->messages_.size() == 1) self->Write();
        });
    }
    void Close() {
        // A pending read or write fails by this and its handler lets go of the line; the read also
        // reports the end.
        asio::post(stream_.get_executor(), [self = Self()] { self->Tcp().close(); });
    }

    WebSocket* owner = nullptr;

private:
    std::shared_ptr<Line> Self() { return shared_from_this(); }
    beast::tcp_stream& Tcp() { return stream_.next_layer().tcp; }
    bool IsEncrypted() const { return address_->Scheme() == "wss"; }

    /// A copy runs: the owner may end in it.
    template <typename... Args>
    void Tell(std::function<void(Args...)> WebSocket::* what,
              std::type_identity_t<std::decay_t<Args>>... args) {
        // Reference parameters decay to values, so the posted call owns the message after the read
        // handler has returned.
        Post([weak = weak_from_this(), what, ... args = std::move(args)] {
            const auto self = weak.lock();
            // The web socket clears `owner` on this same thread, so events that were posted before
            // its end are dropped here.
            if (!self || !self->owner) return;
            if (const auto call = self->owner->*what) call(args...);
        });
    }

    void Encrypt() {
        if (!IsEncrypted()) return Greet();
        auto& layer = stream_.next_layer().encrypted.emplace(Tcp(), Trust());
        const std::string host = address_->Host();
        SSL_set_tlsext_host_name(layer.native_handle(), host.c_str());
        // A valid certificate is not enough, it must also be for this host. Like the server name
        // above, this has to be set before the handshake.
        layer.set_verify_callback(asio::ssl::host_name_verification(host));
        layer.async_handshake(asio::ssl::stream_base::client, [self = Self()](auto error) {
            error ? self->End(error) : self->Greet();
        });
    }
    void Greet() {
        Prepare(beast::role_type::client);
        const std::string path = address_->Path().empty() ? "/" : address_->Path();
        stream_.async_handshake(address_->Host(), path, [self = Self()](auto error) {
            error ? self->End(error) : self->Begin();
        });
    }
    void Prepare(beast::role_type role) {
        // The web socket's own timeouts take over here; the deadline of `Connect` would go on and
        // break a healthy line.
        Tcp().expires_never();
        auto times = websocket::stream_base::timeout::suggested(role);
        times.handshake_timeout = times.idle_timeout = patience;
        times.keep_alive_pings = true;
        stream_.set_option(times);
        stream_.read_message_max(largestMessage);
        stream_.binary(true);
    }

    void Begin() {
        isOpen_ = true;
        Tell(&WebSocket::opened);
        Read();
        if (!messages_.empty()) Write();
    }
    void Read() {
        stream_.async_read(buffer_, [self = Self()](auto error, size_t) {
            if (error) return self->End(error);
            const std::string message = beast::buffers_to_string(self->buffer_.data());
            self->buffer_.consume(self->buffer_.size());
            self->Tell(&WebSocket::received, message);
            // What comes too fast waits in the network, not in our memory.
            self->unheard_++;
            // Posted behind the message, so it counts as heard when the main thread has got past
            // it.
            Post([weak = self->weak_from_this()] {
                if (const auto living = weak.lock()) living->Heard();
            });
            if (self->unheard_ < mostUnheard) self->Read();
        });
    }
    /// On the main thread.
    void Heard() {
        asio::post(stream_.get_executor(), [self = Self()] {
            // At 64 unheard messages `Read` pauses. The next one heard finds 64, makes it 63 and
            // reads on; one that finds 63 must not start a second read beside the running one.
            if (self->unheard_-- == mostUnheard) self->Read();
        });
    }
    void Write() {
        stream_.async_write(asio::buffer(messages_.front()), [self = Self()](auto error, size_t) {
            if (error) return;  // Reading fails too, and tells why.
            self->unsent_ -= self->messages_.front().size();
            self->messages_.pop_front();
            if (!self->messages_.empty()) self->Write();
        });
    }
    void End(const boost::system::error_code& why) {
        Tcp().close();
        Tell(&WebSocket::ended, why.message());
    }

    websocket::stream<Wire> stream_;
    std::optional<Url> address_;
    std::optional<tcp::resolver> resolver_;
    beast::flat_buffer buffer_;
    std::deque<std::string> messages_;
    size_t unsent_ = 0;
    int unheard_ = 0;
    bool isOpen_ = false;
};

WebSocket::WebSocket(const std::string& address) {
    const auto url = Url::Parse(address);
    if (!url || (url->Scheme() != "ws" && url->Scheme() != "wss"))
        throw std::invalid_argument("no address of a web socket");
    line_ = std::make_shared<Line>(asio::make_strand(TheNetwork()->context));
    asio::post(TheNetwork()->context, [line = line_, url] { line->Connect(*url); });
    // Early enough, though the network's thread may be connecting already: `owner` is read on the
    // main thread alone.
    line_->owner = this;
}

WebSocket::WebSocket(std::shared_ptr<Line> line) : line_(std::move(line)) { line_->owner = this; }

WebSocket::~WebSocket() {
    line_->owner = nullptr;
    line_->Close();
}

void WebSocket::Send(std::string message) { line_->Send(std::move(message)); }

// --- The other end -----------------------------------------------------------------------------------

struct WebSocketListener::Door : std::enable_shared_from_this<Door> {
    Door(Came came, const tcp::endpoint& place)
        : came(std::move(came)), acceptor(TheNetwork()->context, place) {}

    void Wait() {
        acceptor.async_accept([self = shared_from_this()](auto error, tcp::socket socket) {
            // Closing the acceptor ends the wait with this error; not waiting again lets go of the
            // door.
            if (error == asio::error::operation_aborted) return;
            if (!error) self->Welcome(std::move(socket));
            self->Wait();
        });
    }
    void Welcome(tcp::socket socket) {
        auto line = std::make_shared<WebSocket::Line>(std::move(socket));
        // Both are held weakly: a client that has left, or a listener that has ended, before the
        // main thread gets here leads to no call.
        line->Accept([weak = weak_from_this(), client = std::weak_ptr(line)] {
            Post([weak, client] {
                const auto self = weak.lock();
                const auto came = client.lock();
                if (self && self->came && came)
                    self->came(std::unique_ptr<WebSocket>(new WebSocket(came)));
            });
        });
    }

    /// Of the main thread.
    Came came;
    tcp::acceptor acceptor;
};

WebSocketListener::WebSocketListener(Came came, int port, const std::string& address) {
    try {
        // The acceptor binds and listens as it is built, so a taken port throws here, as does a
        // text that is no address.
        door_ = std::make_shared<Door>(
            std::move(came), tcp::endpoint(asio::ip::make_address(address), uint16_t(port)));
    } catch (const boost::system::system_error& error) {
        throw std::runtime_error("can't listen on " + address + ":" + std::to_string(port) + ": " +
                                 error.what());
    }
    asio::post(door_->acceptor.get_executor(), [door = door_] { door->Wait(); });
}

WebSocketListener::~WebSocketListener() {
    // Cleared on the main thread, so nobody is called any more even while the door waits for its
    // closing on the other one.
    door_->came = nullptr;
    asio::post(door_->acceptor.get_executor(), [door = door_] { door->acceptor.close(); });
}

int WebSocketListener::Port() const { return door_->acceptor.local_endpoint().port(); }

}  // namespace engine
