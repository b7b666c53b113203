#pragma once

#include <memory>
#include <string>
#include <vector>

#include "module/app/room-common/People.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// What two say in their private talk, as long as that lasts. It comes through the room's chat.
class PrivateChat : public WorldFeature {
public:
    struct Message {
        /// "" for news.
        std::string userId;
        std::string message;
        /// The clock's hours and minutes when it came.
        std::string ReceivedTime;
        bool isOwn = false;
        bool reported = false;
    };
    using Line = std::shared_ptr<Message>;

    const std::vector<Line>& Lines() const { return lines_; }
    engine::Event<> changed;

    /// News of the talk, such as what the dice show.
    void AddNews(const std::string& text) { Add({.message = text}); }
    void Add(Message message);
    /// Only what the partner has said, and only once.
    void Report(const Line& line);

    void Init() override;

private:
    void OnChat(const std::string& user, const std::string& message);

    std::vector<Line> lines_;
};

}  // namespace QuveloWorld
