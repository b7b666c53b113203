#pragma once

#include <array>
#include <memory>
#include <vector>

#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomFeature.h"

namespace VezeZurozu::Net {

/// Keeps what is said and what happens in the room, as long as the user is there.
class ChatLog : public RoomFeature, public IChatLog {
public:
    struct Entry : ChatLogLine {
        /// Of its row on the wide screen and on the upright one; -1 until it was measured.
        std::array<float, 2> heights{-1, -1};
    };
    using Line = std::shared_ptr<Entry>;

    void AddMessage(ChatLogLine line) override;
    /// Only what others have said, and only once.
    void Report(const Line& line);
    const std::vector<Line>& Lines() const { return lines_; }
    /// Lines have come or gone.
    engine::Event<> changed;

    void Init() override;

private:
    std::vector<Line> lines_;
};

}  // namespace VezeZurozu::Net
