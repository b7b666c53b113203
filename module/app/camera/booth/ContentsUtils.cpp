/*
 * Fetches contents and booths from the catalogue, drops what isn't valid, sorts the rest and keeps
 * each list under its key. The list methods all go through Find(), which asks the catalogue when
 * it has no list for the key. Looking up a single id asks directly; for a booth, the list of all
 * places serves as a second try.
 */
#include "module/app/camera/booth/ContentsUtils.h"

#include <algorithm>
#include <map>

#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"

using engine::RoutineOf;

namespace {

template <typename T>
using Things = std::vector<std::shared_ptr<const T>>;
template <typename T>
using Kept = engine::OfUser<std::map<std::string, Things<T>>>;
Kept<QuveloContent> keptContents;
Kept<QuveloBoothContent> keptBooths;

int64_t Begin(const QuveloContent& content) { return content.startDate; }
int64_t Begin(const QuveloBoothContent& booth) {
    // A booth without content counts as begun at 0, which puts it behind those with a later start.
    return booth.content ? booth.content->startDate : 0;
}

template <typename T>
Things<T> InOrder(std::vector<T> found) {
    using Mode = QuveloRuntimeSettings::RuntimeServiceMode;
    bool takesAll = QuveloRuntimeSettings::Active().runtimeMode == Mode::INHOUSE;
    Things<T> things;
    for (T& thing : found) {
        // Validity is judged once, when the answer arrives. A list that was kept is handed out
        // later without asking IsValid() again.
        if (takesAll || thing.IsValid())
            things.push_back(std::make_shared<const T>(std::move(thing)));
    }
    // The sort is stable, so things that begin at the same time stay in the catalogue's order.
    std::ranges::stable_sort(things, std::greater(), [](const auto& it) { return Begin(*it); });
    return things;
}

/// Only what was found is kept: what isn't there yet is asked for again.
template <typename T>
RoutineOf<Things<T>> Find(Kept<T>* kept, std::string key,
                          std::function<engine::Answer<std::vector<T>>()> ask) {
    // Key and question are taken by value, since this routine may wait and go on after its
    // caller's variables are gone. For the same reason the lambdas passed in capture by copy.
    if (auto known = (*kept)->find(key); known != (*kept)->end()) co_return known->second;
    // A failed answer becomes an empty list. As that isn't kept, the next call asks again.
    Things<T> things = InOrder((co_await ask()).ValueOr({}));
    if (!things.empty()) (**kept)[key] = things;
    co_return things;
}

// The same keyword may be asked for different places, so both go into the key: "party" with a
// places value of 1 becomes "party_1".
std::string KeyOf(const std::string& list, ContentsUtils::Places places) {
    return list + "_" + std::to_string(int(places));
}

}  // namespace

RoutineOf<ContentsUtils::Content> ContentsUtils::FindContent(std::string id) {
    auto found = co_await QuveloContentsExtention::FindContentAsync(id);
    co_return found ? std::make_shared<const QuveloContent>(std::move(*found)) : nullptr;
}

RoutineOf<std::vector<ContentsUtils::Content>> ContentsUtils::FindContents(std::string keyword) {
    return Find<QuveloContent>(&keptContents, keyword, [keyword] {
        return QuveloContentsExtention::SearchContentsAsync(keyword, true);
    });
}

void ContentsUtils::Replace(const Content& content) {
    // Swaps the content in place wherever its id is kept. The lists aren't sorted again, so it
    // keeps its position even if its start has changed, and lists already handed out are copies
    // that stay as they were.
    for (auto& [keyword, contents] : *keptContents)
        std::ranges::replace(contents, content->id, content,
                             [](const Content& each) { return each->id; });
}

RoutineOf<ContentsUtils::Booth> ContentsUtils::FindBoothContent(std::string id) {
    auto found = (co_await QuveloBoothsExtension::FindContentAsync(id)).ValueOr({});
    // A direct hit is returned without the check for validity. The list searched otherwise has
    // passed it, so there an invalid booth is found just in the INHOUSE mode.
    if (!found.empty())
        co_return std::make_shared<const QuveloBoothContent>(std::move(found.front()));
    for (const Booth& booth : co_await AllBoothContents(Places::All)) {
        if (booth->id == id) co_return booth;
    }
    co_return nullptr;
}

RoutineOf<std::vector<ContentsUtils::Booth>> ContentsUtils::FindBoothContents(std::string keyword,
                                                                              Places places) {
    return Find<QuveloBoothContent>(&keptBooths, KeyOf(keyword, places), [keyword, places] {
        return QuveloBoothsExtension::FindContentsAsync(keyword, places);
    });
}

RoutineOf<std::vector<ContentsUtils::Booth>> ContentsUtils::AllBoothContents(Places places) {
    return Find<QuveloBoothContent>(&keptBooths, KeyOf("AllBoothContents", places), [places] {
        return QuveloBoothsExtension::FindContentsAsync(places);
    });
}
