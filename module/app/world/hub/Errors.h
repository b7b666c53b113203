#pragma once

#include <functional>
#include <optional>
#include <string>

#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/world-network/errors/WorldNetworkErrors.h"
#include "module/app/world/hud/ErrorScreen.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Says what went wrong, and brings a broken connection back: the map and everybody's avatars stay meanwhile.
class Errors : public WorldFeature, public VezeZurozu::Net::IRoomErrors, public ErrorScreen {
public:
    VezeZurozu::Net::World::NetworkErrors& Table() { return *table_; }

    void OnRpcException(const engine::RpcStatus& status, const std::string& rpc,
                        const std::string& user) override;
    void OnRefused(const engine::RpcStatus& status, const std::string& rpc,
                   const std::string& text) override {
        table_->HandleRefusal(status, {.text = text, .rpc = rpc});
    }

    /// Into the same room again. False when that can't be; then the caller says what has happened.
    bool TryReconnect(const engine::RpcStatus& status) override;
    bool IsReconnecting() const { return attempt_.has_value(); }
    /// The user has waited long enough: he is asked whether to go on.
    void StopReconnecting();
    /// The user is in again, or somebody tells him why not. Toasts don't end it: they lead nowhere.
    void EndAttempt() { attempt_.reset(); }

    void OnSystemPopup(Popup popup) override;

    void Init() override;
    void Term() override;

private:
    struct Attempt {
        int number;
        /// What has broken the line.
        engine::RpcStatus status;
        Loading::LoadingScope loading;
    };

    void AddOwnEntries();
    void OnRecovered(int number, bool isBack, const engine::RpcStatus& status);
    /// What was taken here and isn't kept yet goes with the room: the user can still do that.
    engine::Routine Leave(std::function<void()> next);

    const VezeZurozu::Net::RoomMember* Member(const std::string& userId) const override;
    std::string unloadScene() const override { return "worldunload"; }
    std::string roomAddressAndId() const override;
    void OnReconnect() override;
    void OnExit() override;
    void OnBeforeExitToHome() override;
    void OnErrorHandled(const std::string& code, const engine::RpcStatus& status) override;

    std::optional<VezeZurozu::Net::World::NetworkErrors> table_;
    std::optional<Attempt> attempt_;
    int attempts_ = 0;
};

}  // namespace QuveloWorld
