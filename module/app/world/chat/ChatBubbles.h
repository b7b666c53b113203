#pragma once

#include <map>
#include <string>

#include "module/app/room-common/OverHeads.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Shows what is said in the room over the heads of who says it, and tells the room's log.
class ChatBubbles : public PlayerFeature {
public:
    void Init() override;
    void OnPlayerReset(PlayerInfo& player) override;
    void OnLateFrame() override { PlaceOwn(); }

private:
    void OnChat(const std::string& user, const std::string& message);
    void PlaceOwn() const;

    std::map<std::string, engine::Ref<ChatBubble>> bubbles_;
};

}  // namespace QuveloWorld
