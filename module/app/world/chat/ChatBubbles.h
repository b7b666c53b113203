#pragma once

#include <map>
#include <string>

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"
#include "module/app/world/chat/NameTags.h"

namespace QuveloWorld {

/// What somebody has just said. It goes by itself.
class ChatBubble : public AboveName {
public:
    engine::Ref<engine::Label> text;
    engine::Ref<QuveloUIAnimation> appearance;

    void Say(const std::string& message);
    void Hush();

    void OnLateFrame() override;

private:
    double until_ = 0;
    bool isSaying_ = false;
};

/// Shows what is said in the room over the heads of who says it, and tells the room's log.
class ChatBubbles : public PlayerFeature {
public:
    void Init() override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    void OnChat(const std::string& user, const std::string& message);

    std::map<std::string, engine::Ref<ChatBubble>> bubbles_;
};

}  // namespace QuveloWorld
