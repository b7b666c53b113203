/*
 * Gathers what the user may play from three searches, one for each kind, into one sorted list, and
 * lays the stored favourites over it. Load has to fill entries_ before the other methods find
 * anything there. The rank in an Entry is derived from favorites_, so MarkFavorites runs after
 * either of them changes. Get filters and reorders a copy and leaves the stored order alone.
 */
#include "module/app/world/gesture/GestureLists.h"

#include <algorithm>
#include <tuple>

#include "engine/base/Enum.h"
#include "engine/base/Text.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/item/SearchForUser.h"

ENGINE_ENUM(QuveloWorld::VIEW_OPTION, ALL, POSE, GREETING, DANCING, AFFIRMATION, DENIAL, ETC,
            POSE_ALL)

namespace QuveloWorld {

using VezeZurozu::Net::Utils;
using Entry = GestureLists::Entry;
using Kind = GestureLists::Kind;

namespace {

struct Source {
    std::string keyword;
    engine::HeldKey favorites;
};
/// By their kind.
const Source sources[] = {{"worldgesture", engine::HeldKey("FAVORITE_GESTURES_KEY")},
                          {"worldpose", engine::HeldKey("FAVORITE_POSE_KEY")},
                          {"worldselfie", engine::HeldKey("FAVORITE_SELFIEPOSE_KEY")}};

struct Filter {
    VIEW_OPTION option;
    const char* keyword;
};
constexpr Filter filters[] = {
    {VIEW_OPTION::POSE, "gesture_pose"},       {VIEW_OPTION::GREETING, "gesture_greeting"},
    {VIEW_OPTION::DANCING, "gesture_dancing"}, {VIEW_OPTION::AFFIRMATION, "gesture_affirmation"},
    {VIEW_OPTION::DENIAL, "gesture_denial"},   {VIEW_OPTION::ETC, "gesture_etc"},
    {VIEW_OPTION::POSE_ALL, "worldpose"}};

bool Passes(const QuveloContent& content, VIEW_OPTION option) {
    if (option == VIEW_OPTION::ALL) return true;
    const Filter* filter = std::ranges::find(filters, option, &Filter::option);
    // An option without a row in the table lets nothing pass.
    return filter != std::end(filters) && std::ranges::count(content.keywords, filter->keyword) > 0;
}

bool MayPlay(const QuveloContent& content) {
    // The end date is looked at only for what is free; what the user has passes by hasItem. A lock
    // or being invisible rules out both.
    bool isFree = content.price == 0 && !content.IsDateExpired();
    return (content.hasItem() || isFree) && !content.isLock && content.IsVisible();
}

bool IsBefore(const Entry& a, const Entry& b) {
    const QuveloContent& first = a.content;
    const QuveloContent& second = b.content;
    if (first.startDate != second.startDate) return first.startDate > second.startDate;
    if (first.price != second.price) return first.price > second.price;
    return engine::Text::Before(first.title, second.title);
}

}  // namespace

engine::Routine GestureLists::Load() {
    std::vector<engine::Answer<std::vector<QuveloContent>>> searches;
    // All three are asked for before the first is awaited, so their waits overlap.
    for (const Source& source : sources) searches.push_back(SearchForUser(source.keyword));
    std::vector<Entry> entries;
    arrival_ = Arrival::Waits;
    auto arrival = Arrival::HasCome;
    // The number is the index into searches, sources and favorites_ and is also cast to Kind, so
    // all of them must keep the order Gesture, Pose, Selfie.
    for (size_t kind = 0; kind < kinds; ++kind) {
        auto found = co_await searches[kind];
        // One failed search marks the whole load as failed, but what the others found is still
        // taken. If only the poses fail, gestures and selfies are listed and HowFar tells of the
        // failure.
        if (!found) arrival = Arrival::HasFailed;
        if (!found) continue;
        for (const QuveloContent& content : *found) {
            if (MayPlay(content)) entries.push_back({content, Kind(kind)});
        }
    }
    std::ranges::stable_sort(entries, IsBefore);
    entries_ = std::move(entries);
    arrival_ = arrival;
    for (size_t kind = 0; kind < kinds; ++kind) {
        favorites_[kind] = Utils::GetFavoriteData(sources[kind].favorites);
    }
    MarkFavorites();
}

void GestureLists::MarkFavorites() {
    for (Entry& entry : entries_) {
        const auto& ids = favorites_[size_t(entry.kind)];
        auto found = std::ranges::find(ids, entry.content.id);
        // Those of poses come before those of gestures.
        size_t first = entry.kind == Kind::Pose ? favorites_[0].size() + 1 : 1;
        // With gestures {a, b} and poses {p}, a gets 1, b gets 2 and p gets 3. An id that isn't in
        // entries_ still takes up its number, which leaves a gap but keeps the order.
        entry.favorite = found == ids.end() ? 0 : first + size_t(found - ids.begin());
    }
}

std::vector<Entry> GestureLists::Get(bool isSelfie, VIEW_OPTION option) const {
    std::vector<Entry> seen;
    std::ranges::copy_if(entries_, std::back_inserter(seen), [=](const Entry& entry) {
        return (entry.kind == Kind::Selfie) == isSelfie && Passes(entry.content, option);
    });
    // Promotion decides first, then the rank, both from high to low. Entries that are equal in
    // both, such as all with rank 0, keep the order of entries_ because the sort is stable.
    std::ranges::stable_sort(seen, std::greater(), [](const Entry& entry) {
        return std::tuple(entry.content.isPromotion, entry.favorite);
    });
    return seen;
}

const Entry* GestureLists::Find(const std::string& id) const {
    auto found =
        std::ranges::find(entries_, id, [](const Entry& entry) { return entry.content.id; });
    return found == entries_.end() ? nullptr : &*found;
}

bool GestureLists::CheckHasItem(const QuveloContent& content) {
    return !content.path.empty() && (content.price == 0 || content.hasItem());
}

bool GestureLists::SetFavorite(const std::string& id, bool isFavorite) {
    const Entry* entry = Find(id);
    // An unknown id, or one that already is as wished, counts as done and nothing is stored.
    if (!entry || (entry->favorite > 0) == isFavorite) return true;
    bool isSelfie = entry->kind == Kind::Selfie;
    auto isBeside = [=](const Entry& other) {
        return other.favorite > 0 && (other.kind == Kind::Selfie) == isSelfie;
    };
    // Gestures and poses share one limit and selfies have their own. Only loaded entries are
    // counted, so favourites that the catalogue lacks at present take no room, and a stored list
    // can grow beyond ten.
    if (isFavorite && size_t(std::ranges::count_if(entries_, isBeside)) >= mostFavorites)
        return false;
    auto& ids = favorites_[size_t(entry->kind)];
    if (isFavorite) {
        ids.push_back(id);
    } else {
        std::erase(ids, id);
    }
    Utils::SetFavoriteData(sources[size_t(entry->kind)].favorites, ids);
    // Taking out an id moves the later ones down by one, so all ranks are worked out again.
    MarkFavorites();
    return true;
}

}  // namespace QuveloWorld
