#pragma once

#include <sys/socket.h>

/// The lines from this program to others, such as the game servers. What runs inside of it stays within reach: a world that
/// is played alone, and the service.
class NetworkLines {
public:
    /// Ends those that there are, and lets no new one through until it is called with false.
    static void Cut(bool isCut);
    /// As the system's own `connect`, also while they are cut.
    static int Connect(int line, const sockaddr* address, socklen_t size);
};
