/*
 * Relays bytes between one client at a time and a server on the loopback address, to test how a
 * connection copes with a sudden end. A thread accepts a client, connects onward and passes data
 * in both directions by turns until either side closes or the byte limit is reached. After that it
 * waits for the next client. The limit and the end flag are atomic, as the test's thread sets them
 * while the relay runs.
 */
#pragma once

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <string>
#include <thread>

/// Stands between a client and a server on this machine, and cuts the line after so many more bytes from the
/// server, wherever in a message that is.
class CuttingProxy {
public:
    explicit CuttingProxy(int serverPort) : listener_(socket(AF_INET, SOCK_STREAM, 0)) {
        // Port 0 lets the system pick a free one; getsockname then tells which, for port.
        sockaddr_in address = Local(0);
        socklen_t size = sizeof(address);
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, 1);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        // Started in the body, when the members declared after thread_ have their initial values
        // too.
        thread_ = std::thread([this, serverPort] { Serve(serverPort); });
    }
    ~CuttingProxy() {
        // Must precede the join, or Serve would never return. The listener is closed last because
        // the thread polls it until then.
        ended_ = true;
        thread_.join();
        close(listener_);
    }
    CuttingProxy(const CuttingProxy&) = delete;

    // Zero cuts at the next bytes from the server without passing any; a negative number means no
    // limit.
    void CutAfter(int bytes) { left_ = bytes; }

    int port = 0;

private:
    static sockaddr_in Local(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }
    static bool IsReadable(int socket) {
        pollfd wait{socket, POLLIN, 0};
        // Waiting at most 5 milliseconds lets the loops notice ended_ and serve the other
        // direction.
        return poll(&wait, 1, 5) > 0;
    }
    void Serve(int serverPort) {
        while (!ended_) {
            if (!IsReadable(listener_)) continue;
            int client = accept(listener_, nullptr, nullptr);
            int server = socket(AF_INET, SOCK_STREAM, 0);
            sockaddr_in address = Local(serverPort);
            connect(server, reinterpret_cast<sockaddr*>(&address), sizeof(address));
            while (!ended_ && Pass(client, server, false) && Pass(server, client, true)) {
            }
            close(client);
            close(server);
        }
    }
    /// False when the line is to end.
    bool Pass(int from, int to, bool counts) {
        // Silence isn't an end; the line stays open.
        if (!IsReadable(from)) return true;
        char bytes[4096];
        ssize_t got = read(from, bytes, sizeof(bytes));
        if (got <= 0) return false;
        // With 10 left, 4 bytes pass and leave 6. If 8 come next, 6 are passed, the limit returns
        // to -1 and the line ends, so the next connection is unlimited.
        int left = left_;
        bool cut = counts && left >= 0 && got >= left;
        if (cut) got = left;
        if (counts && left >= 0) left_ = cut ? -1 : left - static_cast<int>(got);
        return write(to, bytes, static_cast<size_t>(got)) == got && !cut;
    }

    int listener_;
    std::thread thread_;
    std::atomic<int> left_ = -1;
    std::atomic<bool> ended_ = false;
};
