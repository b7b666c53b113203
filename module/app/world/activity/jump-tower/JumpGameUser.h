#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "module/app/world/item/Balance.h"

namespace QuveloWorld {

/// What the user has in jump maps, as the server has told it last. The coins are a balance like others.
struct JumpGameUser {
    static constexpr std::string_view Currency = "jump_coin";

    /// Owned ones, each at its level: "tower_umbrella_2".
    std::vector<std::string> items;
    /// What the map's event has brought, and which of its rewards were received.
    int32_t eventCoins = 0;
    std::vector<int32_t> eventRewards;

    static int64_t Coins() { return Balance::Of(Currency); }
    static void SetCoins(int64_t amount) { Balance::Set(Currency, amount); }
};

}  // namespace QuveloWorld
