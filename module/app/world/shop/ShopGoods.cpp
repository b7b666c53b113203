/*
 * Sorts what the service sells onto the shop's shelves and remembers which news the user has seen.
 * Load asks for three keywords and rebuilds the shelves from the answers, joining items with the
 * master tables, while gestures and poses come from the service alone. Get and Find read those
 * shelves. HasNews and SetSeen compare start dates with a mark kept on the device for each tab.
 */
#include "module/app/world/shop/ShopGoods.h"

#include <algorithm>
#include <map>

#include "engine/base/Text.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/master-data/Fishing.h"
#include "module/app/world/item/SearchForUser.h"

namespace QuveloWorld {

using engine::Text;
using Contents = std::vector<QuveloContent>;

namespace {

const engine::HeldKey seenVersion("WORLD.SHOP.VERSION.{0}");
// The tab's number is part of the stored key, so a new order of Tab would mix up the marks that
// devices already hold.
engine::Key VersionKey(ShopGoods::Tab tab) { return seenVersion.Of(std::to_string(int(tab))); }

bool IsOfType(const MasterData::ShopRow& row, std::string_view type) {
    return Text::Equal(row.item_type, type, engine::LetterCase::Any);
}

}  // namespace

bool WorldShopData::IsVehicle() const { return shop && IsOfType(*shop, "vehicle"); }

std::string WorldShopData::Name() const { return info ? info->GetName() : content.title; }

bool WorldShopData::CanBuy() const {
    return !ShopGoods::IsSoldOnce(content.id) ||
           QuveloAccountUser::GetItemQuantity(content.id) <= 0;
}

// The shop's table decides first, and there just vehicles are sold once. What it lacks may be
// tackle, which can be bought again if it stacks. Gestures and poses are in neither table and
// count as sold once, as does everything outside the shop's table while the fishing table isn't
// loaded.
bool ShopGoods::IsSoldOnce(const std::string& contentId) {
    if (auto goods = MasterData::Shop::Get(contentId)) return IsOfType(*goods, "vehicle");
    if (!MasterData::FishingItem::IsLoaded()) return true;
    auto tackle = MasterData::FishingItem::Get(contentId);
    return !tackle || !tackle->stackable;
}

engine::Routine ShopGoods::Load() {
    constexpr const char* keywords[] = {"worlditem", "worldgesture", "worldpose"};
    std::vector<engine::Answer<Contents>> searches;
    for (const char* keyword : keywords) searches.push_back(SearchForUser(keyword));
    std::array<Contents, std::size(keywords)> found;
    arrival_ = Arrival::HasCome;
    for (size_t i = 0; i < searches.size(); ++i) {
        auto answer = co_await searches[i];
        // One failed search marks the whole load as failed, yet leaves just its own shelf without
        // goods.
        if (!answer) arrival_ = Arrival::HasFailed;
        found[i] = answer.ValueOr({});
    }
    // The old shelves stay readable until the last answer is there. Pointers from Find end here.
    tabs_ = {};
    AddItems(found[0]);
    AddGestures(found[1], Gestures);
    AddGestures(found[2], Poses);
    lastStart_ = 0;
    for (const Contents& contents : found) {
        for (const QuveloContent& content : contents) {
            lastStart_ = std::max(lastStart_, content.startDate);
        }
    }
}

// Goods need a content that is neither expired nor locked, a shop row and an item row. They follow
// the order of the shop's table, and a recommended vehicle lies on two shelves.
void ShopGoods::AddItems(const Contents& contents) {
    std::map<std::string, const QuveloContent*> known;
    for (const QuveloContent& content : contents) {
        // The map points into `contents`; of two usable contents with one id the later one counts.
        if (!content.isExpired && !content.isLock) known[content.id] = &content;
    }
    for (const auto& shop : MasterData::Shop::All()) {
        auto content = known.find(shop->key);
        auto info = MasterData::Item::Get(shop->key);
        if (content == known.end() || !info) continue;
        auto add = [&](Tab tab) { tabs_[tab].push_back({*content->second, info, shop, int(tab)}); };
        if (shop->recommend > 0) add(Recommended);
        if (IsOfType(*shop, "vehicle")) add(Vehicles);
        if (IsOfType(*shop, "item")) add(Items);
    }
    std::ranges::stable_sort(tabs_[Recommended], {},
                             [](const WorldShopData& each) { return each.shop->recommend; });
}

void ShopGoods::AddGestures(const Contents& contents, Tab tab) {
    for (const QuveloContent& content : contents) {
        // What has no price isn't sold, and so is left out.
        bool isSold = content.price > 0 && !content.isLock && content.IsVisible();
        if (isSold) tabs_[tab].push_back({content, nullptr, nullptr, int(tab)});
    }
}

std::vector<WorldShopData> ShopGoods::Get(Tab tab, QuveloContentOrder order) const {
    std::vector<WorldShopData> goods = tabs_[tab];
    if (tab == Recommended) return goods;
    auto isBefore = [order](const WorldShopData& a, const WorldShopData& b) {
        const QuveloContent& first = a.content;
        const QuveloContent& second = b.content;
        if (order == QuveloContentOrder::HighPrice) return first.price > second.price;
        if (order == QuveloContentOrder::LowPrice) return first.price < second.price;
        return first.startDate > second.startDate;
    };
    std::ranges::stable_sort(goods, isBefore);
    return goods;
}

// Goes on after a match, so a recommended vehicle is found on the Vehicles shelf, with that tab's
// index.
const WorldShopData* ShopGoods::Find(const std::string& contentId) const {
    const WorldShopData* found = nullptr;
    for (const auto& goods : tabs_) {
        for (const WorldShopData& each : goods) {
            if (each.content.id == contentId) found = &each;
        }
    }
    return found;
}

bool ShopGoods::HasNews(Tab tab) const {
    // A mark that is missing or can't be read counts as 0.
    int64_t seen = Text::Read<int64_t>(NativePreference::GetString(VersionKey(tab))).value_or(0);
    return std::ranges::any_of(tabs_[tab], [seen](const WorldShopData& each) {
        return each.content.IsNew() && each.content.startDate > seen;
    });
}

void ShopGoods::SetSeen(Tab tab) const {
    // lastStart_ is the latest start of all three searches, so nothing on this shelf is newer than
    // the mark and HasNews turns false until a later load brings something.
    if (HasNews(tab)) NativePreference::SetString(VersionKey(tab), std::to_string(lastStart_));
}

}  // namespace QuveloWorld
