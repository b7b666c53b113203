/*
 * Shows the card of one account or of a figure of the map, and carries out its buttons. Show sets
 * the person, the figure and where the card was opened from before Open, because OnStart and what
 * it calls rely on them. Events of the room, of blocks and follows, a watch on nearness and the
 * service's answer all lead to Refresh, which gathers the data through Known() and sets texts and
 * buttons. Features such as talks, nicknames and outfits are looked up at each use, and their
 * buttons hide where a room lacks them. Clicks that act on somebody else pass IsRefused() first,
 * which stops them for figures.
 */
#include "module/app/world/people/WorldUserProfilePopup.h"

#include <tuple>

#include "engine/base/Record.h"
#include "engine/device/Clipboard.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/text/Extensions.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/area/npc/WorldAnimatedNPCObjectArea.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/outfit/Outfits.h"
#include "module/app/world/people/BadgeRegistry.h"
#include "module/app/world/people/LookAt.h"
#include "module/app/world/people/Nicknames.h"
#include "module/app/world/people/Spectators.h"
#include "module/app/world/people/WorldBlockUserManagePopup.h"
#include "module/app/world/people/WorldRoomUsersPopup.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/room/IWorldHud.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldUserProfilePopup, "QuveloWorld.WorldUserProfilePopup", person,
                 badge, description, follow, blockText, nicknameText, more, nickname, chat, edit,
                 coordi, coordiCollection, observe, things)
ENGINE_CALLS(QuveloWorld::WorldUserProfilePopup, OnClickQuveloCode, OnClickBlock,
             OnClickPrivateChat, OnClickNickname, OnClickEdit, OnClickCoordi, OnClickObserve)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Account;
using VezeZurozu::Net::BlockUserRegistry;
using VezeZurozu::Net::IBlocks;
using VezeZurozu::Net::IFollowings;
using VezeZurozu::Net::RoomController;

namespace {

/// Nothing for who has none yet.
std::string Code(const std::string& id) { return id.empty() ? id : "@" + id; }

}  // namespace

// --- Opening ---------------------------------------------------------------------------------------

void WorldUserProfilePopup::Show(const std::string& user, std::optional<Character> character,
                                 const std::string& partyPlace) {
    auto* open = FindActive<WorldUserProfilePopup>();
    // Several figures of a map may have one account.
    auto keyOf = [](const std::optional<Character>& shown) { return shown ? shown->key : ""; };
    // The same person keeps the open card. Two figures with the keys "a" and "b" get a card each,
    // even if they share one account.
    if (open && open->user_ == user && keyOf(open->character_) == keyOf(character)) return;
    // A card that follows another takes over its way back: from the list to one person and on to a
    // second, the second card still leads to the list.
    bool isFromList = open ? open->returnsToList_ : FindActive<WorldRoomUsersPopup>() != nullptr;
    auto* card = Create<WorldUserProfilePopup>(LAYER::MENU);
    if (!card) return;
    card->user_ = user;
    card->character_ = std::move(character);
    card->returnsToList_ = isFromList;
    card->partyPlace_ = partyPlace;
    card->Open();
    // Figures of the map are nobody's profile.
    if (card->character_) return;
    QuveloAnalytics::CustomEvent(
        QuveloAnalyticsKey::EVENT_KEY_PROFILE_ENTER,
        engine::Json::Object().Set("place", partyPlace.empty() ? "world" : "party"));
    QuveloAnalytics::AppendEventCount(QuveloAnalyticsKey::EVENT_KEY_PROFILE_ENTER);
}

void WorldUserProfilePopup::OnStart() {
    if (auto* users = RoomController::Find<IRoomUsers>()) {
        users->Changed().Add(*this, [this] { Refresh(); });
        users->onLeft.Add(*this, [this](const std::string& user) {
            // Anybody's leaving is reported here, but only that of the person shown ends the card.
            if (user == user_) Close();
        });
        auto* figure = users->Figure(user_);
        // On the stage of a private talk the avatar stands elsewhere than its player.
        if (figure && !WorldFlags::Is(isOneToOne)) ring_.Show("FX_Select", *figure);
    }
    BlockUserRegistry::Changed().Add(*this, [this](const std::string&, bool) { Refresh(); });
    // Nearness decides about the nickname button, CanTalk() about the chat and the target about
    // watching. None of the events above reports them, so they are watched together and one change
    // of any refreshes the card.
    engine::Watch(
        *this, [this] { return std::tuple(IsNear(), CanTalk(), Spectators::Target()); },
        [this](const auto&) { Refresh(); });

    auto* character = character_ ? WorldAnimatedNPCObjectArea::Get(character_->key) : nullptr;
    // A figure can be known to the area without its object being there; then there is no ring.
    if (character && character->npc()) ring_.Show("FX_Select", *character->npc());
    // The rest is for others: one neither looks at nor follows oneself, and Known() takes the
    // user's own data from QuveloUserInfo without asking the service.
    if (Account::IsMe(user_)) return;
    if (auto* look = RoomController::Find<LookAt>()) look->LookAtSelectedUser(user_);
    // Before AskService(), so that the listeners are in place when its answer sets the follow
    // state.
    BindFollow();
    AskService();
}

void WorldUserProfilePopup::BindFollow() {
    follow->Type = "miniprofile";
    // A party's place goes before the list: a card with both reports the party.
    follow->Place = !partyPlace_.empty() ? partyPlace_
                    : returnsToList_     ? "world_list"
                                         : "world_character";
    auto* followings = RoomController::Find<IFollowings>();
    if (followings) {
        followings->onFollowingChanged.Add(*this, [this](const std::string&, bool) { Refresh(); });
    }
    follow->OnFollowListener.Add(*this, [](const std::string& user, bool follows) {
        auto* known = RoomController::Find<IFollowings>();
        if (known) known->SetFollowing(user, follows);
        // Only following counts for the quest, not giving it up.
        if (follows) CheckQuests("follow", user);
    });
    follow->OnUserUnblockListener.Add(
        *this, [](const std::string& user) { BlockUserRegistry::Remove(user); });
}

void WorldUserProfilePopup::AskService() {
    Quvelo::Services::QuveloServiceManager::GetUsersInfo(std::vector{user_})
        .Then(*this, [this, before = IsFollowing()](const auto& answer) {
            auto users = answer.isSuccess() ? answer.Value() : nullptr;
            // A failure, or anything but exactly one user, leaves the card with what the room and
            // the figure tell.
            if (!users || users->users.size() != 1) return;
            told_ = users->users.front();
            auto* followings = RoomController::Find<IFollowings>();
            // What the user has changed since the question counts.
            bool isSame = IsFollowing() == before;
            if (followings && isSame) followings->SetFollowing(user_, told_->following);
            Refresh();
        });
}

void WorldUserProfilePopup::OnClosed() {
    // For the user's own card OnStart turned no gaze, so there is none to take back.
    auto* look = Account::IsMe(user_) ? nullptr : RoomController::Find<LookAt>();
    // Another card may have opened meanwhile, and the user looks at that one's person.
    if (look && look->Target() == user_ && !look->IsLookingIntoCamera())
        look->LookAtSelectedUser("");
    // One goes on reading the list.
    if (returnsToList_ && isCanceled()) WorldRoomUsersPopup::Toggle();
}

// --- What it shows ---------------------------------------------------------------------------------

WorldRoomUser WorldUserProfilePopup::Known() const {
    // Starts from what the room knows of the person, which is nothing for somebody who isn't
    // there. The user's own account or the figure then overwrites single fields, so what neither
    // sets, such as the nickname, remains the room's. For other people told_ isn't used here; it
    // counts only for the follow state.
    WorldRoomUser known;
    auto* users = RoomController::Find<IRoomUsers>();
    if (const WorldRoomUser* user = users ? users->GetRoomUser(user_) : nullptr) known = *user;
    if (!known.isOfficialAccount) known.badge.clear();
    std::optional<QuveloOfficialAccount> account;
    if (Account::IsMe(user_)) {
        const QuveloUserInfo& me = QuveloUserInfo::Instance();
        known.userName = me.NameWithoutEmoji();
        known.quveloCode = VezeZurozu::Net::BaseExtensions::GetDisplayQuveloId(me);
        known.thumbnail = me.profilePic;
        account = me.OfficialAccountInfo();
    } else if (character_) {
        known.profile = character_->description;
        // Until the service has answered, a figure has its description and otherwise only what the
        // room knows.
        if (!told_) return known;
        known.userName = told_->name;
        known.quveloCode = Code(told_->quveloId);
        known.thumbnail = told_->profilePic;
        account = told_->OfficialAccountInfo();
    }
    // Without an official account from above, the badge from the room stays.
    if (account) known.badge = account->Badge();
    return known;
}

bool WorldUserProfilePopup::IsFollowing() const {
    auto* followings = RoomController::Find<IFollowings>();
    // The room's followings go first, because they hold what the user has changed since; the
    // service's answer serves only where the room has none. A block hides the follow without
    // removing it, so after unblocking it can show again.
    bool follows = followings ? followings->IsFollowing(user_) : told_ && told_->following;
    return follows && !BlockUserRegistry::IsBlocked(user_);
}

bool WorldUserProfilePopup::IsNear() const {
    // Compared with the squared distance, which spares the root: the border lies at about 2.24.
    // Somebody 2 away on one axis gives 4 and is near, 2 away on two axes gives 8 and isn't.
    constexpr float farSquared = 5;
    PlayerInfo* user = WorldPlayerRegistry::Local();
    PlayerInfo* other = WorldPlayerRegistry::Get(user_);
    if (!user || !other || !user->object || !other->object) return false;
    engine::Vector3 way = other->object->Position() - user->object->Position();
    // In a private talk nobody counts as near, wherever the avatars stand, which also turns off
    // CanTalk().
    return glm::dot(way, way) < farSquared && !WorldFlags::Is(isOneToOne);
}

bool WorldUserProfilePopup::CanTalk() const {
    return IsNear() && !WorldFlags::Now().HasAny(isFishingMode | isVehicle);
}

void WorldUserProfilePopup::Refresh() {
    bool isMe = Account::IsMe(user_);
    WorldRoomUser known = Known();
    person->Show(known.userName, known.quveloCode, known.thumbnail);
    auto* figure = character_ ? WorldAnimatedNPCObjectArea::Get(character_->key) : nullptr;
    // After person->Show, since the figure's own picture goes into the same face and should be the
    // one that stays.
    if (figure) Start(figure->LoadThumbnail(person->face));
    BadgeRegistry::Show(*badge, known.badge);

    const char* nothing = isMe ? "QW_Profile_TextDefault" : "QW_Profile_TextDefault_Other";
    description->text = known.profile.empty() ? WorldLocalization::Get(nothing) : known.profile;

    bool isBlocked = BlockUserRegistry::IsBlocked(user_);
    blockText->text = WorldLocalization::Get(isMe        ? "QW_Button_BannedList"
                                             : isBlocked ? "QW_Button_RemoveBan"
                                                         : "QW_Button_Ban");
    follow->Object().SetActive(!isMe);
    if (!isMe) follow->SetUser(user_, IsFollowing());
    RefreshMore(known);
}

/// What one does together.
void WorldUserProfilePopup::RefreshMore(const WorldRoomUser& known) {
    bool isMe = Account::IsMe(user_);
    PlayerInfo* user = WorldPlayerRegistry::Local();
    PlayerInfo* other = WorldPlayerRegistry::Get(user_);
    bool bothPlay = user && other && user->Plays() && other->Plays();
    bool hasTalks = RoomController::Find<IOneToOne>() != nullptr;
    // Whether the button is there and whether it can be pressed are separate: two players see it
    // at any distance, but it works only once CanTalk() holds.
    chat->Object().SetActive(!isMe && bothPlay && hasTalks);
    chat->interactable = CanTalk();
    edit->Object().SetActive(isMe && partyPlace_.empty());

    // Figures of the map have the usual buttons when they tell why not.
    bool explains = character_ && !character_->disabledButtonMessage.empty();
    // Explaining figures get working buttons on purpose: the click has to reach IsRefused(), which
    // shows their message.
    bool hasNickname = !known.nickName.empty();
    bool hasNames = RoomController::Find<Nicknames>() != nullptr;
    // On the user's own card the button clears a nickname, so it is there only if one exists. For
    // others it proposes one, which takes two players, and can be pressed only nearby and while
    // the person has none.
    nickname->Object().SetActive(hasNames && (isMe ? hasNickname : bothPlay || explains));
    nickname->interactable = isMe || explains || (!hasNickname && IsNear());
    nicknameText->text =
        WorldLocalization::Get(isMe ? "QW_Button_Nickname_Clear" : "QW_Button_Nickname");
    // Asks the buttons set above for their state, so it has to come after them; without any of the
    // three the whole group goes.
    more->SetActive(edit->Object().Active() || chat->Object().Active() ||
                    nickname->Object().Active());

    bool hasOutfits = RoomController::Find<Outfits>() != nullptr;
    // On the user's own card the other is the user's own player, so the collection, too, can be
    // opened only by somebody who plays and isn't observing.
    bool canWear = WorldFlags::Is(isObservationNone) && (explains || (other && other->Plays()));
    coordi->Object().SetActive(hasOutfits && !isMe && (other || explains));
    coordi->interactable = canWear;
    coordiCollection->Object().SetActive(hasOutfits && isMe);
    coordiCollection->interactable = canWear;
    observe->Object().SetActive(user && !user->Plays() && other && other->Plays());
    // Where the user's own inventory rests, nothing of it is used on others either.
    auto* hud = RoomController::Find<IWorldHud>();
    things->SetActive(!isMe && other && other->Plays() && RoomController::Find<IItems>() &&
                      (!hud || hud->Has("Inventory")));
    // The button stays in sight for the person already watched, but can't be pressed.
    observe->interactable = user && !user->IsObservingTarget(user_);
}

// --- Buttons ---------------------------------------------------------------------------------------

bool WorldUserProfilePopup::IsRefused() const {
    // True for every figure, also for one without a message, whose click then ends silently. As it
    // may show a toast, callers first make sure that the feature is there.
    if (!character_) return false;
    const std::string& message = character_->disabledButtonMessage;
    if (!message.empty()) WorldToast::Show(TOAST_PRESET::NORMAL, message);
    return true;
}

void WorldUserProfilePopup::OnClickQuveloCode() {
    std::string code = Known().quveloCode;
    // Only one leading sign goes: "@anna" is copied as "anna", and a lone "@" copies nothing and
    // shows no toast.
    if (code.starts_with('@')) code.erase(0, 1);
    if (code.empty()) return;
    engine::Clipboard::Copy(code);
    WorldToast::Show(TOAST_PRESET::NORMAL, "TOAST_USERNAME_COPIED", code);
}

void WorldUserProfilePopup::OnClickBlock() {
    // Has to come before the checks, because on the user's own card this button opens the list of
    // blocked people and needs no IBlocks.
    if (Account::IsMe(user_)) return WorldBlockUserManagePopup::Show();
    auto* blocks = RoomController::Find<IBlocks>();
    if (!blocks || IsRefused()) return;
    if (BlockUserRegistry::IsBlocked(user_)) {
        blocks->Unblock(user_, IBlocks::Asks::No);
    } else {
        blocks->Block({.userId = user_}, IBlocks::Asks::Yes);
    }
}

void WorldUserProfilePopup::OnClickPrivateChat() {
    auto* talks = RoomController::Find<IOneToOne>();
    if (talks && !IsRefused()) talks->Request(user_);
}

void WorldUserProfilePopup::OnClickNickname() {
    auto* names = RoomController::Find<Nicknames>();
    if (!names || IsRefused()) return;
    if (Account::IsMe(user_)) {
        names->Clear();
    } else {
        names->Propose(user_);
    }
}

void WorldUserProfilePopup::OnClickCoordi() {
    auto* outfits = RoomController::Find<Outfits>();
    if (!outfits || IsRefused()) return;
    Account::IsMe(user_) ? outfits->OnClickCooriCollection() : outfits->OnClickCooriView(user_);
}

void WorldUserProfilePopup::OnClickObserve() {
    auto* spectators = RoomController::Find<Spectators>();
    if (spectators && !IsRefused()) spectators->TryObservePlayer(user_);
}

void WorldUserProfilePopup::OnClickEdit() { Start(EditProfile()); }

engine::Routine WorldUserProfilePopup::EditProfile() {
    constexpr int longest = 120;
    std::optional<std::string> text =
        co_await AskText({.text = Known().profile, .severalLines = true, .limit = longest});
    // Fetched after the wait, since the user may write for long and the connection can change
    // meanwhile.
    auto* server = Static<VezeZurozu::Net::World::RpcManager>::Instance();
    // Only a missing text ends it here. An empty one is still a value and is sent, which empties
    // the profile.
    if (!text || !server) co_return;
    server->SetProfile(*text).Then(
        *this, [](const auto&) { CheckQuests("editprofile"); }, VezeZurozu::Net::OnRpcException());
}

}  // namespace QuveloWorld
