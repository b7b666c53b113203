#include "module/app/world-network/connection/KnownServers.h"

#include "engine/base/Text.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace VezeZurozu::Net {

using engine::Text;

namespace {

constexpr auto key = "VezeZurozu.Net.KnownServers";
constexpr size_t mostKept = 50;

std::string Host(std::string_view address) {
    return Text::Lower(address.substr(0, address.find(':')));
}

std::vector<std::string> Hosts() {
    std::string text = NativePreference::GetString(key);
    return text.empty() ? std::vector<std::string>() : Text::Split(text, ',');
}

/// "quvelo.example" for "game1.quvelo.example"; "" for addresses in digits and for names too short to tell.
std::string Domain(const std::string& host) {
    auto labels = Text::Split(host, '.');
    if (labels.size() < 2 || Text::Read<int32_t>(labels.back())) return {};
    // Some countries sell names below a general one: "quvelo.co.kr".
    constexpr std::string_view general[] = {"ac",  "co", "com", "edu", "go",
                                            "gov", "ne", "net", "or",  "org"};
    bool below =
        labels.back().size() == 2 && std::ranges::count(general, labels[labels.size() - 2]) > 0;
    size_t length = below ? 3 : 2;
    if (labels.size() < length) return {};
    labels.erase(labels.begin(), labels.end() - static_cast<ptrdiff_t>(length));
    return Text::Join(labels, ".");
}

}  // namespace

void KnownServers::Learn(std::string_view address) {
    std::string host = Host(address);
    auto hosts = Hosts();
    if (host.empty() || std::ranges::count(hosts, host) > 0) return;
    hosts.push_back(host);
    if (hosts.size() > mostKept) hosts.erase(hosts.begin());
    NativePreference::SetString(key, Text::Join(hosts, ","));
}

bool KnownServers::Knows(std::string_view address) {
    std::string host = Host(address);
    std::string domain = Domain(host);
    return std::ranges::any_of(Hosts(), [&](const std::string& known) {
        return known == host || (!domain.empty() && Domain(known) == domain);
    });
}

}  // namespace VezeZurozu::Net
