#pragma once

#include <string>

namespace VezeZurozu::Net {

/// The room of single-player maps, a server inside this process: its address, and the word that it asks for in each
/// call, since any program on the device can reach it. Both empty while there is none. Main thread.
struct LocalRoom {
    /// Unless another program has it.
    static constexpr int usualPort = 50001;
    static std::string UsualAddress() { return "127.0.0.1:" + std::to_string(usualPort); }

    std::string address;
    std::string word;

    static LocalRoom& Now();
};

}  // namespace VezeZurozu::Net
