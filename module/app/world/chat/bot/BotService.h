#pragma once

#include <string>
#include <string_view>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"

namespace QuveloWorld {

/// The service behind the bot: asks it, and tells what it answers.
class BotService {
public:
    /// The address comes with the map. The user's token goes to servers of the product only, and over secure
    /// connections, except to this very machine.
    static bool MayAsk(const std::string& address);

    BotService(std::string address, std::string token)
        : address_(std::move(address)), token_(std::move(token)) {}

    struct Reply {
        bool isSuccess = false;
        engine::Json json;
        /// Of the service's own errors; "" for others.
        std::string Code() const { return std::string(json["code"].Text()); }
    };
    /// What can't be reached is asked once more. `body` has nothing but what this question needs.
    engine::RoutineOf<Reply> Ask(std::string method, std::string route, engine::Json body) const;

    /// The first words. They are the fixed menu that the service itself has given.
    engine::RoutineOf<Reply> Begin(engine::Json attributes) const;
    engine::RoutineOf<Reply> Say(engine::Json text, engine::Json attributes) const;
    /// Forgets the conversation.
    engine::RoutineOf<Reply> Forget() const;

private:
    engine::RoutineOf<Reply> Send(std::string type, engine::Json text,
                                  engine::Json attributes) const;

    std::string address_;
    std::string token_;
};

}  // namespace QuveloWorld
