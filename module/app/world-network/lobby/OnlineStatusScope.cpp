#include "module/app/world-network/lobby/OnlineStatusScope.h"

#include "module/app/world-network/lobby/WorldLobby.h"

namespace {

void Set(const std::string& status) {
    if (auto* connector = WorldLobby::Connector::instance()) connector->SetOnlineState(status);
}

}  // namespace

OnlineStatusScope::OnlineStatusScope(const std::string& status) { Set(status); }
OnlineStatusScope::~OnlineStatusScope() { Set(""); }
