#include "host/Servers.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <stdexcept>
#include <thread>

namespace {

/// What it prints goes where our log goes. The kernel ends it if we are killed.
pid_t Run(const std::string& program) {
    pid_t parent = getpid();
    pid_t child = fork();
    if (child != 0) return child;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    dup2(STDERR_FILENO, STDOUT_FILENO);
    // Ours may bring the steps of a script.
    dup2(open("/dev/null", O_RDONLY | O_CLOEXEC), STDIN_FILENO);
    // Nor does it keep our ports taken when it outlives us.
    close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
    if (getppid() == parent) execl(program.c_str(), program.c_str(), nullptr);
    _exit(127);
}

/// Whatever has become of it.
void End(pid_t process) {
    if (process == 0) return;
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
}

}  // namespace

bool Servers::Answers(int port) {
    int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(uint16_t(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bool answers = connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
    close(connection);
    return answers;
}

std::function<bool()> Servers::Start(const std::string& name, int port) {
    if (Answers(port)) {
        servers_.try_emplace(port, Server{name});
        return [] { return true; };
    }
    std::string program = folder_ / name;
    if (!std::filesystem::exists(program))
        throw std::runtime_error("it isn't built: ninja -C build/release " + name);
    Server& server = servers_[port];
    End(server.process);
    server = {name, Run(program)};
    return [&server, port] {
        bool answers = Answers(port);
        if (server.process == 0 || waitpid(server.process, nullptr, WNOHANG) == 0) return answers;
        server.process = 0;
        // Another host's was faster.
        if (!answers) throw std::runtime_error(server.name + " has ended");
        return true;
    };
}

void Servers::Keep() {
    const auto now = std::chrono::steady_clock::now();
    if (now < nextLook_) return;
    nextLook_ = now + std::chrono::seconds(1);
    for (const auto& [port, server] : servers_) {
        if (server.process == 0 && std::filesystem::exists(folder_ / server.name))
            Start(server.name, port);
    }
}

/// All at once. None keeps anything, so who takes long to take leave of its visitors is killed.
Servers::~Servers() {
    constexpr auto patience = std::chrono::milliseconds(400);
    constexpr auto pause = std::chrono::milliseconds(10);
    for (const auto& [port, server] : servers_) {
        if (server.process != 0) kill(server.process, SIGTERM);
    }
    const auto until = std::chrono::steady_clock::now() + patience;
    for (const auto& [port, server] : servers_) {
        while (server.process != 0 && waitpid(server.process, nullptr, WNOHANG) == 0) {
            if (std::chrono::steady_clock::now() > until) kill(server.process, SIGKILL);
            std::this_thread::sleep_for(pause);
        }
    }
}
