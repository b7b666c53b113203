/*
 * Keeps what each player holds in step with the room, and runs the user's own taking, buying and
 * putting away. Requests go out from Ask, TakeBought and PutAway, but the hands change when the
 * room's event arrives: Init's handler passes it to Set, which notes it, shows it and tells
 * listeners. Settings offered by the map are shared under their names, and Show uses them to turn
 * an id into a look. A bought thing is also remembered in bought_ and paid_, so that its order is
 * settled when the room confirms it.
 */
#include "module/app/world/area/gift/HeldObjects.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Items.h"
#include "module/app/orders/Orders.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/area/gift/PickSetting.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_COMPONENT(QuveloWorld::WorldAttachPaidObjectSetting,
                 "QuveloWorld.WorldAttachPaidObjectSetting", icon)
ENGINE_COMPONENT(QuveloWorld::HeldObjects, "QuveloWorld.HeldObjects")
ENGINE_COMPONENT(QuveloWorld::DetachButton, "QuveloWorld.DetachButton", button)

namespace QuveloWorld {

namespace {

// Kept apart from the feature, so that areas and actions can offer their settings before the room
// has a HeldObjects.
struct State {
    std::map<std::string, HeldObjects::Setting> offered;
    engine::Event<> changed;
};
engine::Global<State> state;

/// The item that the user holds; "" for none.
std::string HeldItem() {
    auto* items = RoomController::Find<IItems>();
    if (!items) return "";
    auto active = items->GetActivatedList(Account::id());
    auto held = std::ranges::find(active, ITEM_TYPE::ATTACH_ITEM, &IItems::ActivatedItem::type);
    return held == active.end() ? "" : held->key;
}

void PutItemAway() {
    std::string item = HeldItem();
    auto* items = RoomController::Find<IItems>();
    if (!items || item.empty()) return;
    // The key was read before this, as the item is no longer in the active list afterwards. The
    // toast needs it to find the name.
    items->DeactivateItem(item);
    if (auto row = MasterData::Item::Get(item)) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Popup_ItemEffect_Release", row->GetName());
    }
}

void StopActing() {
    auto* avatar = WorldPlayerRegistry::Local<QuveloStateController>();
    auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
    // Other states are left alone; just an action under way is broken off to idle.
    bool acts = avatar && avatar->currState() == QUVELO_STATE::ACTION;
    if (acts && character) character->SetIdleState();
}

}  // namespace

engine::Event<>& HeldObjects::Changed() { return state->changed; }

std::string HeldObjects::Mine() {
    auto* hands = WorldPlayerRegistry::Local<AvatarHands>();
    return hands ? hands->AttachObject() : "";
}

void HeldObjects::Offer(const Setting& setting) {
    if (!setting) return;
    state->offered[setting->name] = setting;
    auto* feature = RoomController::Find<HeldObjects>();
    if (!feature) return;
    // Somebody may hold a thing whose setting wasn't known when the room named it. If "Fir" is
    // offered late, all who hold "Fir" are shown again, now with the setting. The loop runs over a
    // copy, so it doesn't depend on held_ staying as it is.
    for (const auto& [user, id] : std::map(feature->held_)) {
        if (id == setting->name) feature->Show(user, id);
    }
}

// --- The user's hands ------------------------------------------------------------------------------

void HeldObjects::Take(const Setting& setting) {
    if (setting) Start(AskAndTake(setting));
}
void HeldObjects::TakeOne(const std::vector<Setting>& settings) { Take(PickSetting(settings)); }

void HeldObjects::Sell(const QuveloContent& content, const std::vector<Setting>& settings) {
    std::vector<Setting> sold;
    // Settings that are not of the paid kind are dropped. If none is left, the shop is not opened.
    std::ranges::copy_if(settings, std::back_inserter(sold), [](const Setting& setting) {
        return dynamic_cast<WorldAttachPaidObjectSetting*>(setting.Get());
    });
    auto* shop = Find<IWorldShop>();
    if (!shop || sold.empty()) return;
    std::vector<std::string> icons;
    for (const Setting& setting : sold)
        icons.push_back(dynamic_cast<WorldAttachPaidObjectSetting&>(*setting).icon);
    // The shop may answer much later, so the feature is held by a reference that is tested first.
    // Which thing it is gets picked here, after paying; the buyer has seen the pictures of all of
    // them.
    auto take = [feature = engine::Ref(this), sold, id = content.id](const std::string& error) {
        if (error.empty() && feature) feature->TakeBought(PickSetting(sold), id);
    };
    // Whether something may be replaced is handed over as a question for the shop to ask.
    // TakeBought doesn't ask again.
    shop->PurchaseAttachObject(icons, content, [this] { return MayReplace(); }, take);
}

engine::RoutineOf<bool> HeldObjects::MayReplace() {
    WorldSystemPopup::Content question{.title = "QW_ALERT_WAIT",
                                       .text = "QW_Popup_AttachObject_Replace",
                                       .confirm = "QW_COMMON_CONFIRM_OK",
                                       .cancel = "QW_COMMON_CONFIRM_CANCLE"};
    auto row = MasterData::Item::Get(HeldItem());
    if (row) {
        question.text = MasterData::WorldLocalization::Get("QW_Popup_Replace_Item_AttachObject",
                                                           row->GetName());
    }
    auto present = state->offered.find(Mine());
    bool isBought = present != state->offered.end() &&
                    dynamic_cast<WorldAttachPaidObjectSetting*>(present->second.Get());
    // Something that was simply given goes without a question. With a plain "Flower" in hand and
    // no item this returns true at once; with a bought "Crown", or an item in use, the popup
    // decides.
    if (!row && !isBought) co_return true;
    bool agrees = co_await WorldSystemPopup::Ask(question);
    co_return agrees;
}

engine::Routine HeldObjects::AskAndTake(Setting setting) {
    // Nothing is touched before the user agrees, so a refusal leaves both the item and the hands
    // as they were.
    bool mayReplace = co_await MayReplace();
    if (!mayReplace) co_return;
    PutItemAway();
    StopActing();
    Ask(setting);
    engine::Json data = engine::Json::Object();
    data.Set("player", Account::id()).Set("attach", setting->name);
    SendMapStatistics("quveloworld.attach", std::move(data));
}

void HeldObjects::TakeBought(const Setting& setting, const std::string& paid) {
    using Asked = VezeZurozu::Net::Sent<qwpb::ResAttachObject>;
    // Has to be set before AskSurely, whose function compares against it and would otherwise send
    // nothing.
    bought_ = setting->name;
    paid_ = paid;
    // When only the answer is lost, the user may have put it away before that is noticed.
    AskSurely(*this, [this, id = bought_] {
        // Each attempt checks that this thing is still awaited. Once the room has spoken for the
        // user, or another thing was bought, the id differs and an empty answer stands in for a
        // request.
        return bought_ == id ? World::SetAttachObjectEvent::Send(id) : Asked();
    });
    PutItemAway();
    StopActing();
}

void HeldObjects::Ask(const Setting& setting) {
    World::SetAttachObjectEvent::Send(setting->name).Then(*this, {}, OnRpcException());
}
engine::Routine HeldObjects::AskToPutAway() {
    bool agrees = co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT",
                                                  .text = "QW_Popup_AttachObject_Release",
                                                  .confirm = "QW_COMMON_CONFIRM_OK",
                                                  .cancel = "QW_COMMON_CONFIRM_CANCLE",
                                                  .isCurrent = [] { return !Mine().empty(); }});
    if (agrees) PutAway();
}
void HeldObjects::PutAway() {
    // The empty id asks the room for empty hands. They are emptied when its event comes back.
    World::SetAttachObjectEvent::Send("").Then(*this, {}, OnRpcException());
}

// --- Anybody's hands -------------------------------------------------------------------------------

void HeldObjects::Init() {
    // Without a dispatcher there is no room to listen to, and the button for putting away stays
    // unbound too.
    if (!Dispatcher()) return;
    Channel<World::SetAttachObjectEvent>()->handler.Add(
        *this, [this](const std::string& user, const std::string& id) {
            if (Account::IsMe(user)) {
                // The order is settled if the room names the very thing bought, and this has to be
                // tested before bought_ is cleared. If "Crown" is awaited and the room says "Fir",
                // the order stays owed, yet the waiting ends.
                if (id == bought_ && !id.empty()) Orders::Arrived(paid_);
                bought_.clear();
            }
            Set(user, id);
        });
    WorldButtonBind::Pressed("Detach").Add(*this, [this] { Start(AskToPutAway()); });
}

void HeldObjects::OnPlayer(PlayerInfo& player) { Set(player.userId, player.member.attachObjectId); }
void HeldObjects::OnPlayerReset(PlayerInfo& player) {
    // Set comes first, as it writes an entry with "" while emptying the hands. Erasing before it
    // would leave that entry behind.
    Set(player.userId, "");
    held_.erase(player.userId);
}

void HeldObjects::Set(const std::string& user, const std::string& id) {
    held_[user] = id;
    // Comes before Changed, because listeners such as DetachButton ask Mine, which reads the hands
    // and not held_.
    Show(user, id);
    if (!Account::IsMe(user)) return;
    Changed().Raise();
    CheckQuests("attachobject");
}

void HeldObjects::Show(const std::string& user, const std::string& id) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    auto* hands = player ? player->Get<AvatarHands>() : nullptr;
    // The id stays in held_ even if there are no hands to show it on.
    if (!hands) return;
    auto offered = state->offered.find(id);
    bool isKnown = offered != state->offered.end();
    // An id without a known setting is still passed on, with null. Offer calls Show again once the
    // setting is there.
    hands->LoadAttachObject(id, isKnown ? offered->second.Get() : nullptr);
    auto* avatar = player->Get<AvatarContainer>();
    auto* hand = avatar ? avatar->GetBoneTransform(engine::HumanBone::LeftHand) : nullptr;
    if (isKnown && hand) {
        CharacterMovementBase::ShowEffect("FX_Attach_Pop", hand->Position(), hand->Rotation());
    }
}

void DetachButton::OnCreate() {
    auto update = [this] {
        bool holds = !HeldObjects::Mine().empty();
        // First, so that the others are placed anew when the button comes or goes.
        if (auto* place = Object().Get<engine::LayoutElement>()) place->ignored = !holds;
        if (button) button->SetActive(holds);
    };
    HeldObjects::Changed().Add(*this, update);
    // Changed tells just of later changes, so the first state has to be set here.
    update();
}

}  // namespace QuveloWorld
