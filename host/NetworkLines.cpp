/*
 * Defines a `connect` that the libraries in this program reach instead of the system's, and
 * refuses new lines there while `isOff` is set. `Cut` sets that flag and shuts down the lines that
 * are already open. Both spare lines to ports on which the program itself listens, found by going
 * through its open files. Ports stay in network byte order, as they are only compared with each
 * other and with 0.
 */
#include "host/NetworkLines.h"

#include <netinet/in.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <set>
#include <vector>

namespace {

/// Read by the threads of all libraries.
std::atomic<bool> isOff = false;

/// 0 for what has none.
in_port_t PortOf(const sockaddr* address) {
    if (address->sa_family == AF_INET)
        return reinterpret_cast<const sockaddr_in*>(address)->sin_port;
    if (address->sa_family == AF_INET6)
        return reinterpret_cast<const sockaddr_in6*>(address)->sin6_port;
    return 0;
}

in_port_t PortBy(int (*ask)(int, sockaddr*, socklen_t*), int line) {
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    auto* any = reinterpret_cast<sockaddr*>(&address);
    // Also 0 if the call fails, as it does for a file that is no socket or a socket without a
    // peer.
    return ask(line, any, &size) == 0 ? PortOf(any) : 0;
}

std::vector<int> OpenFiles() {
    std::vector<int> files;
    std::error_code gone;
    for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd", gone))
        files.push_back(std::stoi(file.path().filename()));
    return files;
}

/// Where this program itself listens.
std::set<in_port_t> OwnPorts(const std::vector<int>& files) {
    std::set<in_port_t> ports;
    for (int file : files) {
        int listens = 0;
        socklen_t size = sizeof listens;
        // Only a listening socket reports this option as set. One without a port, such as a Unix
        // socket, adds 0, which the callers rule out themselves.
        if (getsockopt(file, SOL_SOCKET, SO_ACCEPTCONN, &listens, &size) == 0 && listens)
            ports.insert(PortBy(getsockname, file));
    }
    return ports;
}

}  // namespace

int NetworkLines::Connect(int line, const sockaddr* address, socklen_t size) {
    // Goes straight to the kernel, because calling `connect` would end in the function below.
    return int(syscall(SYS_connect, line, address, size));
}

void NetworkLines::Cut(bool isCut) {
    // Set before the files are listed, so that calls which start from now on are refused while the
    // old lines end.
    isOff = isCut;
    if (!isCut) return;
    const std::vector<int> files = OpenFiles();
    const std::set<in_port_t> own = OwnPorts(files);
    for (int file : files) {
        const in_port_t far = PortBy(getpeername, file);
        // A line within the program has both its ends here: the calling one has an own port as its
        // far side, the accepted one has it as its near side. Both must be spared.
        if (far != 0 && !own.contains(far) && !own.contains(PortBy(getsockname, file)))
            shutdown(file, SHUT_RDWR);
    }
}

/// Takes the place of the system's for the whole program.
extern "C" [[gnu::visibility("default")]] int connect(int line, const sockaddr* address,
                                                      socklen_t size) {
    // While nothing is cut the port counts as 0, which spares listing the files. Addresses without
    // a port pass in the same way.
    const in_port_t port = isOff ? PortOf(address) : 0;
    if (port != 0 && !OwnPorts(OpenFiles()).contains(port)) {
        errno = ENETUNREACH;
        return -1;
    }
    return NetworkLines::Connect(line, address, size);
}
