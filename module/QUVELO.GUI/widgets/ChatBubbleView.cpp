/*
 * Writes a message into a label and switches its object on and off. `Show` and `Hide` record
 * whether there is a message, and `SetVisible` combines that with its own flag, so it can't bring
 * back a hidden one.
 */
#include "module/QUVELO.GUI/widgets/ChatBubbleView.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(VezeZurozu::Net::ChatBubbleView, "VezeZurozu.Net.ChatBubbleView", messageText)

namespace VezeZurozu::Net {

void ChatBubbleView::SetVisible(bool visible) {
    visible_ = visible;
    Object().SetActive(visible_ && isActive_);
}

void ChatBubbleView::SetMessage(const std::string& text) { messageText->text = text; }

void ChatBubbleView::Show(const std::string& text) {
    SetMessage(text);
    isActive_ = true;
    Object().SetActive(true);
}

void ChatBubbleView::Hide() {
    isActive_ = false;
    Object().SetActive(false);
}

}  // namespace VezeZurozu::Net
