/*
 * Sets an online status while the object lives and an empty one afterwards; without a connector
 * nothing happens.
 */
#include "module/app/links/OnlineStatusScope.h"

#include "module/app/links/WorldLobby.h"

namespace {

void Set(const std::string& status) {
    if (auto* connector = WorldLobby::Connector::instance()) connector->SetOnlineState(status);
}

}  // namespace

OnlineStatusScope::OnlineStatusScope(const std::string& status) { Set(status); }
OnlineStatusScope::~OnlineStatusScope() { Set(""); }
