#pragma once

#include <cstdint>
#include <string_view>

namespace QuveloWorld {

/// What the user has of each currency, in any letter case. Coins and vokks are the account's, all others end with the
/// room.
class Balance {
public:
    static constexpr std::string_view Coin = "coin";
    static constexpr std::string_view Vokk = "vokk";

    /// 0 for an unknown one.
    static int64_t Of(std::string_view currency);
    static void Set(std::string_view currency, int64_t amount);
};

}  // namespace QuveloWorld
