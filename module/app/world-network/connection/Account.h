#pragma once

#include <string>
#include <string_view>

#include "engine/rpc/Rpc.h"

namespace VezeZurozu::Net {

/// Who the signed-in user is for the game servers, and the headers that their calls carry: one set for
/// each kind of server, "world" and "party". Main thread.
class Account {
public:
    /// "defaultId" while nobody is signed in. Kept until `Reset`.
    static const std::string& id();
    static void SetId(std::string id);
    static bool IsMe(std::string_view accountId);
    /// The login token of the service. Never log it.
    static const std::string& quveloToken();
    static void SetQuveloToken(std::string token);

    /// The current set; empty before the first one. Never log it: it holds the server's token.
    static const engine::RpcHeaders& metadata();
    static bool HasMetadata(std::string_view key);
    /// Keeps the current set.
    static void RemoveMetadata(std::string_view key);
    /// Makes a set and uses it from now on; an older one of that kind is replaced.
    static void CreateMetadata(std::string_view key, std::string serverToken, std::string region);
    /// Throws std::out_of_range for a kind without a set.
    static void SetCurrentMetadata(std::string_view key);

    /// Forgets the user, the current set and that kind's set; all sets for an empty key.
    static void Reset(std::string_view key = {});
    /// Counts up with each `Reset`: an answer that was asked for before belongs to somebody else.
    static int ResetCount();
};

}  // namespace VezeZurozu::Net
