#pragma once

#include <optional>
#include <string>

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/world-network/errors/PartyNetworkErrors.h"

namespace QuveloParty {

/// Says what went wrong. A party never comes back to the same room.
class Errors : public PartyFeature,
               public VezeZurozu::Net::IRoomErrors,
               public VezeZurozu::Net::NetworkErrorsBase::IHandlers {
public:
    Party::NetworkErrors& Table() { return *table_; }

    /// Of what keeps the party going: by its code it may lead out.
    void OnException(const engine::RpcStatus& status);
    /// Of what the user asked for: when it only took too long, he may ask again.
    void OnRpcException(const engine::RpcStatus& status, const std::string& rpc,
                        const std::string& user) override;

    std::string GetUserName(const std::string& userId, bool shorten, int maxLength) override;
    void OnToast(std::string_view type, const std::string& key,
                 const std::vector<engine::FormatValue>& parameters) override;
    void OnSystemPopup(Popup popup) override;

    void Init() override;
    void Term() override;

private:
    void AddOwnEntries();
    engine::Routine ShowPopup(Popup popup);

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
