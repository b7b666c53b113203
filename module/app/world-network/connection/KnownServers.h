#pragma once

#include <string>
#include <string_view>

namespace VezeZurozu::Net {

/// The hosts that the service and the game servers themselves have named, and those below the settings' domains.
/// An invitation's link may name any host; the user's tokens go only to these. Main thread.
class KnownServers {
public:
    /// "host:port" or a host; kept for the next start.
    static void Learn(std::string_view address);
    static bool Knows(std::string_view address);
};

}  // namespace VezeZurozu::Net
