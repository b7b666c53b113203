/*
 * Compiles an expression with ICU once and shares the result, unchangeable, between the pattern
 * and its matches. A search makes a matcher of its own, so that searches share no state that
 * changes, and copies the groups out, so that a match outlives the text. Texts are read as UTF-8
 * in place, which makes ICU count in bytes.
 */
#include "engine/base/Pattern.h"

#include <unicode/regex.h>

namespace engine {

namespace {

/// In 10,000 steps, which take some 0.2 ms. The work is limited, not the time: a busy machine or a slow phone must not
/// refuse what others take. A comment of 8 MB needs 2,400.
constexpr int32_t mostWork = 5000;

// Holds a pointer into the text and no copy, so the text must outlive it. Not copyable, as two
// would close the same UText.
struct View {
    explicit View(std::string_view text) {
        UErrorCode error = U_ZERO_ERROR;
        utext_openUTF8(&value, text.data(), int64_t(text.size()), &error);
    }
    View(const View&) = delete;
    ~View() { utext_close(&value); }
    UText value = UTEXT_INITIALIZER;
};

}  // namespace

struct Pattern::Compiled {
    std::unique_ptr<icu::RegexPattern> pattern;
};

Pattern::Pattern(std::string_view expression, LetterCase letters) {
    View view(expression);
    UParseError place;
    UErrorCode error = U_ZERO_ERROR;
    uint32_t flags = letters == LetterCase::Any ? UREGEX_CASE_INSENSITIVE : 0;
    Compiled compiled{std::unique_ptr<icu::RegexPattern>(
        icu::RegexPattern::compile(&view.value, flags, place, error))};
    if (U_FAILURE(error)) {
        throw std::invalid_argument("\"" + std::string(expression) +
                                    "\" is no pattern: " + u_errorName(error));
    }
    compiled_ = std::make_shared<const Compiled>(std::move(compiled));
}

std::optional<Pattern::Match> Pattern::Find(std::string_view text, size_t from) const {
    // A start at the very end is allowed: an empty match can still begin there.
    if (from > text.size()) return std::nullopt;
    View view(text);
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<icu::RegexMatcher> matcher(compiled_->pattern->matcher(error));
    matcher->reset(&view.value);
    // Zero means no limit at all, which leaves the limit on steps to stop a runaway search.
    matcher->setStackLimit(0, error);  // long comments need more than the usual limit
    matcher->setTimeLimit(mostWork, error);
    bool found = matcher->find(int64_t(from), error);
    if (error == U_REGEX_TIME_OUT) {
        throw PatternTimeout("a search in " + std::to_string(text.size()) +
                             " bytes took too many steps");
    }
    if (!found || U_FAILURE(error)) return std::nullopt;

    Match match;
    match.pattern_ = compiled_;
    match.start_ = size_t(matcher->start64(error));
    // Group 0 is the whole match and isn't in groupCount, hence <=.
    for (int32_t group = 0; group <= matcher->groupCount(); ++group) {
        int64_t start = matcher->start64(group, error);
        int64_t end = matcher->end64(group, error);
        // ICU gives -1 for a group that took no part.
        match.groups_.emplace_back(start < 0 ? ""
                                             : text.substr(size_t(start), size_t(end - start)));
    }
    return match;
}

const std::string& Pattern::Match::Group(std::string_view name) const {
    UErrorCode error = U_ZERO_ERROR;
    int32_t number =
        pattern_->pattern->groupNumberFromName(name.data(), int32_t(name.size()), error);
    if (U_FAILURE(error)) throw std::invalid_argument("no group is called " + std::string(name));
    return groups_[size_t(number)];
}

}  // namespace engine
