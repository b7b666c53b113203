#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"

/// The shell's contents module: it keeps the catalogue and knows what of it is loaded.
class NativeProxyContents {
public:
    /// Whether the shell has yet to load it.
    static bool IsNullContent(std::string_view id);
    /// "" for an unknown one.
    static std::string FindContentJson(std::string_view id);

    // Later, all in one answer.

    static engine::Answer<std::string> FindContentsJson(const std::vector<std::string>& ids);
    /// The order is a `QuveloContentOrder`.
    static engine::Answer<std::string> FindKeywordContentsJson(
        const std::vector<std::string>& keywords, bool isMale, bool withPurchase, int32_t order,
        bool containCreator, bool isOrCompare);
    static engine::Answer<std::string> FindKeywordContentsJson(const std::string& keyword,
                                                               bool containCreator);
    /// The avatar with what the shell has put back; "" or "null" for none.
    static engine::Answer<std::string> GetMetaWithRestoreProperties(const std::string& metadata);
};
