/*
 * Stacks statuses so that ending one uncovers the one below; a returned reference into the stack
 * holds only until the next change.
 */
#include "module/app/world-protocol/OnlineStatus.h"

const std::string& OnlineStatus::Set(std::string text) {
    if (!text.empty()) {
        texts_.push_back(std::move(text));
    } else if (!texts_.empty()) {
        texts_.pop_back();
    }
    return Current();
}

const std::string& OnlineStatus::Current() const {
    static const std::string none;
    return texts_.empty() ? none : texts_.back();
}
