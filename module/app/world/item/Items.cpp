/*
 * Keeps which items are at work on which player, and takes the user's own from the tap to the end
 * of the effect. UseItem checks the rules, Use and UseOne place the order, OnUsed plays the motion
 * if there is one, and Activate tells the room and switches the item on. The room's events and
 * arriving players lead to the same Add and Remove, which are the places where active_, the models
 * and the effects change together. OnFrame ends only the user's own items; those of others end
 * when the room tells of it or the player is reset.
 */
#include "module/app/world/item/Items.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Key.h"
#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/orders/Orders.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/avatar/AvatarItems.h"
#include "module/app/world/avatar/AvatarScale.h"
#include "module/app/world/item/WorldInventoryPopup.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

namespace {

/// How many there were before one was used, as the book of orders keeps it.
struct ItemBefore {
    std::string id;
    int32_t qty = 0;
};

}  // namespace

ENGINE_RECORD(ItemBefore, id, qty)
ENGINE_ENUM(QuveloWorld::ITEM_TYPE, NONE, EFFECT, ROCKET_JUMP, PARACHUTE, SUPER_JUMP, ATTACH_ITEM,
            SWITCH_ANIM, QUVELO_SCALE, EFFECT_SKY)
ENGINE_COMPONENT(QuveloWorld::Items, "QuveloWorld.Items")

namespace QuveloWorld {

using engine::Vector3;
using MasterData::ItemRow;

namespace {

/// What an item does while it is at work, besides its model.
struct Kind {
    ITEM_TYPE type;
    bool hasModel = false;
    // Both may be null, which Add and Remove check for.
    void (*begin)(PlayerInfo& player, const ItemRow& row) = nullptr;
    // Gets no row, as it goes back to the plain state whatever the item had set.
    void (*end)(PlayerInfo& player) = nullptr;
};

void Scale(PlayerInfo& player, float scale) {
    if (auto* avatar = player.Get<AvatarScale>()) avatar->ChangeScale(scale);
}
CharacterMovementController* Mover(PlayerInfo& player) {
    return player.Get<CharacterMovementController>();
}

// The value of a scale item is in percent: 150 makes the avatar 1.5 times as large. SUPER_JUMP has
// no entry, so it is merely listed as active, where Has finds it. The rocket has no end of its own
// to undo.
const Kind kinds[] = {
    {ITEM_TYPE::EFFECT, true},
    {ITEM_TYPE::EFFECT_SKY, true},
    {ITEM_TYPE::ATTACH_ITEM, true},
    {ITEM_TYPE::SWITCH_ANIM, true},
    {ITEM_TYPE::QUVELO_SCALE, true,
     [](PlayerInfo& player, const ItemRow& row) { Scale(player, float(row.value) / 100); },
     [](PlayerInfo& player) { Scale(player, 1); }},
    {ITEM_TYPE::ROCKET_JUMP, false,
     [](PlayerInfo& player, const ItemRow&) {
         if (auto* user = Mover(player)) user->SetJumpState(JUMP_STATE::TRY_ROCKET_JUMP);
     }},
    {ITEM_TYPE::PARACHUTE, false,
     [](PlayerInfo& player, const ItemRow&) {
         if (auto* user = Mover(player)) user->TryParachuteAction();
     },
     [](PlayerInfo& player) {
         if (auto* user = Mover(player)) user->CancelParachuteAction();
     }},
};

// Null for a type without an entry; such an item is still listed and timed.
const Kind* KindOf(ITEM_TYPE type) {
    const Kind* found = std::ranges::find(kinds, type, &Kind::type);
    return found == std::end(kinds) ? nullptr : found;
}
// A name that the enum lacks becomes NONE instead of failing.
ITEM_TYPE TypeOf(const ItemRow& row) {
    return engine::ReadEnum<ITEM_TYPE>(row.item_type).value_or(ITEM_TYPE::NONE);
}

/// Where jumps would lead out of the game.
struct MapRule {
    std::string_view map;
    std::vector<ITEM_TYPE> forbidden;
};
// The map's code has to match as a whole. A map that isn't listed forbids nothing.
bool IsForbidden(const std::string& map, ITEM_TYPE type) {
    using enum ITEM_TYPE;
    static const MapRule rules[] = {{"map/Stadium", {ROCKET_JUMP, PARACHUTE, SUPER_JUMP}},
                                    {"map/Game_Jump", {ROCKET_JUMP, PARACHUTE, SUPER_JUMP}},
                                    {"map/Alice", {SUPER_JUMP}}};
    return std::ranges::any_of(rules, [&](const MapRule& rule) {
        return rule.map == map && std::ranges::find(rule.forbidden, type) != rule.forbidden.end();
    });
}

/// Who takes something up gets up, and ends the gesture.
void FreeHands() {
    // Sending an empty object is how a seated user gets up.
    if (CharacterSeat::Of(Account::id())) World::SetActionObjectEvent::Send("");
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    // Only a gesture is ended; other states, such as a jump, go on.
    if (user && states && states->currState() == QUVELO_STATE::ACTION) user->SetIdleState();
}

// Returns false, so that a check can show its reason and fail in one statement.
bool Refuse(std::string_view message) {
    WorldToast::Show(TOAST_PRESET::NORMAL, message);
    return false;
}

// Takes the key by value, as the search for the content may outlast the caller. The count is the
// total that the server told, so setting it twice does no harm.
engine::Routine SetOwned(std::string key, int32_t count) {
    auto content = co_await QuveloContentsExtention::FindContentAsync(key);
    if (content) {
        Extensions::SetCount(*content, count);
    } else {
        Debug::LogError("[OnUseItem] 사용한 아이템에 해당되는 컨텐츠를 찾지 못했어요.");
    }
}

}  // namespace

// --- Who has what ----------------------------------------------------------------------------------

std::vector<IItems::ActivatedItem> Items::GetActivatedList(std::string_view user) const {
    // The list is a copy, so a caller may remove items while going through it.
    std::vector<ActivatedItem> list;
    auto found = active_.find(user);
    if (found == active_.end()) return list;
    for (const Active& each : found->second) {
        list.push_back({each.row->key, each.type, each.since, each.until});
    }
    return list;
}

bool Items::Has(std::string_view user, ITEM_TYPE type) const {
    auto found = active_.find(user);
    return found != active_.end() &&
           std::ranges::find(found->second, type, &Active::type) != found->second.end();
}

void Items::Init() {
    WorldButtonBind::Pressed("Inventory").Add(*this, WorldInventoryPopup::Toggle);
    // The quick slots need no bag.
    AccountSync::Refresh();
    // Without a connection there are no events to listen to.
    if (!Dispatcher()) return;
    Channel<World::ItemEvent>()->handler.Add(
        *this, [this](const std::string& target, const World::ItemUse& use) {
            // The user's own ones are switched already.
            bool isMine = Account::IsMe(target) && Account::IsMe(use.user);
            // What the user put on somebody else, or got from somebody else, is switched here;
            // only one's own item on oneself is left out, since adding it again would start it
            // anew.
            if (!isMine) Switch(target, use.item, use.isActive);
        });
}

void Items::OnPlayer(PlayerInfo& player) {
    // The end is given by the server's clock, so only the rest is added: with till at 130.4 and
    // now at 100, 30 seconds. Without an end the item gets its whole duration, and one that is
    // already over is dropped by Add.
    double now = Dispatcher() ? Dispatcher()->serverTime().Now() : 0;
    for (const auto& item : player.member.itemActivated) {
        Row row = MasterData::Item::Get(item.id);
        if (row)
            Add(player.userId, row, item.till > 0 ? std::round(item.till - now) : row->duration);
    }
}

void Items::OnPlayerReset(PlayerInfo& player) {
    if (auto* models = player.Get<AvatarItems>()) models->Clear();
    // Each is removed singly so that its end runs, for example to give the avatar its plain size
    // back. Remove changes active_ meanwhile, which the copied list allows.
    for (const ActivatedItem& item : GetActivatedList(player.userId)) {
        Remove(player.userId, item.key);
    }
    active_.erase(player.userId);
}

void Items::OnFrame() {
    auto mine = active_.find(Account::id());
    if (mine == active_.end()) return;
    // A rocket ends with its flight.
    auto over = std::ranges::find_if(mine->second, [](const Active& each) {
        return each.until <= engine::Time::Real() && each.type != ITEM_TYPE::ROCKET_JUMP;
    });
    // At most one ends per frame, as End erases from this very list and the iterator is no good
    // afterwards. The key is copied for the same reason.
    if (over != mine->second.end()) End(std::string(over->row->key), false);
}

void Items::Switch(const std::string& user, const std::string& key, bool isActive) {
    if (!isActive) return Remove(user, key);
    // The event doesn't say how much time is left, so the whole duration counts from now. Unknown
    // keys are passed over.
    if (Row row = MasterData::Item::Get(key)) Add(user, row, row->duration);
}

// Puts an item to work on a player who is in the room, and first removes what can't stay beside
// it. Callers give the seconds that are left, which may be fewer than the row's duration.
void Items::Add(const std::string& user, const Row& row, double seconds) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    ITEM_TYPE type = TypeOf(*row);
    // A rocket lasts as long as its flight.
    if (!player || (seconds <= 0 && type != ITEM_TYPE::ROCKET_JUMP)) return;
    // Effects of several groups go together, of all else there is one.
    for (const Active& each : List(active_[user])) {
        // Two effects of different groups stay together, but a second scale item replaces the
        // first even if their groups differ.
        bool isSame = each.row->key == row->key || each.row->group == row->group ||
                      (type != ITEM_TYPE::EFFECT && each.type == type);
        if (isSame) Remove(user, each.row->key);
    }
    // Who comes back has had it for a while already.
    double until = engine::Time::Real() + seconds;
    // With a duration of 60 and 20 seconds left at time 1000, it ends at 1020 and began at 960. If
    // more is left than the duration, it begins now.
    double since = until - std::max<double>(seconds, row->duration);
    // Listed before its effect begins and before the event is raised, so whoever asks from there
    // finds it.
    active_[user].push_back({row, type, since, until});
    const Kind* kind = KindOf(type);
    auto* models = player->Get<AvatarItems>();
    if (kind && kind->hasModel && models) models->Show(row->key, row->resource);
    if (kind && kind->begin) kind->begin(*player, *row);
    changed_.Raise(user);
}

void Items::Remove(const std::string& user, const std::string& key) {
    auto list = active_.find(user);
    if (list == active_.end()) return;
    auto found =
        std::ranges::find(list->second, key, [](const Active& each) { return each.row->key; });
    // A key that isn't active ends here without an event, so removing twice does no harm.
    if (found == list->second.end()) return;
    // Looked up before the erase, which makes found invalid.
    const Kind* kind = KindOf(found->type);
    list->second.erase(found);
    // The entry goes even if the player has left; only the model and the effect need the player.
    if (PlayerInfo* player = WorldPlayerRegistry::Get(user)) {
        if (auto* models = player->Get<AvatarItems>()) models->Remove(key);
        if (kind && kind->end) kind->end(*player);
    }
    changed_.Raise(user);
}

// --- Using one -------------------------------------------------------------------------------------

engine::Answer<> Items::UseItem(const std::string& key, const std::string& target) {
    // Starts the use and returns at once. The answer is given by OnUsed, after the order has gone
    // through; a refusal by MayUse has shown its own toast.
    Row row = MasterData::Item::Get(key);
    engine::Promise<> used;
    if (!row || !Dispatcher()) return used.Answer();
    // The target counts only for an item that can be aimed and a player who is here. Otherwise the
    // item falls on the user.
    bool isOther = row->targetable && WorldPlayerRegistry::Get(target);
    const std::string& on = isOther ? target : Account::id();
    if (MayUse(*row, TypeOf(*row), on)) Start(Use(row, on, used));
    return used.Answer();
}

// The group is checked on the target, while flight, room above and standing still are checked on
// the user, also if the item is for somebody else.
bool Items::MayUse(const ItemRow& row, ITEM_TYPE type, const std::string& target) const {
    auto list = active_.find(target);
    bool isActive =
        list != active_.end() && std::ranges::any_of(list->second, [&row](const Active& each) {
            // Add would replace an item of the same group, but here it is refused, before another
            // one is spent.
            return each.row->group == row.group;
        });
    if (isActive) return Refuse("QW_Toast_Same_ItemEffect");
    auto* room = Find<IWorldRoom>();
    if (room && room->roomInfo() && IsForbidden(room->roomInfo()->mapcode(), type)) {
        return Refuse("QW_Toast_Map_CanNotUseItem");
    }
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    if (!user) return true;
    if (type == ITEM_TYPE::ROCKET_JUMP || type == ITEM_TYPE::EFFECT_SKY) {
        return HasRoomAbove(row, type);
    }
    bool flies = user->JumpState() == JUMP_STATE::ROCKET_JUMPING ||
                 user->JumpState() == JUMP_STATE::PARACHUTE;
    // From here on it is about taking something in hand during a flight. Everything else may be
    // used.
    if (type != ITEM_TYPE::ATTACH_ITEM || !flies) return true;
    for (const ActivatedItem& item : GetActivatedList(Account::id())) {
        bool isFlight = item.type == ITEM_TYPE::ROCKET_JUMP || item.type == ITEM_TYPE::PARACHUTE;
        if (!isFlight) continue;
        // The toast names the flight item that is in the way. If none is listed, the use is
        // refused without a word.
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Disable_UseItem_Selfie",
                         MasterData::Item::Get(item.key)->GetName());
        break;
    }
    return false;
}

bool Items::HasRoomAbove(const ItemRow& row, ITEM_TYPE type) const {
    // MayUse has made sure that there is a controller, so it isn't checked again.
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    bool isRocket = type == ITEM_TYPE::ROCKET_JUMP;
    // Refused silently, as a jump is already under way.
    if (isRocket && user->JumpState() != JUMP_STATE::NONE) return false;
    constexpr float sky = 100;
    constexpr float slim = 0.09F;
    Vector3 head = user->Object().Position() + Vector3(0, 0.6F, 0);
    // A thin sphere is sent straight up from the head through the surroundings. A rocket needs 100
    // free above it, an item of the sky only as much as its value says: with 8, a roof at 10
    // doesn't matter.
    auto hits = engine::Physics::Sphere({head, {0, 1, 0}}, slim, isRocket ? sky : float(row.value),
                                        CharacterMovementBase::EnvironmentMask());
    if (!hits.empty()) return Refuse("QW_Toast_Unavailable_Jump");
    if (WorldFlags::Is(isOneToOne)) return Refuse("QW_Toast_Disable_UseItem_1on1Mode");
    constexpr double still = 0.3;
    // The rocket starts only from rest, so the user must have been idle for at least 0.3.
    if (isRocket && user->IdleDuration() < still) {
        return Refuse("QW_Toast_Disable_UseItem_Moving");
    }
    return true;
}

// Row, target and promise are held by value, since the routine goes on after UseItem has returned.
engine::Routine Items::Use(Row row, std::string target, engine::Promise<> used) {
    auto* hands = WorldPlayerRegistry::Local<AvatarHands>();
    bool replaces =
        TypeOf(*row) == ITEM_TYPE::ATTACH_ITEM && hands && !hands->AttachObject().empty();
    if (replaces) {
        WorldSystemPopup::Content question{
            .title = "QW_ALERT_WAIT",
            .text = MasterData::WorldLocalization::Get("QW_Popup_Replace_AttachObject_Item",
                                                       row->GetName()),
            .confirm = "QW_COMMON_CONFIRM_OK",
            .cancel = "QW_COMMON_CONFIRM_CANCLE"};
        auto answer = WorldSystemPopup::Ask(question);
        co_await answer;
        // Nothing has been ordered yet, so a "no" costs nothing.
        if (answer.isCanceled()) co_return;
        // The hand is emptied at the server first, and the order is placed only when that has
        // worked. Otherwise an item could be spent while the old one is still held.
        World::SetAttachObjectEvent::Send("").Then(
            *this, [this, row, target, used](const auto&) { Start(UseOne(row, target, used)); },
            OnRpcException());
        co_return;
    }
    co_await UseOne(row, target, used);
}

namespace {

using Failure = std::shared_ptr<engine::RpcStatus>;

// Sends the use and puts the outcome into the words of the orders. The status itself goes out
// through the shared failure, because the word can't carry it.
engine::RoutineOf<Orders::Word> SendUse(std::string key, std::string target, Failure failure) {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) co_return Orders::Word::Unsent;
    auto response = co_await server->UseItem(key, target);
    if (response) {
        // Runs by itself, so the order needn't wait for the search in the catalogue.
        engine::Dispatcher::Start(SetOwned(key, response->item().count()));
        co_return Orders::Word::Yes;
    }
    *failure = CallFailure(response.Error());
    // A lost call leaves open whether the server has taken the item, so it is no refusal.
    co_return IsLost(*failure) ? Orders::Word::Silence : Orders::Word::No;
}

// Names the order by item and target, as in "use item_giant on me".
const engine::HeldKey useOn("use {0} on {1}");

/// Then there are fewer than before.
engine::RoutineOf<Orders::Found> LookForUse(engine::Json before) {
    // The first member's name is the key of the order, and its value is the count from before the
    // use.
    auto [use, then] = before.MemberAt(0);
    const auto item = engine::FromJson<ItemBefore>(then);
    Orders::Found found{.word = co_await AccountSync::Ask()};
    const int left = QuveloAccountUser::GetItemQuantity(item.id);
    // With 3 before and 2 now the use has come through. With 3 still there, or without a fresh
    // account, nothing is reported as come.
    if (found.word == Orders::Word::Yes && left < item.qty) found.come = {std::string(use)};
    co_return found;
}

}  // namespace

engine::Routine Items::UseOne(Row row, std::string target, engine::Promise<> used) {
    auto failure = std::make_shared<engine::RpcStatus>();
    Orders::One order{.kind = Orders::Kind::Use, .look = LookForUse};
    // The count is noted before the request goes out, as LookForUse can compare only with the
    // state before.
    order.things.Set(
        useOn.Of(row->key, target).Text(),
        engine::ToJson(ItemBefore{row->key, QuveloAccountUser::GetItemQuantity(row->key)}));
    // Copies are captured, so the order doesn't depend on the lifetime of this routine's
    // variables.
    order.make = [key = row->key, target, failure](const auto&) {
        return SendUse(key, target, failure);
    };
    Orders::End end = co_await Orders::Make(std::move(order));
    // The effect starts only once the order has come, so nothing works that wasn't taken from the
    // account.
    if (end == Orders::End::Come) {
        AccountSync::Used(row->key);
        OnUsed(row, target, used);
    }
    // Only here has SendUse surely filled in a failure to show.
    if (end == Orders::End::Refused) OnRpcException()(*failure, "UseItem");
}

void Items::OnUsed(const Row& row, const std::string& target, const engine::Promise<>& used) {
    // Given before the motion, so whoever waits for it needn't wait until the effect begins.
    used.Give(engine::Nothing());
    if (!row->toast_message.empty()) {
        WorldToast::Show(TOAST_PRESET::NORMAL, row->toast_message, row->GetName());
    }
    // One motion at a time: what comes meanwhile works without its own.
    if (!row->animation.empty() && waiting_.Done()) {
        waiting_ = Start(BeginAfterMotion(row, target, row->animation, row->animation_length));
        return;
    }
    Activate(row, target);
    CheckQuests("useitem", row->key);
}

// Switches an item on for the user without placing an order. A given animation goes before the
// item's own and brings its own length. False if the item is unknown or a motion is still running.
bool Items::TryActivateItem(const std::string& key, const std::string& animation,
                            float animationLength) {
    Row row = MasterData::Item::Get(key);
    if (!waiting_.Done()) return false;
    if (!row) return Refuse("QW_Toast_Unavailable");
    bool hasOwn = animation.empty();
    if (hasOwn && row->animation.empty()) {
        Activate(row, Account::id());
    } else {
        waiting_ = Start(BeginAfterMotion(row, Account::id(), hasOwn ? row->animation : animation,
                                          hasOwn ? row->animation_length : animationLength));
    }
    return true;
}

engine::Routine Items::BeginAfterMotion(Row row, std::string target, std::string animation,
                                        float length) {
    if (auto* user = WorldPlayerRegistry::Local<CharacterMovementController>()) {
        user->UpdateActionKey("ACTION:" + animation);
    }
    co_await engine::Seconds(length);
    // It is paid for: who has lost the line meanwhile gets it on coming back.
    co_await engine::Until([] { return WorldPlayerRegistry::Local() != nullptr; });
    // Looked up again, because the player may have left and come back during the waits.
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    constexpr float walking = 0.1F;
    // Ends the motion only if it still runs or the user stands. Who is already walking isn't
    // stopped.
    if (user && (user->HasActionValue() || glm::length(user->input()) < walking)) {
        user->SetIdleState();
    }
    Activate(row, target);
    CheckQuests("useitem", row->key);
}

// The order matters: the hands are freed, then the room is told, and only then does the effect
// begin here.
void Items::Activate(const Row& row, const std::string& target) {
    bool isMine = Account::IsMe(target);
    if (isMine && TypeOf(*row) == ITEM_TYPE::ATTACH_ITEM) FreeHands();
    // First: who falls opens a parachute at once, and the others show the one that they know of.
    Tell(row->key, target, true);
    // On others it is seen when the room tells of it.
    if (isMine) Add(target, row, row->duration);
}

// For the user's own items only. It is removed here at once, because Init passes over the room's
// echo of it; isTold adds a toast, which a mere running out doesn't get.
void Items::End(const std::string& key, bool isTold) {
    const std::string user = Account::id();
    Row row = MasterData::Item::Get(key);
    Remove(user, key);
    Tell(key, user, false);
    if (isTold && row) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Popup_ItemEffect_Release", row->GetName());
    }
}

void Items::Tell(const std::string& key, const std::string& target, bool isActive) const {
    // Without a connection nothing is sent, and the local state stays as it was switched.
    if (auto* moves = Channel<World::MoveEvent>()) moves->ActivateItem(key, target, isActive);
}

void Items::SendEffect(const ActionEffect& effect) const {
    if (auto* moves = Channel<World::MoveEvent>()) moves->SendEffect(effect);
}

void Items::OnClickActivatedItem(const std::string& key) {
    if (Row row = MasterData::Item::Get(key)) Start(AskToEnd(row));
}

engine::Routine Items::AskToEnd(Row row) {
    WorldSystemPopup::Content question{.title = "QW_ALERT_WAIT",
                                       .text = row->GetDismissMessage(),
                                       .confirm = "QW_COMMON_CONFIRM_OK",
                                       .cancel = "QW_COMMON_CONFIRM_CANCLE"};
    // The item may run out while the question is open; then there is nothing left to ask about.
    question.isCurrent = [this, row] {
        auto active = GetActivatedList(Account::id());
        return std::ranges::find(active, row->key, &ActivatedItem::key) != active.end();
    };
    auto answer = WorldSystemPopup::Ask(question);
    co_await answer;
    if (!answer.isCanceled()) End(row->key, true);
}

}  // namespace QuveloWorld
