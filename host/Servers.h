#pragma once

#include <sys/types.h>

#include <chrono>
#include <filesystem>
#include <functional>
#include <map>
#include <string>

/// The stand-in servers, whose programs lie beside the host's. They end with it.
class Servers {
public:
    explicit Servers(std::filesystem::path folder) : folder_(std::move(folder)) {}
    ~Servers();
    Servers(const Servers&) = delete;
    Servers& operator=(const Servers&) = delete;

    /// Whether somebody does at that port of this machine.
    static bool Answers(int port);
    /// Unless somebody answers at that port already: then that one is taken. The test says whether it answers; it throws
    /// std::runtime_error once the server has ended.
    std::function<bool()> Start(const std::string& name, int port);
    /// Another host's servers end with that one: those that were taken are started anew.
    void Keep();

private:
    struct Server {
        std::string name;
        /// 0 for another host's.
        pid_t process = 0;
    };

    std::filesystem::path folder_;
    /// By their ports.
    std::map<int, Server> servers_;
    std::chrono::steady_clock::time_point nextLook_;
};
