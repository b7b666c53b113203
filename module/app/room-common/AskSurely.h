#pragma once

#include "engine/scene/Waits.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/room-common/IRoomErrors.h"

namespace VezeZurozu::Net {

/// For what has to arrive and counts once, however often it comes: a lost call is made once more, when there is a line.
/// `send` makes the request, a `UnaryResult` or `Sent`. The second time may be 20 seconds later: what the user can have
/// changed by then it reads anew, and it gives an empty `Sent` when nothing is owed any more.
template <typename Send, typename Answered = std::nullptr_t>
void AskSurely(const engine::Tracked& owner, Send send, Answered answered = {},
               OnCallFailed failed = OnRpcException()) {
    send().Then(owner, answered,
                [&owner, send, answered, failed = std::move(failed)](
                    const engine::RpcStatus& status, const std::string& label) {
                    bool isConnected = IsRoomConnected();
                    if (EndOf(CallFor::Owed, status, isConnected) != CallEnd::Again) {
                        if (failed) failed(status, label);
                        return;
                    }
                    engine::WatchOnce(owner, IsRoomConnected, std::identity(),
                                      [&owner, send, answered, failed](bool) {
                                          send().Then(owner, answered, failed);
                                      });
                });
}

}  // namespace VezeZurozu::Net
