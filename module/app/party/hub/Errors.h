/*
 * Answers what the room's error interface and the error screen ask about a party, such as the
 * scene to unload, the room's address and the member behind an account, and holds the party's own
 * error table in an optional that can be filled later than the object is made.
 */
#pragma once

#include <optional>
#include <string>

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/world-network/errors/PartyNetworkErrors.h"
#include "module/app/world/hud/ErrorScreen.h"

namespace QuveloParty {

/// Says what went wrong.
class Errors : public PartyFeature,
               public VezeZurozu::Net::IRoomErrors,
               public QuveloWorld::ErrorScreen {
public:
    // Needs a filled `table_`: reading an empty optional is undefined, so nobody may ask before it
    // has a value.
    Party::NetworkErrors& Table() { return *table_; }

    void OnRpcException(const engine::RpcStatus& status, const std::string& rpc,
                        const std::string& user) override;

    void Init() override;
    void Term() override;

private:
    void AddOwnEntries();

    const RoomMember* Member(const std::string& userId) const override;
    std::string unloadScene() const override { return "gameunload"; }
    std::string roomAddressAndId() const override;
    void OnReconnect() override;
    void OnExit() override;
    void OnBeforeExitToHome() override;
    void OnErrorHandled(const std::string& /*code*/, const engine::RpcStatus& /*status*/) override {
    }
    bool TryReconnect(const engine::RpcStatus& /*status*/) override { return false; }

    std::optional<Party::NetworkErrors> table_;
};

}  // namespace QuveloParty
