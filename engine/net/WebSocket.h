#pragma once

#include <functional>
#include <memory>
#include <string>

namespace engine {

/// A line that carries whole messages both ways, at most 1 MiB each: to a server, or from a `WebSocketListener` to its
/// client. All on the main thread, what is heard too. One that is silent for ten seconds counts as broken.
class WebSocket {
public:
    /// "ws://host:port", or "wss://…" for an encrypted one.
    explicit WebSocket(const std::string& address);
    /// Nothing is heard any more.
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;
    WebSocket& operator=(const WebSocket&) = delete;

    std::function<void()> opened;
    std::function<void(const std::string& message)> received;
    /// Once, with the reason; also for one that never opened. It may be destroyed in here.
    std::function<void(const std::string& why)> ended;

    /// Waits until it is open. Who doesn't read what is sent loses the line.
    void Send(std::string message);

    class Line;

private:
    friend class WebSocketListener;
    explicit WebSocket(std::shared_ptr<Line> line);

    std::shared_ptr<Line> line_;
};

class WebSocketListener {
public:
    using Came = std::function<void(std::unique_ptr<WebSocket> client)>;

    /// Port 0 takes a free one. Throws std::runtime_error for a taken one.
    explicit WebSocketListener(Came came, int port = 0, const std::string& address = "127.0.0.1");
    ~WebSocketListener();

    int Port() const;

private:
    struct Door;
    std::shared_ptr<Door> door_;
};

}  // namespace engine
