#pragma once

#include <cstdint>

#include "module/app/world-network/connection/CallFailure.h"

// What a failed call to a game server means. Only the end of the room's stream says that the connection is lost: while it
// lives, no failed call leads out, enters the room anew or asks whether to connect again.

namespace VezeZurozu::Net {

enum class CallFor : uint8_t {
    /// The next one tells the same: a score, a place, a glance. Its `Then` gets no end for failures.
    Fleeting,
    /// It has to arrive, and counts once however often it comes: `AskSurely`.
    Owed,
    /// The user has tapped something, and can again: `OnRpcException`.
    Wished
};

enum class CallEnd : uint8_t {
    /// Nobody but the log hears of it.
    Log,
    /// It is sent once more, when there is a line.
    Again,
    /// The user may try again.
    Toast,
    /// The server has said no by one of its codes: the table of errors knows what to tell.
    Refusal
};

/// Whether there is a room whose stream lives.
bool IsRoomConnected();
CallEnd EndOf(CallFor purpose, const engine::RpcStatus& status, bool isConnected,
              bool wasRepeated = false);

}  // namespace VezeZurozu::Net
