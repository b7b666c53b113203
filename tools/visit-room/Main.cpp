/*
 * A small program for the command line that joins a game server as one account. Typed lines travel
 * from a reading thread to the main loop, where Visit carries them out, and what happens is
 * printed line by line.
 */
#include <unistd.h>

#include <cstdio>
#include <iostream>
#include <thread>

#include "engine/base/Files.h"
#include "engine/world/World.h"
#include "tools/visit-room/Visit.h"

// Goes into rooms of a game server, does what is typed and prints what happens there:
//
//     visit-room 127.0.0.1:50052 ann
//     enter beach
//     say hello
int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs(
            "usage: visit-room HOST:PORT ACCOUNT\n"
            "then: wear AVATAR (as JSON), badge ADDRESS, enter ROOM, move X Z, say TEXT, "
            "profile TEXT, notice TEXT (of one's own room), ask ACCOUNT (for a private talk), "
            "leave\n",
            stderr);
        return 2;
    }
    // The process number keeps visitors that run at the same time out of each other's files.
    auto folder =
        std::filesystem::temp_directory_path() / ("visit-room-" + std::to_string(getpid()));
    engine::Files::SetRoot(folder);
    {
        engine::World world({.draws = false});
        Visit visit(arguments[1], arguments[2],
                    [](const std::string& line) { std::cout << line << std::endl; });
        // Waiting for input blocks, so it has its own thread, which only posts work. The end of
        // the input counts as "end", which stops the loop.
        std::thread([&visit] {
            for (std::string line; std::getline(std::cin, line);) {
                engine::Post([&visit, line] { visit.Do(line); });
            }
            engine::Post([&visit] { visit.Do("end"); });
        }).detach();
        while (world.Step()) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    engine::Files::Delete(folder);
}
