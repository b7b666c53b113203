#include "host/Servers.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>

#include "host/NetworkLines.h"

namespace {

/// The pipe that all hosts hold which need the server at that port. Containers may have the same ports, each its own.
std::string NeedOf(int port) {
    struct stat network{};
    stat("/proc/self/ns/net", &network);
    return std::filesystem::temp_directory_path() /
           ("quvelo-" + std::to_string(getuid()) + "-" + std::to_string(network.st_ino) + "-" +
            std::to_string(port) + ".need");
}

/// Holds it until the end; -1 when it can't be had. Both of its ends, so that nobody has to be there first.
int Hold(const std::string& need) {
    mkfifo(need.c_str(), 0600);
    return open(need.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC | O_NOFOLLOW);
}

/// What it prints goes where our log goes. The kernel ends it once no host holds the pipe, whoever started it.
pid_t Run(const std::string& program, const std::string& need) {
    pid_t child = fork();
    if (child != 0) return child;
    // Ctrl+C is meant for one host only.
    setsid();
    int lifeline = open(need.c_str(), O_RDONLY | O_NONBLOCK | O_NOFOLLOW);
    fcntl(lifeline, F_SETOWN, getpid());
    fcntl(lifeline, F_SETSIG, SIGTERM);
    fcntl(lifeline, F_SETFL, O_ASYNC | O_NONBLOCK);
    dup2(lifeline, STDIN_FILENO);
    dup2(STDERR_FILENO, STDOUT_FILENO);
    // Nor does it keep our ports taken when it outlives us.
    close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
    execl(program.c_str(), program.c_str(), nullptr);
    _exit(127);
}

}  // namespace

bool Servers::Answers(int port) {
    int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(uint16_t(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bool answers = NetworkLines::Connect(connection, reinterpret_cast<sockaddr*>(&address),
                                         sizeof address) == 0;
    close(connection);
    return answers;
}

std::function<bool()> Servers::Start(const std::string& name, int port) {
    Server& server = servers_.try_emplace(port, Server{name}).first->second;
    const std::string need = NeedOf(port);
    if (server.need < 0) server.need = Hold(need);
    if (Answers(port)) return [] { return true; };
    std::string program = folder_ / name;
    if (!std::filesystem::exists(program))
        throw std::runtime_error("it isn't built: ninja -C build/release " + name);
    if (server.need < 0) throw std::runtime_error("can't write " + need);
    server.process = Run(program, need);
    return [&server, port] {
        bool answers = Answers(port);
        if (server.process == 0 || waitpid(server.process, nullptr, WNOHANG) == 0) return answers;
        server.process = 0;
        // Another host's was faster.
        if (!answers) throw std::runtime_error(server.name + " has ended");
        return true;
    };
}

Servers::~Servers() {
    for (const auto& [port, server] : servers_) {
        if (server.need >= 0) close(server.need);
    }
}
