#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace engine {

enum class Network : uint8_t { None, Mobile, Other };

/// What is known about the phone. The host and tests replace what they like; the rest of the engine and
/// the module only read it, but for what is marked.
struct Device {
    std::string platform = "Android";
    /// With its version, as people who help users want to know it.
    std::string system = System();
    std::string model = "Linux";
    int memoryMb = 8192;
    int graphicsMb = 2048;
    int processors = 8;
    int processorMhz = 2000;
    /// The language's name, "English" or "Korean".
    std::string language = "English";
    /// Two letters, "US".
    std::string country = "US";
    std::string appVersion = "1.0.0";
    Network network = Network::Other;
    /// Set by the module: whether it wants to go on when another application comes to the front.
    bool runInBackground = false;

    /// The package names of what else is installed.
    std::vector<std::string> applications;

    static Device& Now();
    /// Hands a link to the phone's other applications.
    static void OpenUrl(const std::string& url) { Opened().Raise(url); }
    /// For the host, which only tells of it, and for tests.
    static Event<const std::string&>& Opened();

private:
    static std::string System();
};

}  // namespace engine
