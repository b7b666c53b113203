/*
 * Turns the text form of a game server into its parts and back. `ServerSetting::Parse` cuts off
 * the region, leaves the rest to `ServerAddress::Parse`, and sets its fields only after both went
 * well, so bad text leaves the former server in place.
 */
#include "module/app/world-network/connection/ServerSetting.h"

#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.API/QuveloServiceManager.h"

ENGINE_COMPONENT(VezeZurozu::Net::ServerSetting, "VezeZurozu.Net.ServerSetting", Host, Port,
                 IsGlobal, region)

namespace VezeZurozu::Net {

std::optional<ServerAddress> ServerAddress::Parse(std::string_view text) {
    auto parts = engine::Text::Split(text, ':');
    if (parts.size() != 2) return {};
    auto port = engine::Text::Read<int32_t>(parts[1]);
    // 0 and 65535 still pass. An empty host does too, as `ChangeAddress` takes it for the present
    // one.
    if (!port || *port < 0 || *port > 65535) return {};
    return ServerAddress{parts[0], *port};
}

bool ServerSetting::Parse(std::string_view text) {
    auto parts = engine::Text::Split(text, ',');
    if (parts.size() < 2) return false;
    auto address = ServerAddress::Parse(parts[0]);
    if (!address) return false;
    region = parts[1];
    Host = address->host;
    Port = address->port;
    // Servers of developers: their web host takes the port as a part of its path.
    constexpr int32_t lastDeveloperPort = 10100;
    if (Port <= lastDeveloperPort) {
        engine::Preferences::SetText(Quvelo::Services::QuveloServiceManager::DeveloperPath,
                                     std::to_string(Port));
    }
    return true;
}

// Uses `Region()`, not the field, so a global server is written as "host:port,global".
std::string ServerSetting::Text() const {
    return ServerAddress{Host, Port}.Text() + "," + Region();
}

}  // namespace VezeZurozu::Net
