/*
 * Serves HTTP with one thread for the network, while the handler runs on the main thread. Accept
 * starts a Session for each connection. A Session reads a request and posts it to the main thread;
 * the answer is posted back to the server's thread, which writes it and, on a kept connection,
 * reads the next request. What waits on the main thread holds server and session only weakly, so a
 * listener may end while answers are still owed.
 */
#include "engine/net/HttpListener.h"

#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <set>
#include <thread>

#include "engine/base/Answer.h"

namespace engine {

namespace beast = boost::beast;
namespace http = boost::beast::http;
using boost::asio::ip::tcp;

namespace {
constexpr uint64_t largestRequest = 64 << 20;
// With no file descriptors left, accepting fails at once, so retrying without a wait would spin.
constexpr std::chrono::milliseconds breath(50);
}  // namespace

struct HttpListener::Server : std::enable_shared_from_this<Server> {
    class Session;

    Server(Handler handler, int port, const std::string& address)
        : handler(std::move(handler)),
          acceptor(context, tcp::endpoint(boost::asio::ip::make_address(address), uint16_t(port))) {
    }

    void Accept();

    Handler handler;
    // Declared before the acceptor and the timer, which are built on it and have to be destroyed
    // before it.
    boost::asio::io_context context;
    tcp::acceptor acceptor;
    /// After a connection that couldn't be taken.
    boost::asio::steady_timer pause{context};
    std::thread thread;
    /// Those whose answer is still to come; for the server's thread.
    std::set<std::shared_ptr<Session>> waiting;
};

/// One connection; requests on it are answered in turn. It ends with its server, so the main thread, which
/// may answer later than that, only holds it weakly.
class HttpListener::Server::Session : public std::enable_shared_from_this<Session> {
public:
    Session(tcp::socket socket, Server& server) : stream_(std::move(socket)), server_(server) {}

    void Read() {
        // A parser reads one message only, so each request gets a fresh one. `buffer_` stays, as
        // it may already hold the start of the next request.
        parser_.emplace();
        parser_->body_limit(largestRequest);
        http::async_read(stream_, buffer_, *parser_,
                         [self = shared_from_this()](auto error, size_t) {
                             // After an error, such as a closed connection or a body above the
                             // limit, nothing holds the session any more and it ends with its
                             // socket.
                             if (!error) self->Handle();
                         });
    }

private:
    void Handle() {
        Request request;
        auto& read = parser_->get();
        request.method = std::string(read.method_string());
        request.target = std::string(read.target());
        for (const auto& field : read) request.headers.Set(field.name_string(), field.value());
        request.body = std::move(read.body());
        keepAlive_ = read.keep_alive();
        // No network operation holds the session while the handler has the request, and the
        // callbacks hold it weakly. Without this entry it would be gone once Handle returns.
        server_.waiting.insert(shared_from_this());
        Post([server = server_.weak_from_this(), self = weak_from_this(),
              request = std::move(request)] {
            auto living = server.lock();
            if (!living) return;
            living->handler(
                request, [self, answered = std::make_shared<bool>(false)](HttpResponse response) {
                    // Copies of the callback share the flag. Without it, a late second answer
                    // could go out as the answer to the connection's next request.
                    if (!std::exchange(*answered, true)) Respond(self.lock(), std::move(response));
                });
        });
    }

    static void Respond(std::shared_ptr<Session> self, HttpResponse response) {
        if (!self) return;
        // Taken first, because `self` is moved into the posted function.
        auto executor = self->stream_.get_executor();
        boost::asio::post(executor,
                          [self = std::move(self), response = std::move(response)]() mutable {
                              self->Write(std::move(response));
                          });
    }

    void Write(HttpResponse response) {
        server_.waiting.erase(shared_from_this());
        if (response.failure == HttpResponse::Failure::Connection) return stream_.close();
        // Drops the headers of the previous answer on this connection.
        answer_ = {};
        answer_.result(unsigned(response.status == 0 ? 200 : response.status));
        for (const auto& [name, value] : response.headers) answer_.set(name, value);
        answer_.body() = std::move(response.body);
        answer_.keep_alive(keepAlive_);
        // Derives Content-Length from the body, so it has to come after it.
        answer_.prepare_payload();
        http::async_write(stream_, answer_, [self = shared_from_this()](auto error, size_t) {
            if (!error && self->keepAlive_) self->Read();
        });
    }

    beast::tcp_stream stream_;
    Server& server_;
    beast::flat_buffer buffer_;
    std::optional<http::request_parser<http::string_body>> parser_;
    http::response<http::string_body> answer_;
    bool keepAlive_ = false;
};

void HttpListener::Server::Accept() {
    acceptor.async_accept([this](auto error, tcp::socket socket) {
        if (!error) {
            std::make_shared<Session>(std::move(socket), *this)->Read();
            return Accept();
        }
        // Too many open files, or who came has gone again. The next one may have more luck.
        pause.expires_after(breath);
        pause.async_wait([this](auto ended) {
            if (!ended) Accept();
        });
    });
}

HttpListener::HttpListener(Handler handler, int port, std::string address) {
    try {
        server_ = std::make_shared<Server>(std::move(handler), port, address);
    } catch (const boost::system::system_error& error) {
        throw std::runtime_error("can't listen on " + address + ":" + std::to_string(port) + ": " +
                                 error.what());
    }
    // Comes before the thread, since `run` returns at once when the context has no work.
    server_->Accept();
    server_->thread = std::thread([server = server_.get()] { server->context.run(); });
}

HttpListener::~HttpListener() {
    // After the answers that were given last.
    boost::asio::post(server_->context, [server = server_.get()] { server->context.stop(); });
    // The thread uses the server through a plain pointer, so it has to end before `server_` is
    // released.
    server_->thread.join();
}

int HttpListener::Port() const { return server_->acceptor.local_endpoint().port(); }

std::string HttpListener::Address() const {
    auto endpoint = server_->acceptor.local_endpoint();
    return "http://" + endpoint.address().to_string() + ":" + std::to_string(endpoint.port());
}

}  // namespace engine
