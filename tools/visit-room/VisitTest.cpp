#include <gtest/gtest.h>
#include <unistd.h>

#include <array>
#include <filesystem>

#include "module/app/world-protocol/RoomServer.h"

namespace {

/// Another process with a connection of its own.
class Visitor {
public:
    Visitor(const std::string& address, const std::string& account) {
        std::array<int, 2> in{};
        std::array<int, 2> out{};
        if (pipe(in.data()) != 0 || pipe(out.data()) != 0) throw std::runtime_error("no pipe");
        std::string program =
            std::filesystem::read_symlink("/proc/self/exe").parent_path() / "visit-room";
        if (fork() == 0) {
            dup2(in[0], STDIN_FILENO);
            dup2(out[1], STDOUT_FILENO);
            for (int end : {in[0], in[1], out[0], out[1]}) close(end);
            execl(program.c_str(), program.c_str(), address.c_str(), account.c_str(), nullptr);
            _exit(1);
        }
        close(in[0]);
        close(out[1]);
        orders_ = fdopen(in[1], "w");
        record_ = fdopen(out[0], "r");
    }
    ~Visitor() {
        fclose(orders_);
        // It ends with its orders.
        while (fgetc(record_) != EOF) {
        }
        fclose(record_);
    }
    Visitor(const Visitor&) = delete;

    void Do(const char* order) {
        fprintf(orders_, "%s\n", order);
        fflush(orders_);
    }
    /// The next so many lines of its record.
    std::vector<std::string> Heard(size_t count) {
        std::vector<std::string> lines;
        std::array<char, 200> line{};
        while (lines.size() < count && fgets(line.data(), line.size(), record_)) {
            lines.emplace_back(line.data());
            lines.back().pop_back();
        }
        return lines;
    }

private:
    FILE* orders_;
    FILE* record_;
};

using Lines = std::vector<std::string>;

TEST(VisitRoom, TwoProcessesMeet) {
    RoomServer server;
    Visitor ann(server.Address(), "ann");
    Visitor bob(server.Address(), "bob");
    ann.Do("enter beach");
    EXPECT_EQ(ann.Heard(2), (Lines{"room beach", "enter ann"}));
    bob.Do("enter beach");
    EXPECT_EQ(bob.Heard(3), (Lines{"room beach", "there is ann", "enter bob"}));
    bob.Do("move 1 2");
    EXPECT_EQ(ann.Heard(2), (Lines{"enter bob", "move 1 2"}));
    bob.Do("say hi");
    bob.Do("leave");
    EXPECT_EQ(ann.Heard(2), (Lines{"say bob: hi", "exit bob 0"}));
    EXPECT_EQ(bob.Heard(2), (Lines{"say bob: hi", "exit bob 0"}));

    // The other way round.
    bob.Do("enter beach");
    EXPECT_EQ(bob.Heard(3).back(), "enter bob");
    ann.Do("leave");
    EXPECT_EQ(bob.Heard(1), Lines{"exit ann 0"});
    ann.Do("enter beach");
    EXPECT_EQ(bob.Heard(1), Lines{"enter ann"});
    ann.Do("move 3 4");
    EXPECT_EQ(bob.Heard(1), Lines{"move 3 4"});
    ann.Do("say bye");
    EXPECT_EQ(bob.Heard(1), Lines{"say ann: bye"});
}

}  // namespace
