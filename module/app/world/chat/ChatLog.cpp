#include "module/app/world/chat/ChatLog.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::ChatLog, "QuveloWorld.ChatLog")

namespace QuveloWorld {

void ChatLog::AddMessage(WorldChatLog line) {
    lines_.push_back(std::make_shared<Entry>(Entry{std::move(line)}));
    changed.Raise();
}

}  // namespace QuveloWorld
