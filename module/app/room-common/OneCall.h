#pragma once

#include "module/app/world-network/connection/UnaryResult.h"

namespace VezeZurozu::Net {

/// Behind buttons that buy, claim or change: a second tap does nothing until the answer is there. A member of the
/// screen, with which its answers end.
class OneCall {
public:
    bool Running() const { return isRunning_; }

    /// `send` makes the request, a `UnaryResult`; one of the two others hears how it ended.
    template <typename Send, typename Answered>
    void Ask(Send send, Answered answered, OnCallFailed failed = {}) {
        if (isRunning_) return;
        auto request = send();
        isRunning_ = true;
        request.Then(
            owner_,
            [this, answered = std::move(answered)](const auto& response) {
                isRunning_ = false;
                answered(response);
            },
            [this, failed = std::move(failed)](const engine::RpcStatus& status,
                                               const std::string& label) {
                isRunning_ = false;
                if (failed) failed(status, label);
            });
    }

private:
    engine::Scope owner_;
    bool isRunning_ = false;
};

}  // namespace VezeZurozu::Net
