/*
 * Keeps the booths of the versioned document in one Catalogue and also asks the shell for booths.
 * Initialize starts Load, which parses the document in a job and passes it to Set, and Set swaps
 * in a whole new Catalogue. Find and Search hand out pointers that share ownership of the
 * catalogue, so a booth in use outlives a later Set. The answers to QuveloBoothsExtension go
 * straight to the asker and are not stored here.
 */
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/catalogue/ShellQuestion.h"

ENGINE_RECORD(QuveloBoothContents, contents, keywords)

namespace {

using Booth = QuveloBoothContents::Booth;
using Places = QuveloBoothContentVisibility;

/// The booths with their look-ups; the texts are the booths' own.
struct Catalogue {
    // The booths are moved in before the look-ups are built and must not change afterwards: the
    // maps hold addresses into the vector and views of its strings.
    explicit Catalogue(QuveloBoothContents read) : booths(std::move(read)) {
        for (const QuveloBoothContent& booth : booths.contents) {
            // Of two booths with one id the later wins. Empty ids are left out, so looking up ""
            // finds nothing.
            if (!booth.id.empty()) byId[booth.id] = &booth;
            if (!booth.title.empty()) byTitle[booth.title] = &booth;
            if (!booth.content) continue;
            for (const std::string& keyword : booth.content->keywords) {
                auto& listed = byKeyword[keyword];
                // Lists a booth once even if it repeats a keyword. With "cat", "dog", "cat" the
                // second "cat" finds this same booth at the back, because booths are added one
                // after another.
                if (listed.empty() || listed.back() != &booth) listed.push_back(&booth);
            }
        }
    }
    // A copy's maps would still point into the booths of the original.
    Catalogue(const Catalogue&) = delete;

    QuveloBoothContents booths;
    std::unordered_map<std::string_view, const QuveloBoothContent*> byId;
    std::unordered_map<std::string_view, const QuveloBoothContent*> byTitle;
    std::unordered_map<std::string_view, std::vector<const QuveloBoothContent*>> byKeyword;
};
using Shared = std::shared_ptr<const Catalogue>;

struct State {
    // Never null: it starts empty and Set only puts another catalogue in its place, so the finders
    // need no check.
    Shared catalogue = std::make_shared<const Catalogue>(QuveloBoothContents());
    bool isInitialized = false;
    std::optional<engine::RoutineHandle> loading;
};
engine::Global<State> state;

/// Keeps its catalogue alive.
Booth Hand(const QuveloBoothContent* booth) {
    // Points to the booth but shares ownership of the whole catalogue. The booth must therefore
    // come from the current catalogue, or the wrong one would be kept alive.
    return booth ? Booth(state->catalogue, booth) : nullptr;
}
Booth HandFrom(const std::unordered_map<std::string_view, const QuveloBoothContent*>& booths,
               std::string_view key) {
    auto found = booths.find(key);
    return found == booths.end() ? nullptr : Hand(found->second);
}

void ResolvePopups(QuveloBoothContents& read) {
    for (QuveloBoothContent& booth : read.contents) {
        if (booth.content) QuveloContents::ResolvePopup(*booth.content);
    }
}

engine::Routine Load() {
    co_await QuveloContentVersions::BoothsRequest();
    // Taken only after the wait above, then moved into the job, so that parsing doesn't depend on
    // the request.
    auto document = QuveloContentVersions::BoothsRequest().Release();
    if (!document) co_return;
    auto read = [document = std::move(document)] {
        return engine::FromJson<QuveloBoothContents>(*document);
    };
    // A failed job still reaches Set, with no booths. That counts as initialized, so Initialize
    // won't load again.
    QuveloBoothContents::Set((co_await engine::Jobs::Run(std::move(read))).ValueOr({}));
}

}  // namespace

bool QuveloBoothContents::IsInitialized() { return state->isInitialized; }

engine::Routine QuveloBoothContents::Initialize() {
    // The document may come later than somebody could wait for it.
    bool isMissing = state->loading && state->loading->Done() && !IsInitialized();
    // Callers that come during a load wait for the same one. A load that ended without a document
    // is replaced by a new one.
    if (!state->loading || isMissing) state->loading = engine::Dispatcher::Start(Load());
    co_await *state->loading;
}

void QuveloBoothContents::Set(QuveloBoothContents booths) {
    // Has to happen before the booths move into the catalogue, which is const from then on.
    ResolvePopups(booths);
    state->catalogue = std::make_shared<const Catalogue>(std::move(booths));
    state->isInitialized = true;
}

const std::vector<std::string>& QuveloBoothContents::Keywords() {
    return state->catalogue->booths.keywords;
}

// --- Finding ---------------------------------------------------------------------------------------

Booth QuveloBoothContents::Find(std::string_view id) {
    return HandFrom(state->catalogue->byId, id);
}
Booth QuveloBoothContents::FindWithCode(std::string_view code) {
    return HandFrom(state->catalogue->byTitle, code);
}

std::vector<Booth> QuveloBoothContents::AllContetns(Visibility places) {
    std::vector<Booth> found;
    for (const QuveloBoothContent& booth : state->catalogue->booths.contents) {
        if (booth.IsValid(places)) found.push_back(Hand(&booth));
    }
    return found;
}

std::vector<Booth> QuveloBoothContents::Search(std::string_view keyword, Visibility places) {
    std::vector<Booth> found;
    auto listed = state->catalogue->byKeyword.find(keyword);
    if (listed == state->catalogue->byKeyword.end()) return found;
    for (const QuveloBoothContent* booth : listed->second) {
        if (booth->IsValid(places)) found.push_back(Hand(booth));
    }
    return found;
}

std::vector<Booth> QuveloBoothContents::Search(const Filter& filter) {
    const std::vector<bool>& counts = filter.userCount;
    // True for an empty list too: with no false in it, the user count doesn't matter.
    bool takesAnyCount = std::ranges::find(counts, false) == counts.end();
    // Views of the filter's own strings, which is enough as they are used only during this call.
    std::unordered_set<std::string_view> wanted(filter.keywords.begin(), filter.keywords.end());
    auto fits = [&](const QuveloBoothContent& booth) {
        // Place 0 stands for one user and place 4 for five or more: a maxUserCount of 0 gives
        // place 0, and 7 gives place 4. A place beyond the end of the list is not wanted.
        auto place = size_t(std::clamp(booth.maxUserCount, 1, 5) - 1);
        if (!takesAnyCount && !(place < counts.size() && counts[place])) return false;
        // Each camera type of the booth must be allowed. A booth with 5 against a filter of 6
        // leaves 5 & ~6 = 1 and is refused; a booth without camera types passes.
        if ((int(booth.CameraType()) & ~int(filter.cameraTypes)) != 0) return false;
        // Booths without keywords are left out even when the filter names none.
        if (!booth.content || booth.content->keywords.empty()) return false;
        auto isWanted = [&](const std::string& keyword) { return wanted.contains(keyword); };
        // One wanted keyword is enough.
        if (!wanted.empty() && std::ranges::none_of(booth.content->keywords, isWanted))
            return false;
        return booth.IsValid(filter.places);
    };
    std::vector<Booth> found;
    for (const QuveloBoothContent& booth : state->catalogue->booths.contents) {
        if (fits(booth)) found.push_back(Hand(&booth));
    }
    return found;
}

// --- The shell's booths ----------------------------------------------------------------------------

namespace {

const Plugins::NativeRenderer::NativeProxy bridge("booths.NativeProxyBooths");

using Later = engine::RoutineOf<engine::Result<std::vector<QuveloBoothContent>>>;

// Both parameters are taken by value, since the routine goes on after Ask has returned and
// references could dangle.
Later Read(engine::Answer<std::string> answer, std::string id) {
    std::string text = (co_await answer).ValueOr("");
    // A failed answer has become "" above, so both cases warn, but only when one booth was asked
    // for by id.
    if (text.empty() && !id.empty()) engine::Log::Warning("Find Content Failed : " + id);
    auto read = co_await ReadRecordLater<QuveloBoothContents>(std::move(text));
    ResolvePopups(read);
    co_return std::move(read.contents);
}

/// All questions have one name.
QuveloBoothsExtension::Answer Ask(std::vector<engine::ShellValue> values, std::string id = {}) {
    // The values alone tell the questions apart: a list with one id, nothing, places, or a keyword
    // with places.
    const std::string method = "onFindBoothContentsJson";
    return AnswerOf(Read(AskShell(bridge, method, method, std::move(values)), std::move(id)));
}

}  // namespace

QuveloBoothsExtension::Answer QuveloBoothsExtension::FindContentAsync(const std::string& id) {
    // The id goes along twice: in a list for the shell, and by itself for the warning in Read.
    return Ask({std::vector{id}}, id);
}
QuveloBoothsExtension::Answer QuveloBoothsExtension::FindContentsAsync() { return Ask({}); }
QuveloBoothsExtension::Answer QuveloBoothsExtension::FindContentsAsync(Visibility places) {
    return Ask({places});
}
QuveloBoothsExtension::Answer QuveloBoothsExtension::FindContentsAsync(const std::string& keyword,
                                                                       Visibility places) {
    return Ask({keyword, places});
}
