#pragma once

#include <array>
#include <memory>
#include <vector>

#include "module/app/room-common/People.h"
#include "module/app/world/chat/IChatLog.h"
#include "module/app/world/hub/WorldFeature.h"

namespace QuveloWorld {

/// Keeps what is said and what happens in the room, as long as the user is there.
class ChatLog : public WorldFeature, public IChatLog {
public:
    struct Entry : WorldChatLog {
        /// Of its row on the wide screen and on the upright one; -1 until it was measured.
        std::array<float, 2> heights{-1, -1};
    };
    using Line = std::shared_ptr<Entry>;

    void AddMessage(WorldChatLog line) override;
    /// Only what others have said, and only once.
    void Report(const Line& line);
    const std::vector<Line>& Lines() const { return lines_; }
    /// Lines have come or gone.
    engine::Event<> changed;

    void Init() override;

private:
    std::vector<Line> lines_;
};

}  // namespace QuveloWorld
