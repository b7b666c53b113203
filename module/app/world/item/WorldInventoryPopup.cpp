/*
 * Shows the user's vehicles, items and fun actions by tab and acts on the one that is tapped. The
 * search fills `itemContents_`, `CurrentData` joins that with the master data and the favorites
 * into rows, and `Refresh` hands the rows to the list. Cells report back through `Popup()`, where
 * a tap fills a quick slot while those are edited, and otherwise uses the thing or leads to the
 * shop. `target_` has to be set before `OnStart` reads it.
 */
#include "module/app/world/item/WorldInventoryPopup.h"

#include <algorithm>
#include <functional>
#include <tuple>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Items.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/gesture/fun-action/FunActions.h"
#include "module/app/world/item/SearchForUser.h"
#include "module/app/world/item/Shortcut.h"
#include "module/app/world/item/WorldInventoryBanner.h"
#include "module/app/world/people/WorldUserProfilePopup.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/room/WorldPlayerRegistry.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_COMPONENT(QuveloWorld::WorldInventoryPopup, "QuveloWorld.WorldInventoryPopup", title, list,
                 tabs, banner)
ENGINE_COMPONENT(QuveloWorld::WorldInventoryCellView, "QuveloWorld.WorldInventoryCellView")

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;
using VezeZurozu::Net::Utils;
using TabType = WorldInventoryPopup::TabType;

namespace {

const engine::HeldKey favoriteKey("FAVORITE_ITEM_KEY");

// One match is enough, and letter case counts: "New" gives a badge, "new" doesn't.
bool HasBadge(const QuveloContent& content) {
    constexpr std::string_view badges[] = {"New", "Limit", "Event"};
    return std::ranges::any_of(content.keywords, [&badges](const std::string& keyword) {
        return std::ranges::count(badges, keyword) > 0;
    });
}

// The names stand in the order of `TabType`, so a new tab needs its name at the same place. `Max`
// is no tab and would read past the end.
std::string_view SlotCategory(TabType tab) {
    constexpr std::string_view names[] = {Shortcut::Vehicle, Shortcut::Item, Shortcut::FunAction};
    return names[size_t(tab)];
}

/// Things can be used on that one.
bool IsHere(const std::string& user) {
    const PlayerInfo* player = WorldPlayerRegistry::Get(user);
    return player && player->Plays();
}

}  // namespace

// An open card isn't enough: if its user doesn't play here, the answer is "", and things work on
// the user.
std::string WorldInventoryPopup::Receiver() {
    auto* card = FindActive<WorldUserProfilePopup>();
    return card && IsHere(card->targetUserId()) ? card->targetUserId() : "";
}

void WorldInventoryPopup::Toggle() {
    if (auto* open = FindActive<WorldInventoryPopup>()) return open->Close();
    // Taken down once, before the inventory exists. A card that is closed or opened later doesn't
    // change whom the things are for.
    std::string receiver = Receiver();
    auto* popup = Create<WorldInventoryPopup>(LAYER::MENU);
    if (!popup) return;
    popup->target_ = receiver;
    popup->Open();
}

void WorldInventoryPopup::OnStart() {
    AccountSync::Refresh();
    favorites_ = Utils::GetFavoriteData(favoriteKey);
    if (!target_.empty()) {
        title->text =
            WorldLocalization::Get("QW_Inventory_For", VezeZurozu::Net::GetUserName(target_));
        // What is meant for somebody who has gone would be used up on the user.
        engine::WatchOnce(
            *this, [this] { return IsHere(target_); }, std::logical_not<>(),
            [this](bool) { Close(); });
    }
    for (size_t i = 0; i < tabs.size(); ++i) {
        // `i` is copied, so each toggle knows its own tab. The toggle that goes off is passed
        // over, and a switch refreshes only for the one that goes on.
        tabs[i]->changed.Add(*this, [this, i](bool isOn) {
            if (!isOn) return;
            tab_ = TabType(i);
            Refresh();
        });
    }
    ReloadData();
}

void WorldInventoryPopup::OnPostLandscape(bool /*initialCall*/) { ShowBanner(false); }
void WorldInventoryPopup::OnPostPortrait(bool /*initialCall*/) { ShowBanner(true); }

/// It scrolls with the things, below the last of them.
void WorldInventoryPopup::ShowBanner(bool isUpright) {
    engine::SceneObject& offers = banner->Object();
    auto& content = *list->Object().Get<engine::ScrollView>()->content;
    offers.SetParent(&content.Object(), engine::Keep::Local);
    banner->Show(isUpright);
    constexpr float gap = 16;
    auto& view = *list->Object().Get<Quvelo::UI::CollectionView>();
    // Room below the rows, read after `Show`, which decides whether the banner is there. A banner
    // 120 high makes it 136; a hidden one makes it 0.
    view.padding.y = offers.Active() ? engine::UiRect::Of(offers).Height() + gap : 0;
    view.Resize(true);
}

void WorldInventoryPopup::ReloadData() { loading_ = engine::Dispatcher::Start(LoadData(), *this); }

engine::Routine WorldInventoryPopup::LoadData() {
    auto found = co_await SearchForUser("worlditem");
    arrival_ = found ? Arrival::HasCome : Arrival::HasFailed;
    // Cleared only when the search has ended, so the old things stay in view while it runs. After
    // a failure the map is left empty, because `ValueOr` then gives no contents.
    itemContents_.clear();
    for (const QuveloContent& content : found.ValueOr({})) {
        // What has been used up drops out here at quantity 0, and so does what is locked.
        if (QuveloAccountUser::GetItemQuantity(content.id) > 0 && !content.isLock)
            itemContents_[content.id] = content;
    }
    Refresh();
}

void WorldInventoryPopup::Refresh() {
    shown_ = CurrentData();
    list->Show(shown_, true);
    // The function given is for another try. It sets `Waits` before it reloads, so that an early
    // answer can't be overwritten, and its `Refresh` shows the waiting at once.
    list->empty->Get<WhyEmpty>()->Tell(arrival_, "QW_Gesture_Empty", [this] {
        arrival_ = Arrival::Waits;
        ReloadData();
        Refresh();
    });
}

std::vector<WorldInventoryData> WorldInventoryPopup::CurrentData() const {
    std::vector<WorldInventoryData> data;
    if (tab_ == TabType::Vehicle) AddItems(data, "vehicle", false);
    if (tab_ == TabType::Item) AddItems(data, "consumable", true);
    // These don't come from the search, so they are listed even before it has answered or when it
    // fails. Their `startDate` stays 0.
    if (tab_ == TabType::FunAction) {
        for (const FunActions::Row& row : FunActions::Rows()) {
            data.push_back({.key = engine::EnumName(row.action),
                            .thumnail = row.picture,
                            .title = WorldLocalization::Get(row.name)});
        }
    }
    for (WorldInventoryData& each : data) {
        each.isFavorite = std::ranges::count(favorites_, each.key) > 0;
    }
    // Favorites come first, then the latest start, since `std::greater` puts true before false.
    // (false, 30), (true, 10), (false, 20) become (true, 10), (false, 30), (false, 20). Equal ones
    // keep the order of their table.
    std::ranges::stable_sort(data, std::greater(), [](const WorldInventoryData& each) {
        return std::tuple(each.isFavorite, each.startDate);
    });
    // Alone it would hide that nobody has answered.
    bool isKnown = arrival_ == Arrival::HasCome || !data.empty();
    // It doesn't open below the camera.
    bool hasShop = RoomController::Find<IWorldShop>() && WorldFlags::Is(isCameraOff);
    if (isKnown && hasShop) {
        // Put in after the sorting, so it stands even before the favorites. The empty key is how
        // `OnClickCell` and the cell recognize it.
        data.insert(data.begin(), {.title = WorldLocalization::Get("QW_Inventory_Shop")});
    }
    return data;
}

void WorldInventoryPopup::AddItems(std::vector<WorldInventoryData>& data, std::string_view group,
                                   bool hasCount) const {
    for (const auto& row : MasterData::Item::All()) {
        auto content = itemContents_.find(row->key);
        bool isOfGroup = engine::Text::Equal(row->inventory_group, group, engine::LetterCase::Any);
        // A thing needs both a row of this group, in whatever letter case, and a content that
        // `LoadData` has kept.
        if (!isOfGroup || content == itemContents_.end()) continue;
        data.push_back({.key = row->key,
                        .thumnail = "Item/" + row->thumb,
                        .title = row->GetName(),
                        .hasBadge = HasBadge(content->second),
                        .hasCount = hasCount,
                        .startDate = content->second.startDate});
    }
}

void WorldInventoryPopup::OpenShop(const std::string& key) {
    // The inventory closes even when the room has no shop.
    Close();
    if (auto* shop = RoomController::Find<IWorldShop>()) shop->EnterShopPopup(key);
}

// The order of the checks matters. The shop's cell is dealt with before the slots, so it can't be
// put into one. Fun actions are played before `HasItem` is asked, as they aren't owned. `HasItem`
// is asked anew because the rows may be older than what the user has.
void WorldInventoryPopup::OnClickCell(const WorldInventoryData& data) {
    if (data.key.empty()) return OpenShop("");
    auto* slots = RoomController::Find<IShortcutEditor>();
    if (slots && slots->IsEditing()) {
        return slots->Take({std::string(SlotCategory(tab_)), data.key});
    }
    if (tab_ == TabType::FunAction) {
        FunActions::Play(data.key);
        return WorldFlags::Is(isOneToOne) ? Close() : void();
    }
    if (!QuveloAccountUser::HasItem(data.key)) return OpenShop(data.key);
    if (tab_ == TabType::Vehicle) {
        Close();
        if (auto* vehicles = RoomController::Find<IVehicles>()) vehicles->TryVehicle(data.key);
    } else if (auto* items = RoomController::Find<IItems>()) {
        // Unlike a vehicle, an item leaves the inventory open; the cell's watch then brings the
        // count up to date.
        items->UseItem(data.key, target_);
    }
}

void WorldInventoryPopup::OnLongPress() {
    auto* slots = RoomController::Find<IShortcutEditor>();
    // While slots are being edited a long press changes nothing, so it can't open the editor a
    // second time.
    if (slots && !slots->IsEditing()) slots->Open(-1);
}

void WorldInventoryPopup::AddFavoriteList(bool add, const std::string& key) {
    // Erased in both cases, so a key that is added again is still there only once, now as the
    // last. The whole list is saved at each tap.
    std::erase(favorites_, key);
    if (add) favorites_.push_back(key);
    Utils::SetFavoriteData(favoriteKey, favorites_);
    // The order stays: a second tap means the same one.
    for (WorldInventoryData& each : shown_) {
        if (each.key == key) each.isFavorite = add;
    }
    list->Show(shown_, true);
}

// --- One of them -----------------------------------------------------------------------------------

void WorldInventoryCellView::OnCreate() {
    // Added once for each cell. They ask for `Data()` when they run, so they stay right when the
    // cell gets another row.
    Tile().held.Add(*this, [this] { Popup()->OnLongPress(); });
    Tile().starred.Add(*this, [this] { Popup()->AddFavoriteList(!Data().isFavorite, Data().key); });
    // The first value is skipped, as `RefreshCellView` shows it. Only counted things reload at 0;
    // without that check a vehicle or the shop's cell could start a search too.
    engine::Watch(
        *this, [this] { return QuveloAccountUser::GetItemQuantity(Data().key); },
        [this](int owned) {
            ShowCount();
            if (Data().hasCount && owned == 0) Popup()->ReloadData();
        },
        engine::First::Skip);
}

void WorldInventoryCellView::ShowCount() const {
    int owned = QuveloAccountUser::GetItemQuantity(Data().key);
    Tile().ShowCount(Data().hasCount ? std::to_string(owned) : "");
}

void WorldInventoryCellView::RefreshCellView() {
    bool leadsToShop = Data().key.empty();
    Tile().title->text = Data().title;
    Tile().badge->Show(Data().hasBadge ? QuveloContent::NewBadge : "");
    // The shop has no key that could be kept as a favorite.
    Tile().star->SetActive(!leadsToShop);
    Tile().ShowStar(Data().isFavorite);
    Tile().LoadPicture(Data().thumnail);
    ShowCount();
}

void WorldInventoryCellView::OnClick(const engine::PointerEvent&) {
    // The click that ends a long press must not also use the thing.
    if (!Tile().WasHeld()) Popup()->OnClickCell(Data());
}

}  // namespace QuveloWorld
