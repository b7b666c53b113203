#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/base/Answer.h"
#include "module/app/world-protocol/Forward.h"

namespace QuveloWorld {

/// Something that the user has won. Take it as soon as the answer is there, also when nobody shows it.
struct Reward {
    /// A currency, as "coin", or an item's key; "" for nothing.
    std::string id;
    int64_t won = 0;
    /// Owned from now on; 0 where the answer doesn't say.
    int64_t total = 0;
    bool isCash = false;

    static Reward Of(const qwpb::CashItem& cash);
    static Reward Of(const qwpb::InventoryItem& item);
    /// The item if one was won, else the cash.
    template <typename Response>
    static Reward OfAnswer(const Response& response);

    explicit operator bool() const { return won > 0 && !id.empty(); }
    /// Sets the balance or how many are owned. A total that wasn't told is what was owned and won together.
    void Take() const;

    /// Keys of texts, which differ from place to place: with the amount; an item's with its name before.
    struct Texts {
        std::string_view coin;
        std::string_view vokk;
        /// Of the worlds, and of the application's catalogue.
        std::string_view item;
        std::string_view content;
    };
    struct View {
        /// "coin", "vokk", "world" (an item, whose picture has the name `thumbnail`), "quvelo" (of the catalogue, with
        /// its picture's address).
        std::string icon;
        std::string thumbnail;
        std::string name;
        std::string message;
    };
    /// An error for what nobody knows: then nothing is shown.
    engine::Answer<View> Describe(const Texts& texts) const;
};

template <typename Response>
Reward Reward::OfAnswer(const Response& response) {
    if constexpr (requires { Of(response.item()); }) {
        if (Reward item = Of(response.item())) return item;
    }
    if constexpr (requires { Of(response.cash()); }) return Of(response.cash());
    return {};
}

}  // namespace QuveloWorld
