#pragma once

#include <sys/types.h>

#include <filesystem>
#include <functional>
#include <map>
#include <string>

/// The stand-in servers, whose programs lie beside the host's. Each lives as long as any host needs it.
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

private:
    struct Server {
        std::string name;
        /// Says that we need it.
        int need = -1;
        /// 0 for another host's.
        pid_t process = 0;
    };

    std::filesystem::path folder_;
    /// By their ports.
    std::map<int, Server> servers_;
};
