/*
 * Remembers server hosts as one comma-separated preference and decides whether an address belongs
 * to a known one. Learn and Knows reduce addresses to the same form first, so port and letter case
 * make no difference.
 */
#include "module/app/world-network/connection/KnownServers.h"

#include <algorithm>
#include <cctype>

#include "engine/base/Preferences.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"

namespace VezeZurozu::Net {

using engine::Text;

namespace {

const engine::HeldKey key("VezeZurozu.Net.KnownServers");
constexpr size_t mostKept = 50;

std::string Host(std::string_view address) {
    // Without a colon, find gives npos and the whole text is the host.
    return Text::Lower(address.substr(0, address.find(':')));
}

std::vector<std::string> Hosts() {
    std::string text = engine::Preferences::Text(key);
    return text.empty() ? std::vector<std::string>() : Text::Split(text, ',');
}

/// "game1.quvelo.example" is below "quvelo.example". With other characters than those of names, one program may
/// read another host than the next.
bool IsBelow(std::string_view host, std::string_view domain) {
    bool isName = std::ranges::all_of(host, [](char letter) {
        return std::isalnum(static_cast<unsigned char>(letter)) || letter == '.' || letter == '-';
    });
    // The added dot demands a whole label: "notquvelo.example" isn't below "quvelo.example", and
    // neither is the domain itself.
    return isName && !domain.empty() && host.ends_with("." + Text::Lower(domain));
}

}  // namespace

void KnownServers::Learn(std::string_view address) {
    std::string host = Host(address);
    auto hosts = Hosts();
    // A host learned again keeps its place, so the order is that of first learning.
    if (host.empty() || std::ranges::count(hosts, host) > 0) return;
    hosts.push_back(host);
    // The 51st host pushes out the one learned first.
    if (hosts.size() > mostKept) hosts.erase(hosts.begin());
    engine::Preferences::SetText(key, Text::Join(hosts, ","));
}

bool KnownServers::Knows(std::string_view address) {
    std::string host = Host(address);
    return std::ranges::count(Hosts(), host) > 0 ||
           std::ranges::any_of(QuveloRuntimeSettings::Active().gameServerDomains,
                               [&](const std::string& domain) { return IsBelow(host, domain); });
}

}  // namespace VezeZurozu::Net
