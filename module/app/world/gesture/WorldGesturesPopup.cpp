/*
 * Lists the gestures and poses of the user, filters them by category and plays, previews, buys or
 * stars them. Reload fills lists_ and calls Refresh, which copies the matching entries into shown_
 * and hands them to the list. The cells send taps, holds and stars back to the popup with the
 * entry they show. While the shortcut editor is filling slots, a tap hands over the entry instead
 * of playing it. Self view has a title and a selection of its own and shows no categories.
 */
#include "module/app/world/gesture/WorldGesturesPopup.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/camera/SelfView.h"
#include "module/app/world/gesture/Gestures.h"
#include "module/app/world/item/Shortcut.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_COMPONENT(QuveloWorld::WorldGesturesPopup, "QuveloWorld.WorldGesturesPopup", title, list,
                 categories, repeatToggle, shop, buy)
ENGINE_CALLS(QuveloWorld::WorldGesturesPopup, OnToggleRepeat, PurchaseSelectedItem, OpenShop)
ENGINE_COMPONENT(QuveloWorld::WorldGestureCellView, "QuveloWorld.WorldGestureCellView")

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;
using Entry = GestureLists::Entry;

namespace {

struct Category {
    VIEW_OPTION option;
    const char* name;
    /// What statistics call it.
    const char* told;
};
// The index chosen in categories is the index into this table, so chips and rows share one order.
// ALL has to stay first: index 0 also stands for self view and for no choice.
constexpr Category allCategories[] = {
    {VIEW_OPTION::ALL, "QW_Gesture_View_All", "all"},
    {VIEW_OPTION::POSE_ALL, "QW_Gesture_View_PoseAll", ""},
    {VIEW_OPTION::GREETING, "QW_Gesture_View_Greeting", "greeting"},
    {VIEW_OPTION::DANCING, "QW_Gesture_View_Dance", "dance"},
    {VIEW_OPTION::AFFIRMATION, "QW_Gesture_View_Affirmation", "positive"},
    {VIEW_OPTION::DENIAL, "QW_Gesture_View_Denial", "negative"},
    {VIEW_OPTION::POSE, "QW_Gesture_View_Pose", "pose"},
    {VIEW_OPTION::ETC, "QW_Gesture_View_ETC", "etc"},
};

// A room without an editor counts as not editing.
bool IsEditingSlots() {
    auto* slots = RoomController::Find<IShortcutEditor>();
    return slots && slots->IsEditing();
}

// Picked by the kind's number, so the names have to keep the order of the enum.
std::string_view SlotCategory(GestureLists::Kind kind) {
    constexpr std::string_view names[] = {Shortcut::Gesture, Shortcut::Pose, Shortcut::SelfiePose};
    return names[size_t(kind)];
}

}  // namespace

void WorldGesturesPopup::Toggle() {
    if (auto* open = FindActive<WorldGesturesPopup>()) return open->Close();
    if (auto* popup = Create<WorldGesturesPopup>(LAYER::MENU)) popup->Open();
}

void WorldGesturesPopup::OnStart() {
    std::vector<std::string> names;
    for (const Category& category : allCategories) {
        names.push_back(WorldLocalization::Get(category.name));
    }
    categories->Show(std::move(names));
    // Chosen before the handler below is added, so opening the popup doesn't count as a use of the
    // filter.
    categories->Choose(0);
    categories->chosen.Add(*this, [this](int) {
        Refresh();
        SendFilterAnalytics();
    });
    repeatToggle->SetSilently(Gestures::IsRepeated());
    engine::Watch(*this, IsSelfView, [this](bool isSelfie) {
        isSelfie_ = isSelfie;
        Refresh();
    });
    loading_ = engine::Dispatcher::Start(Reload(), *this);
}

engine::Routine WorldGesturesPopup::Reload() {
    co_await lists_.Load();
    Refresh();
}

// Index 3 gives DANCING, for example. Self view takes index 0 whatever was chosen before, and a
// negative index is raised to 0.
VIEW_OPTION WorldGesturesPopup::Option() const {
    int chosen = isSelfie_ ? 0 : std::max(categories->Chosen(), 0);
    return allCategories[chosen].option;
}

void WorldGesturesPopup::Refresh() {
    title->text = WorldLocalization::Get(isSelfie_ ? "QW_GestureSelfie" : "QW_Gesture");
    categories->Object().SetActive(!isSelfie_);
    // A copy, so that OnStar can change the stars in it without sorting the entries anew.
    shown_ = lists_.Get(isSelfie_, Option());
    list->Show(shown_, true);
    list->empty->Get<WhyEmpty>()->Tell(lists_.HowFar(), "QW_Gesture_Empty", [this] {
        // Loads again and refreshes at once, so the text follows the new state; Reload refreshes a
        // second time when the lists are there.
        loading_ = engine::Dispatcher::Start(Reload(), *this);
        Refresh();
    });
    ShowButtons();
}

// Has to run after each change of the selection or the lists. Without a shop in the room both
// buttons are hidden; buy also needs a selected entry that the user doesn't own yet.
void WorldGesturesPopup::ShowButtons() {
    const Entry* selected = lists_.Find(Selected());
    auto* seller = RoomController::Find<IWorldShop>();
    buy->SetActive(seller && selected && !GestureLists::CheckHasItem(selected->content));
    shop->SetActive(seller && WorldFlags::Is(isCameraOff));
}

// The selection is stored first, in the field for the current view, because the cells and
// ShowButtons read it through Selected(). It changes even if the entry then can't go into a slot.
void WorldGesturesPopup::OnTap(const Entry& entry) {
    (isSelfie_ ? selectedSelfie_ : selected_) = entry.content.id;
    list->Refresh();
    ShowButtons();
    bool isPlayable = GestureLists::CheckHasItem(entry.content);
    if (IsEditingSlots()) {
        if (!isPlayable) {
            return WorldToast::Show(TOAST_PRESET::ERROR, "QW_Toast_QuickSlot_Nopossession");
        }
        // The editor isn't tested again, as IsEditingSlots has just found it.
        return RoomController::Find<IShortcutEditor>()->Take(
            {std::string(SlotCategory(entry.kind)), entry.content.id});
    }
    if (auto* gestures = RoomController::Find<Gestures>()) {
        // What the user doesn't own is only previewed.
        isPlayable ? Gestures::Play(entry.content.id)
                   : gestures->Preview(entry.content.id, "QW_Gesture_Preveal");
    }
    // Not reached while slots are edited, so the popup stays open for the next slot.
    if (WorldFlags::Is(isOneToOne)) Close();
}

void WorldGesturesPopup::OnLongPress() {
    auto* slots = RoomController::Find<IShortcutEditor>();
    if (slots && !slots->IsEditing()) slots->Open(-1);
}

void WorldGesturesPopup::OnStar(const Entry& entry) {
    if (IsEditingSlots()) {
        return WorldToast::Show(TOAST_PRESET::ERROR, "QW_Toast_QuickSlot_BookmarkEdit");
    }
    // A star is turned round: favorite 0 asks for one, any other value takes it away. If
    // SetFavorite refuses, the list stays as it is.
    if (!lists_.SetFavorite(entry.content.id, entry.favorite == 0))
        return WorldToast::Show(TOAST_PRESET::ERROR, "QW_Gesture_TooManyFavorites",
                                GestureLists::mostFavorites);
    // The order stays: a second tap means the same one.
    for (Entry& each : shown_) {
        // Only the star is taken over; an entry that lists_ no longer finds keeps the one it had.
        if (const Entry* known = lists_.Find(each.content.id)) each.favorite = known->favorite;
    }
    list->Show(shown_, true);
}

void WorldGesturesPopup::OnToggleRepeat() { Gestures::SetRepeated(repeatToggle->isOn); }

void WorldGesturesPopup::OpenShop() {
    auto* seller = RoomController::Find<IWorldShop>();
    Close();
    if (seller) seller->EnterShopPopup();
}

void WorldGesturesPopup::PurchaseSelectedItem() {
    const Entry* selected = lists_.Find(Selected());
    auto* seller = RoomController::Find<IWorldShop>();
    if (!selected || !seller) return;
    // The popup may be gone when the answer comes, so the callback holds a reference it can test
    // and its own copy of the id. The bought gesture plays either way, while the lists are loaded
    // again only for a popup that still exists. After an error nothing more happens here.
    seller->StartPurchase(
        selected->content, 1, IWorldShop::Question::Gesture,
        [popup = engine::Ref(*this), id = selected->content.id](const std::string& error) {
            if (!error.empty()) return;
            WorldToast::Show(TOAST_PRESET::NORMAL, "SHOP_MSG_COMPLETE");
            Gestures::Play(id);
            if (popup) popup->loading_ = engine::Dispatcher::Start(popup->Reload(), *popup);
        });
}

void WorldGesturesPopup::SendFilterAnalytics() const {
    auto referrer = VezeZurozu::Net::World::Connector::referrerInfo();
    const Category& category = allCategories[std::max(categories->Chosen(), 0)];
    // Only POSE_ALL is told as type pose. POSE is one of the gestures here: it goes out as type
    // gesture with category pose.
    bool isPose = category.option == VIEW_OPTION::POSE_ALL;
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.gestureview",
                                             {{"region", referrer ? referrer->region : ""},
                                              {"gesturetype", isPose ? "pose" : "gesture"},
                                              {"category", category.told}},
                                             int(AnalyticsType::Ferrow));
}

// --- One of them -----------------------------------------------------------------------------------

void WorldGestureCellView::OnCreate() {
    // Data() is asked when the handler runs, so a cell that has been given another entry acts on
    // the new one.
    Tile().held.Add(*this, [this] { Popup()->OnLongPress(); });
    Tile().starred.Add(*this, [this] { Popup()->OnStar(Data()); });
}

void WorldGestureCellView::RefreshCellView() {
    const QuveloContent& content = Data().content;
    auto* popup = Popup();
    Tile().title->text = content.title;
    Tile().badge->Show(content.Badge());
    Tile().mark->SetActive(popup && popup->Selected() == content.id);
    Tile().ShowStar(Data().favorite > 0);
    bool isSelfie = Data().kind == GestureLists::Kind::Selfie;
    AvatarThumbnail picture{.asset = content.thumbnail,
                            .look = isSelfie ? AvatarThumbnail::Selfie : AvatarThumbnail::CloseUp};
    Tile().ShowPicture(picture.asset, [&picture] { return picture.Take(); });
}

// Letting go after a long press also arrives as a click and mustn't play the gesture as well.
void WorldGestureCellView::OnClick(const engine::PointerEvent&) {
    if (!Tile().WasHeld()) Popup()->OnTap(Data());
}

}  // namespace QuveloWorld
