#pragma once

#include <sys/types.h>

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

/// The stand-in servers, whose programs lie beside the host's. They end with it.
class Servers {
public:
    explicit Servers(std::filesystem::path folder) : folder_(std::move(folder)) {}
    ~Servers();
    Servers(const Servers&) = delete;
    Servers& operator=(const Servers&) = delete;

    /// Unless somebody answers at that port already: then that one is taken. The test says whether it answers; it throws
    /// std::runtime_error once the server has ended.
    std::function<bool()> Start(const std::string& name, int port);

private:
    std::filesystem::path folder_;
    std::vector<pid_t> started_;
};
