/*
 * Keeps a shared table from keywords to the words shown for them, filled once from the catalogue's
 * document and read by Get.
 */
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"

#include <unordered_map>

#include "engine/base/Text.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"

namespace {

struct State {
    /// By the keyword in small letters.
    std::unordered_map<std::string, std::string> words;
    bool isInitialized = false;
};
engine::Global<State> state;

}  // namespace

bool QuveloKeywords::IsInitialized() { return state->isInitialized; }

engine::Routine QuveloKeywords::Initialize() {
    if (IsInitialized()) co_return;
    const engine::Json& document = co_await QuveloContentVersions::KeywordsRequest();
    for (auto [keyword, word] : document["json"].Members()) {
        // Small letters here and in Get let "Red" and "RED" meet in one entry. Values that aren't
        // text are passed over.
        if (word.IsText()) state->words[engine::Text::Lower(keyword)] = word.Text();
    }
    // A document that is no object leaves this false, so a later Initialize tries again.
    state->isInitialized = document.IsObject();
}

std::string QuveloKeywords::Get(std::string_view keyword) {
    auto found = state->words.find(engine::Text::Lower(keyword));
    return found == state->words.end() ? std::string(keyword) : found->second;
}
