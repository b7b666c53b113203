#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/Json.h"

namespace QuveloWorld {

/// What the bot says or asks, as its service writes it.
struct BotMessage {
    enum class Kind : uint8_t { Text, Image, QuickReply, Tarot, InputText };
    /// A choice. Its tag is for the statistics, and isn't shown.
    struct Reply {
        std::string text;
        /// As the service wants it back.
        std::string originText;
        std::string ferrowKey;
        std::string ferrowValue;
    };

    Kind kind = Kind::Text;
    std::string text;
    /// Of the bot, and of the user's avatar; "" for none.
    std::string npcGesture, quveloGesture;
    /// Seconds until the next message.
    float delay = 0;
    std::string imageUrl;
    std::vector<Reply> replies;
    /// The cards to choose from.
    int count = 0;
    /// Around what the user writes.
    std::string prefix, postfix;
    /// Under which the answer is kept; "" for none.
    std::string attributeName;
    bool IsNumber = false;

    /// What the user has told the bot, by name. Texts of the bot name it in brackets.
    using Attributes = std::map<std::string, std::string, std::less<>>;
    /// Unknown kinds are passed over; an answer with a message without a kind counts as empty.
    static std::vector<BotMessage> ReadAll(const engine::Json& messages,
                                           const Attributes& attributes);

    /// One of them is "menu", which is no choice.
    bool IsMenu() const;
};

}  // namespace QuveloWorld
