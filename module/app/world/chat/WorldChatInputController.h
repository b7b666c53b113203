#pragma once

#include <string>

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Behind the bar "ChatInput": opens the keyboard and tells the room what the user writes.
class WorldChatInputController : public WorldFeature {
public:
    void Init() override;

private:
    engine::Routine Write();
    void Send(const std::string& text);

    engine::RoutineHandle writing_;
    /// A line that didn't arrive stands there the next time.
    std::string unsent_;
};

}  // namespace QuveloWorld
