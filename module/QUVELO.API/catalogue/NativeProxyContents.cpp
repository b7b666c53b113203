/*
 * Puts questions about the catalogue to the shell over one bridge. IsNullContent and
 * FindContentJson take their answer at once, while the others go through AskShell and return an
 * Answer to wait for. Both keyword searches send the owned ids along as their last value.
 */
#include "module/QUVELO.API/catalogue/NativeProxyContents.h"

#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"

namespace {

const Plugins::NativeRenderer::NativeProxy bridge("contents.NativeProxyContents");

// The third name stays the same whatever the method, so the searches here differ only in method
// and values.
engine::Answer<std::string> Ask(const std::string& method, std::vector<engine::ShellValue> values) {
    return AskShell(bridge, method, "onFindContentsJson", std::move(values));
}

// Without ids from the inventory this is an empty value, not an empty list, which would say that
// nothing is owned.
engine::ShellValue OwnedIds() {
    auto ids = QuveloInventory::Now().ids();
    return ids ? engine::ShellValue(std::move(*ids)) : engine::ShellValue();
}

}  // namespace

bool NativeProxyContents::IsNullContent(std::string_view id) {
    engine::ShellValue answer = bridge.Call("isNullContent", id);
    // A null answer gives false, just like an answer of false; the check comes first so that null
    // is never converted.
    return !answer.IsNull() && answer.To<bool>();
}
std::string NativeProxyContents::FindContentJson(std::string_view id) {
    return bridge.Call("findContentJson", id).To<std::string>();
}

engine::Answer<std::string> NativeProxyContents::FindContentsJson(
    const std::vector<std::string>& ids) {
    return Ask("onFindContentsJson", {ids});
}
engine::Answer<std::string> NativeProxyContents::FindKeywordContentsJson(
    const std::vector<std::string>& keywords, bool isMale, bool withPurchase, int32_t order,
    bool containCreator, bool isOrCompare) {
    return Ask("onFindKeywordContentsJson",
               {keywords, isMale, withPurchase, order, containCreator, isOrCompare, OwnedIds()});
}
engine::Answer<std::string> NativeProxyContents::FindKeywordContentsJson(const std::string& keyword,
                                                                         bool containCreator) {
    return Ask("onFindKeywordContentsJson", {keyword, containCreator, OwnedIds()});
}
engine::Answer<std::string> NativeProxyContents::GetMetaWithRestoreProperties(
    const std::string& metadata) {
    return AskShell(bridge, "getCharacterMetaWithRestoreProperties",
                    "onGetMetaWithRestoreProperties", {metadata});
}
