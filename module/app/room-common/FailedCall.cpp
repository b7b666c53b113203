/*
 * Decides from a failed call's purpose, its status and the state of the line who hears of it, and
 * whether it is sent again.
 */
#include "module/app/room-common/FailedCall.h"

#include <algorithm>
#include <cctype>

namespace VezeZurozu::Net {

using engine::RpcStatus;

CallEnd EndOf(CallFor purpose, const RpcStatus& status, bool isConnected, bool wasRepeated) {
    using enum CallEnd;
    auto isDigit = [](unsigned char letter) { return std::isdigit(letter) != 0; };
    // An empty detail has to be ruled out first: `all_of` is true for it.
    bool hasCode = status.code == RpcStatus::Unknown && !status.detail.empty() &&
                   std::ranges::all_of(status.detail, isDigit);
    // Stands before the codes, so that even a refusal of a fleeting call stays in the log.
    if (purpose == CallFor::Fleeting || status.code == RpcStatus::Cancelled) return Log;
    if (hasCode) return Refusal;
    if (purpose == CallFor::Owed && IsLost(status) && !wasRepeated) return Again;
    // Without a line the user sees already why nothing happens.
    return isConnected ? Toast : Log;
}

}  // namespace VezeZurozu::Net
