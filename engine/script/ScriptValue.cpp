/*
 * Words the error for a value of the wrong kind, and fills a class's list of members on first use.
 */
#include "engine/script/ScriptValue.h"

#include <stdexcept>

#include "engine/script/ScriptClass.h"

namespace engine {

void ScriptValue::ThrowKind(size_t wanted) const {
    // In the order of `Content`, whose index picks the name: 2 is a double, "a number".
    static constexpr const char* kinds[] = {"nothing",   "true or false", "a number",  "a text",
                                            "a Vector2", "a vector",      "a Vector4", "a rotation",
                                            "an object", "a function",    "a list"};
    throw std::invalid_argument(std::string(kinds[wanted]) + " is expected, not " +
                                kinds[content_.index()]);
}

const std::vector<ScriptClass::Member>& ScriptClass::Members() const {
    if (!filled_) {
        // Filled apart, so if `fill_` throws, `members_` stays empty and the next call tries
        // again.
        ScriptClass list(name_, nullptr);
        fill_(list);
        members_ = std::move(list.members_);
        filled_ = true;
    }
    return members_;
}

}  // namespace engine
