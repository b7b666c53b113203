/*
 * Tests with real sockets that a server shared by several Servers objects runs until the last of
 * them is gone, and that NetworkLines::Cut breaks connections to other processes but not to the
 * test's own. Listener supplies free loopback ports, Dial tries to connect to one, and Comes polls
 * for what happens in another process.
 */
#include "host/Servers.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <memory>
#include <thread>

#include "host/NetworkLines.h"

namespace {

sockaddr_in At(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(uint16_t(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
}

/// Listens at a free port until it is closed.
struct Listener {
    int line = socket(AF_INET, SOCK_STREAM, 0);
    int port = 0;

    Listener() {
        // Port 0 lets the system pick a free one; getsockname then tells which.
        sockaddr_in address = At(0);
        socklen_t size = sizeof address;
        bind(line, reinterpret_cast<sockaddr*>(&address), size);
        listen(line, 9);
        getsockname(line, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
    }
};

bool Comes(const std::function<bool()>& test) {
    constexpr auto pause = std::chrono::milliseconds(20);
    // At most 1000 tries with 20 ms after each, so it gives up after some 20 seconds.
    for (int i = 0; i < 1000; ++i, std::this_thread::sleep_for(pause)) {
        if (test()) return true;
    }
    return false;
}

TEST(Servers, LiveAsLongAsAnyHostNeedsThem) {
    const Listener free;
    const int port = free.port;
    close(free.line);
    const auto folder = std::filesystem::path(testing::TempDir()) / "servers";
    std::filesystem::create_directories(folder);
    // exec puts the server in the shell's place, so it runs under the process id that was started.
    std::ofstream(folder / "server") << "#!/bin/sh\nexec python3 -m http.server " << port << '\n';
    std::filesystem::permissions(folder / "server", std::filesystem::perms::owner_all);

    auto first = std::make_unique<Servers>(folder);
    EXPECT_TRUE(Comes(first->Start("server", port)));
    auto second = std::make_unique<Servers>(folder);
    EXPECT_TRUE(second->Start("server", port)());
    first.reset();
    // Time for the server to go, should the first host have ended it.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_TRUE(Servers::Answers(port));
    second.reset();
    EXPECT_TRUE(Comes([port] { return !Servers::Answers(port); }));
    std::filesystem::remove_all(folder);
}

int Dial(int port) {
    const int line = socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address = At(port);
    if (connect(line, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
        return line;
    close(line);
    return -1;
}

TEST(NetworkLines, ToOtherProgramsCanBeCut) {
    const Listener own;
    const Listener other;
    const pid_t program = fork();
    if (program == 0) {
        pause();
        _exit(0);
    }
    // The child inherited this socket, so the port goes on listening, but now in another process
    // only.
    close(other.line);
    const int line = Dial(other.port);
    // Nobody accepts, yet connecting succeeds, because the system completes it from the backlog.
    ASSERT_GE(line, 0);
    NetworkLines::Cut(true);
    char byte = 0;
    EXPECT_EQ(recv(line, &byte, 1, 0), 0) << "it has ended";
    EXPECT_LT(Dial(other.port), 0);
    EXPECT_GE(Dial(own.port), 0);
    NetworkLines::Cut(false);
    EXPECT_GE(Dial(other.port), 0);
    kill(program, SIGKILL);
    waitpid(program, nullptr, 0);
    close(own.line);
}

}  // namespace
