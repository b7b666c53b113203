#pragma once

#include <optional>

#include "module/app/world-network/connection/StreamEvent.h"
#include "module/app/world-network/connection/UnaryResult.h"

/// Closes the class of a channel. Its row in the .cpp, CHANNEL_ROW, names its kinds and reads them.
#define CHANNEL                                              \
public:                                                      \
    std::span<const qwpb::EventType> Types() const override; \
                                                             \
protected:                                                   \
    void Take(const qwpb::DivisionEvent& event) override

namespace VezeZurozu::Net {

/// A request that a channel sent. Nothing was sent without a connection, and nobody hears anything then.
template <typename Response>
class Sent {
public:
    Sent() = default;
    Sent(UnaryResult<Response> result) : result_(std::move(result)) {}

    /// One of the two is called, in a later frame; neither once the owner is gone. Both may be empty.
    void Then(const engine::Tracked& owner, std::function<void(const Response&)> onResponse,
              OnCallFailed onError = {}) const {
        if (result_) result_->Then(owner, std::move(onResponse), std::move(onError));
    }
    /// What `co_await` uses, as for any call.
    bool Waiting() const { return result_ && result_->Waiting(); }
    engine::Result<Response> Take() const {
        return result_ ? result_->Take() : engine::Error::Cancelled();
    }

private:
    std::optional<UnaryResult<Response>> result_;
};

}  // namespace VezeZurozu::Net
