/*
 * Tests visit-room from outside: each Visitor starts the real program as a child process, writes
 * orders to its input and reads its output through pipes. The room server runs within the test.
 * Heard waits for lines to arrive, and so also keeps the steps of several visitors in order.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <unistd.h>

#include <array>
#include <filesystem>

#include "servers/room/RoomServer.h"

namespace {

/// Another process with a connection of its own.
class Visitor {
public:
    Visitor(const std::string& address, const std::string& account) {
        std::array<int, 2> in{};
        std::array<int, 2> out{};
        // O_CLOEXEC keeps these ends out of the programs started later. Otherwise a second visitor
        // would hold the first one's input open, and that one would never see its end.
        if (pipe2(in.data(), O_CLOEXEC) != 0 || pipe2(out.data(), O_CLOEXEC) != 0) {
            throw std::runtime_error("no pipe");
        }
        std::string program =
            std::filesystem::read_symlink("/proc/self/exe").parent_path() / "visit-room";
        if (fork() == 0) {
            // The copies made by dup2 stay open in the new program, unlike the originals.
            dup2(in[0], STDIN_FILENO);
            dup2(out[1], STDOUT_FILENO);
            execl(program.c_str(), program.c_str(), address.c_str(), account.c_str(), nullptr);
            _exit(1);
        }
        // The child's ends are closed here, since reading reports an end only once no one can
        // write any more.
        close(in[0]);
        close(out[1]);
        orders_ = fdopen(in[1], "w");
        record_ = out[0];
    }
    ~Visitor() {
        // Closing the input makes the program end; reading on until its output closes waits for
        // that.
        fclose(orders_);
        // It ends with its orders.
        while (Read()) {
        }
        close(record_);
    }
    Visitor(const Visitor&) = delete;

    void Do(const char* order) {
        fprintf(orders_, "%s\n", order);
        // Without this the order would stay in the buffer and the visitor would not get it yet.
        fflush(orders_);
    }
    /// The next so many lines of its record; fewer when it says nothing for long.
    std::vector<std::string> Heard(size_t count) {
        std::vector<std::string> lines;
        while (lines.size() < count) {
            size_t end = read_.find('\n');
            // No whole line yet, so more is read. Half a line, or lines beyond the count, stay in
            // read_ for the next call.
            if (end == std::string::npos) {
                if (!Read()) break;
                continue;
            }
            lines.push_back(read_.substr(0, end));
            read_.erase(0, end + 1);
        }
        return lines;
    }

private:
    bool Read() {
        constexpr int mostMilliseconds = 30'000;
        pollfd wait{record_, POLLIN, 0};
        std::array<char, 1000> bytes{};
        // False after 30 seconds of silence or on an error; a closed pipe wakes poll too, and then
        // read returns 0.
        if (poll(&wait, 1, mostMilliseconds) <= 0) return false;
        ssize_t got = read(record_, bytes.data(), bytes.size());
        if (got > 0) read_.append(bytes.data(), static_cast<size_t>(got));
        return got > 0;
    }

    FILE* orders_;
    int record_;
    std::string read_;
};

using Lines = std::vector<std::string>;

TEST(VisitRoom, WhatIsTypedAtOnceWaitsForTheRoom) {
    RoomServer server;
    Visitor ann(server.Address(), "ann");
    // Both lines arrive together, so "say hi" is read before the room has let ann in.
    ann.Do("enter beach\nsay hi");
    EXPECT_EQ(ann.Heard(3), (Lines{"room beach", "enter ann", "say ann: hi"}));
}

TEST(VisitRoom, TwoProcessesMeet) {
    RoomServer server;
    Visitor ann(server.Address(), "ann");
    Visitor bob(server.Address(), "bob");
    ann.Do("enter beach");
    // Ann has to be in before bob starts, or who finds whom would be left to chance.
    EXPECT_EQ(ann.Heard(2), (Lines{"room beach", "enter ann"}));
    bob.Do("enter beach");
    EXPECT_EQ(bob.Heard(3), (Lines{"room beach", "there is ann", "enter bob"}));
    bob.Do("move 1 2");
    EXPECT_EQ(ann.Heard(2), (Lines{"enter bob", "move 1 2"}));
    bob.Do("say hi");
    EXPECT_EQ(ann.Heard(1), Lines{"say bob: hi"});
    // The next line bob hears after his move is his own talk, so his move is not told to himself.
    EXPECT_EQ(bob.Heard(1), Lines{"say bob: hi"});
    bob.Do("leave");
    EXPECT_EQ(ann.Heard(1), Lines{"exit bob 0"});
    EXPECT_EQ(bob.Heard(1), Lines{"exit bob 0"});

    // The other way round.
    bob.Do("enter beach");
    EXPECT_EQ(bob.Heard(3).back(), "enter bob");
    ann.Do("leave");
    // "enter bob" is from his return, which ann's record had kept unread until now.
    EXPECT_EQ(ann.Heard(2), (Lines{"enter bob", "exit ann 0"}));
    EXPECT_EQ(bob.Heard(1), Lines{"exit ann 0"});
    ann.Do("enter beach");
    EXPECT_EQ(ann.Heard(3), (Lines{"room beach", "there is bob", "enter ann"}));
    ann.Do("move 3 4");
    EXPECT_EQ(bob.Heard(2), (Lines{"enter ann", "move 3 4"}));
    ann.Do("say bye");
    EXPECT_EQ(bob.Heard(1), Lines{"say ann: bye"});
}

}  // namespace
