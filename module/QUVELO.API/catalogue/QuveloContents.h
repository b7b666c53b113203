#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"

enum class QuveloContentOrder : uint8_t { New, My, HighPrice, LowPrice };

/// The catalogue's things as the shell knows them. It keeps none of them: who needs one again keeps it.
class QuveloContents {
public:
    int64_t characterShopLastStartDate = 0;
    std::vector<QuveloContent> contents;

    /// Asks the shell; null for an unknown one.
    static std::shared_ptr<const QuveloContent> FindContent(std::string_view id);
    /// Whether the shell has yet to load it.
    static bool IsNullContent(std::string_view id);
    static std::vector<std::string> GetNullContentIds(const std::vector<std::string>& ids);
    /// An answer of the shell or the service, without what has no id. Empty for "" and, with an error in the log,
    /// for what can't be read.
    static QuveloContents Parse(std::string_view json);

    /// Notices that things refer to, by their ids.
    using PopupMap = std::unordered_map<std::string, std::shared_ptr<const MessageBoxContent>>;
    static PopupMap& popupMap();
    static void ResolvePopup(QuveloContent& content);

    /// From now on descriptions find their contents here.
    static void Install();
};

/// Looks in the shell's catalogue; what isn't loaded yet comes later.
class QuveloContentsExtention {
public:
    template <typename T>
    using Answer = engine::Answer<T>;

    /// An error for an unknown one.
    static Answer<QuveloContent> FindContentAsync(std::string id);
    /// First those that are there, in the order of the ids, then the others in the shell's.
    static Answer<std::vector<QuveloContent>> FindContentAsync(std::vector<std::string> ids);
    /// The same behind the loading overlay.
    static engine::RoutineOf<std::vector<QuveloContent>> FindContentCoroutine(
        std::vector<std::string> ids);

    struct Search {
        std::vector<std::string> keywords;
        bool isMale = false;
        bool withPurchase = false;
        QuveloContentOrder order = QuveloContentOrder::New;
        bool containCreator = false;
        /// One of the keywords will do.
        bool isOrCompare = true;
    };
    static Answer<std::vector<QuveloContent>> SearchContentsAsync(const Search& search);
    static Answer<std::vector<QuveloContent>> SearchContentsAsync(const std::string& keyword,
                                                                  bool containCreator);
};
