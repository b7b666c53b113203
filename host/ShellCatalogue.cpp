/*
 * Answers the module's shell calls from a catalogue file. The constructor loads it, turns relative
 * days into dates and registers a handler for each call. Lookups for lists build a test from the
 * call's values and hand it to Answer, which filters the entries at once and tells the listener,
 * the last value, from a thread. The handlers keep a pointer to this object, so it must outlive
 * the calls.
 */
#include "host/ShellCatalogue.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "host/FriendlyPhone.h"

using engine::Json;
using engine::ShellKind;
using engine::ShellValue;

namespace {

using Texts = std::vector<std::string>;

bool Has(const Texts& texts, std::string_view text) {
    return std::ranges::find(texts, text) != texts.end();
}

const Json& KeywordsOf(const Json& entry) {
    return entry.Has("keywords") ? entry["keywords"] : entry["content"]["keywords"];
}

/// The first value says what is wanted: keywords, or one; without a text everything is. Of several, one will do unless the
/// sixth value is false.
std::function<bool(const Json&)> WithKeywords(std::span<const ShellValue> values) {
    // Any other kind of value leaves this empty, and then every entry passes.
    Texts wanted;
    if (values[0].Kind() == ShellKind::Texts) wanted = values[0].To<Texts>();
    if (values[0].Kind() == ShellKind::Text) wanted = {values[0].To<std::string>()};
    constexpr size_t orCompare = 5;
    // If hair and short are wanted, an entry with hair alone passes, but not when the sixth value
    // is false.
    bool needsAll = values.size() > orCompare && values[orCompare].Kind() == ShellKind::Bool &&
                    !values[orCompare].To<bool>();
    return [wanted, needsAll](const Json& entry) {
        Texts own;
        for (const Json& keyword : KeywordsOf(entry)) own.emplace_back(keyword.Text());
        auto isOwn = [&own](const std::string& keyword) { return Has(own, keyword); };
        return needsAll ? std::ranges::all_of(wanted, isOwn)
                        : wanted.empty() || std::ranges::any_of(wanted, isOwn);
    };
}
// Used as a filter, it yields entries in the catalogue's order, not that of the ids, and unknown
// ids add nothing.
std::function<bool(const Json&)> WithIds(const ShellValue& ids) {
    return
        [wanted = ids.To<Texts>()](const Json& entry) { return Has(wanted, entry["id"].Text()); };
}

/// A thing's `days` tell since when it is sold and, maybe, until when, from now on: [-1, 4].
Json WithDates(const Json& entry) {
    Json dated = entry;
    const char* dates[] = {"startDate", "endDate"};
    for (size_t i = 0; i < std::min(entry["days"].Size(), std::size(dates)); ++i) {
        constexpr int64_t day = 24LL * 60 * 60 * 1000;
        // With [-1, 4] the start is 86,400,000 ms before now and the end 345,600,000 ms after. A
        // single number sets the start alone; those after the second are ignored.
        dated.Set(dates[i], engine::Time::UtcMs() + entry["days"][i].AsInt() * day);
    }
    return dated;
}

}  // namespace

ShellCatalogue::ShellCatalogue(engine::ShellRecord& shell, const std::filesystem::path& file)
    : catalogue_(Json::Parse(engine::Files::ReadText(file).ValueOr("")).ValueOr({})) {
    Json dated = Json::List();
    for (const Json& entry : catalogue_["contents"]) dated.Add(WithDates(entry));
    catalogue_.Set("contents", std::move(dated));
    const std::string contents = "contents.NativeProxyContents.";
    shell.Answer(contents + "isNullContent", false);
    // Answered within the call itself: the first entry with that id as text, or an empty text.
    shell.Answer(contents + "findContentJson", [this](Values values) -> ShellValue {
        for (const Json& entry : catalogue_["contents"]) {
            if (entry["id"].Text() == values[0].To<std::string>()) return entry.Write();
        }
        return "";
    });
    shell.Answer(contents + "onFindContentsJson", [this](Values values) {
        Answer(values, "onFindContentsJson", catalogue_["contents"], WithIds(values[0]));
        return ShellValue();
    });
    // The listener hears of it by the same method as for a lookup by ids.
    shell.Answer(contents + "onFindKeywordContentsJson", [this](Values values) {
        Answer(values, "onFindContentsJson", catalogue_["contents"], WithKeywords(values));
        return ShellValue();
    });
    shell.Answer(contents + "getCharacterMetaWithRestoreProperties", [](Values values) {
        AnswerListener(values, "onGetMetaWithRestoreProperties", {values[0]});
        return ShellValue();
    });
    const std::string booths = "onFindBoothContentsJson";
    shell.Answer("booths.NativeProxyBooths." + booths, [this, booths](Values values) {
        // Here a list of texts means ids, while the keyword lookup above takes one as keywords.
        bool byId = values[0].Kind() == ShellKind::Texts;
        Answer(values, booths, catalogue_["booths"],
               byId ? WithIds(values[0]) : WithKeywords(values));
        return ShellValue();
    });
}

void ShellCatalogue::Answer(Values values, const std::string& method, const Json& entries,
                            const Test& test) {
    Json found = Json::List();
    for (const Json& entry : entries) {
        if (test(entry)) found.Add(entry);
    }
    // Written before the thread starts, which then holds copies alone and needs neither the
    // entries nor the call's values.
    std::string text = Json::Object().Set("contents", std::move(found)).Write();
    // Assigning joins the earlier thread, so this call blocks until the answer before it is
    // delivered.
    answering_ = std::jthread([listener = values.back(), method, text] {
        try {
            AnswerListener({&listener, 1}, method, {text});
        } catch (const engine::ShellError&) {
            // The module has quit.
        }
    });
}
