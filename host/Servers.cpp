#include "host/Servers.h"

#include <arpa/inet.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>

namespace {

bool Answers(int port) {
    int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(uint16_t(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bool answers = connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
    close(connection);
    return answers;
}

/// What it prints goes where our log goes. The kernel ends it if we are killed.
pid_t Run(const std::string& program) {
    pid_t parent = getpid();
    pid_t child = fork();
    if (child != 0) return child;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    dup2(STDERR_FILENO, STDOUT_FILENO);
    if (getppid() == parent) execl(program.c_str(), program.c_str(), nullptr);
    _exit(127);
}

}  // namespace

std::function<bool()> Servers::Start(const std::string& name, int port) {
    if (Answers(port)) return [] { return true; };
    std::string program = folder_ / name;
    if (!std::filesystem::exists(program))
        throw std::runtime_error("it isn't built: ninja -C build/release " + name);
    pid_t server = Run(program);
    started_.push_back(server);
    return [server, name, port] {
        if (waitpid(server, nullptr, WNOHANG) != 0) throw std::runtime_error(name + " has ended");
        return Answers(port);
    };
}

Servers::~Servers() {
    for (pid_t server : started_) {
        kill(server, SIGTERM);
        waitpid(server, nullptr, 0);
    }
}
