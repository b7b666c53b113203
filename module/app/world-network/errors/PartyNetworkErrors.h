#pragma once

#include "module/app/world-network/errors/NetworkErrorsBase.h"

namespace VezeZurozu::Net::Party {

/// The errors of the party game: every way out leads home.
class NetworkErrors : public NetworkErrorsBase {
public:
    /// The party took too long to go on.
    static constexpr std::string_view STATETIMEOUT = "90011";
    /// Its number, or "none".
    std::string currRound = "none";

    using NetworkErrorsBase::NetworkErrorsBase;

    void SetDefaultHandling();
    void Dispose() override;
    void SendErrorFerrow(std::string_view errorCode, std::string_view rpc) override;
    void ExitRoom() override { ExitToHome(); }
};

}  // namespace VezeZurozu::Net::Party
