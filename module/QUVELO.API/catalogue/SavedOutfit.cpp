/*
 * Turns a saved outfit's ids into contents through one coroutine, which ends in an error when the
 * lookup fails, an id can't be had or nothing is left.
 */
#include "module/QUVELO.API/catalogue/SavedOutfit.h"

#include <algorithm>

#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"

namespace {

using Contents = std::vector<QuveloContent>;

engine::RoutineOf<engine::Result<Contents>> Find(std::vector<std::string> ids) {
    auto found = co_await QuveloContentsExtention::FindContentAsync(ids);
    if (!found) co_return found;
    for (const std::string& id : ids) {
        bool isThere = std::ranges::find(*found, id, &QuveloContent::id) != found->end();
        // A missing id is dropped silently unless IsNullContent also holds for it.
        if (!isThere && QuveloContents::IsNullContent(id))
            co_return engine::Error{"\"" + id + "\" can't be had now"};
    }
    if (found->empty()) co_return engine::Error{"nothing of the outfit is left"};
    co_return found;
}

}  // namespace

engine::Answer<Contents> FindOutfit(const QuveloCharacterCoordiDetail& outfit) {
    return AnswerOf(Find(outfit.items));
}
