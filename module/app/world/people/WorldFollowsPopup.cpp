/*
 * Lists those the user follows or those who follow him, with who is online, and lets him invite
 * them. Load fetches the friends and ends in ChangeMode; from then on OnFrame asks for their
 * presence, page by page as the list is read and again after a pause. Changes in the friends, in
 * the room's people or in the blocks all lead to Refresh, which builds the rows anew and sorts
 * them. The state shared by these steps is arrival_, pagesAsked_ and askedAt_. Each cell draws one
 * row and passes an invitation on.
 */
#include "module/app/world/people/WorldFollowsPopup.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/WorldProperties.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/area/npc/WorldAnimatedNPCObjectArea.h"
#include "module/app/world/people/BadgeRegistry.h"
#include "module/app/world/people/Invitations.h"

ENGINE_COMPONENT(QuveloWorld::WorldFollowsPopup, "QuveloWorld.WorldFollowsPopup", list,
                 followingModeToggle, followerModeToggle)
ENGINE_COMPONENT(QuveloWorld::WorldFollowCellView, "QuveloWorld.WorldFollowCellView", person, badge,
                 onlineIcon, bookmark, inviteButton, inviteText)
ENGINE_CALLS(QuveloWorld::WorldFollowCellView, InviteUser)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using OnlineState = FriendsInfoRegistry::OnlineState;

namespace {
const engine::HeldKey modeKey("WorldFollowMode");

FriendsInfoRegistry& Registry() { return FriendsInfoRegistry::Instance(); }

IRoomUsers* PeopleHere() { return VezeZurozu::Net::RoomController::Find<IRoomUsers>(); }

/// In small letters: accounts are known in any.
std::set<std::string> IdsHere() {
    // Stays empty if the room's users can't be found; nobody then counts as being here, and the
    // invite buttons remain.
    std::set<std::string> here;
    const IRoomUsers* users = PeopleHere();
    if (!users) return here;
    for (auto mode :
         {qwcommonpb::RoomPlayType_Enum_Player, qwcommonpb::RoomPlayType_Enum_Spectator}) {
        for (const std::string& user : users->Users(mode)) here.insert(engine::Text::Lower(user));
    }
    return here;
}

/// Those who can come at once stand first.
int Rank(const WorldFollowUser& user) {
    // Every state other than Online and Busy shares the last rank.
    if (user.presence == OnlineState::Online) return 0;
    return user.presence == OnlineState::Busy ? 1 : 2;
}
}  // namespace

void WorldFollowsPopup::Toggle() {
    if (auto* open = FindActive<WorldFollowsPopup>()) return open->Close();
    if (auto* popup = Create<WorldFollowsPopup>(LAYER::MENU)) popup->Open();
}

void WorldFollowsPopup::OnStart() {
    // The saved mode is set before the listener is added, so restoring it doesn't run ChangeMode.
    // 0 stands for the followers, 1 for those followed, which is also the default.
    if (NativePreference::GetInt(modeKey, 1) == 0) followerModeToggle->SetOn(true);
    // One toggle is enough to listen to, because the mode is read from this one alone.
    followerModeToggle->changed.Add(*this, [this](bool) { ChangeMode(); });
    Registry().changed.Add(*this, [this] { Refresh(); });
    if (auto* users = PeopleHere()) users->Changed().Add(*this, [this] { Refresh(); });
    VezeZurozu::Net::BlockUserRegistry::Changed().Add(
        *this, [this](const std::string&, bool) { Refresh(); });
    Load();
}

void WorldFollowsPopup::Load() {
    // Set before Refresh, so the empty list is told as waiting. This is also the way to try again
    // after a failure, as Refresh hands Load to WhyEmpty.
    arrival_ = Arrival::Waits;
    Refresh();
    Registry().LoadFriends([self = engine::Ref(this)](bool hasCome) {
        // The popup may be gone by the time the answer comes.
        if (!self) return;
        self->arrival_ = hasCome ? Arrival::HasCome : Arrival::HasFailed;
        self->ChangeMode();
    });
}

const FriendsInfoRegistry::Users& WorldFollowsPopup::Friends() const {
    return followerModeToggle->isOn ? Registry().Followers() : Registry().Followings();
}

void WorldFollowsPopup::ChangeMode() {
    NativePreference::SetInt(modeKey, followerModeToggle->isOn ? 0 : 1);
    NativePreference::Save();
    // The other list has other people in it, so its presence is asked from the first page again.
    pagesAsked_ = 0;
    Refresh();
}

void WorldFollowsPopup::OnFrame() {
    if (arrival_ == Arrival::Waits) return;
    AskNextPage();
    constexpr double pause = 5;
    // Real time since the last request of either kind, so a page asked for while scrolling also
    // puts off the repetition.
    bool isLate = engine::Time::Real() - askedAt_ >= pause;
    if (isLate && VezeZurozu::Net::WorldProperties::Instance().periodicOnlineCheck) AskAgain();
}

/// Who is there is asked as far as the list is read, a little ahead.
void WorldFollowsPopup::AskNextPage() {
    const auto& friends = Friends();
    constexpr size_t page = FriendsInfoRegistry::ONLINE_CHECK_PAGE;
    // All pages have been asked for, or the list is empty.
    if (pagesAsked_ * page >= friends.size()) return;
    constexpr float ahead = 5;
    float read = list->Object().Get<Quvelo::UI::CollectionView>()->NormalizedScrollPosition();
    // With 100 friends, pages of 20 and one page asked, the next is due when read * 100 + 5
    // reaches 20, at about 0.15 of the way. With no page asked yet the right side is 0, so the
    // first goes out at once.
    if (read * float(friends.size()) + ahead < float(pagesAsked_ * page)) return;
    ++pagesAsked_;
    AskAgain();
}

void WorldFollowsPopup::AskAgain() {
    askedAt_ = engine::Time::Real();
    // Starts at the page asked for last: with pages of 20, three asked give 40. The maximum keeps
    // 0 from wrapping round, as the type has no sign, so none asked gives 0 as well.
    size_t first = (std::max<size_t>(pagesAsked_, 1) - 1) * FriendsInfoRegistry::ONLINE_CHECK_PAGE;
    if (first < Friends().size()) Registry().LoadOnlineFriends(std::span(Friends()).subspan(first));
}

std::vector<WorldFollowUser> WorldFollowsPopup::RowsOf(const FriendsInfoRegistry::Users& friends) {
    std::vector<WorldFollowUser> rows;
    rows.reserve(friends.size());
    // Gathered once for all rows. The ids in it are in small letters, so each id is lowered before
    // it is looked up.
    const std::set<std::string> here = IdsHere();
    for (const QuveloFollowUser& user : friends) {
        rows.push_back({.userId = user.userId,
                        .name = user.name,
                        .thumbnail = user.profilePic,
                        .badge = BadgeRegistry::Of(user),
                        .isBookmarked = user.isBookmarked,
                        .isBlocker = Registry().IsBlocker(user.userId),
                        .isBlocked = VezeZurozu::Net::BlockUserRegistry::IsBlocked(user.userId),
                        .isHere = here.contains(engine::Text::Lower(user.userId)),
                        .presence = Registry().Presence(user.userId),
                        .state = Registry().State(user.userId)});
    }
    // Stable, so those of equal rank keep the order of the registry: offline A, online B, busy C,
    // online D become B, D, C, A.
    std::ranges::stable_sort(rows, {}, Rank);
    return rows;
}

void WorldFollowsPopup::Refresh() {
    list->Show(RowsOf(Friends()), true);
    list->empty->Get<WhyEmpty>()->Tell(
        arrival_, followerModeToggle->isOn ? "FOLLOWER_EMPTY" : "QW_FOLLOWING_EMPTY",
        [this] { Load(); });
}

// --- A friend --------------------------------------------------------------------------------------

void WorldFollowCellView::RefreshCellView() {
    static const engine::Color online = *engine::Color::Parse("#8CC900");
    static const engine::Color busy = *engine::Color::Parse("#FFC94D");
    static const engine::Color usual = *engine::Color::Parse("#2A2D3E");
    static const engine::Color blocked = *engine::Color::Parse("#686C81");
    static const engine::Color offline = *engine::Color::Parse("#C9CCDA");
    const WorldFollowUser& user = Data();
    person->Show(Strings::EscapeLinebreak(user.name), "", user.thumbnail);
    // Somebody who stands in the map for that account has a picture of his own.
    picture_.Stop();
    auto* figure = WorldAnimatedNPCObjectArea::GetByProfileId(user.userId);
    if (figure) picture_ = Start(figure->LoadThumbnail(person->face));
    person->name->color = user.isBlocked ? blocked : usual;
    // The bookmark takes the place of the badge; the two aren't shown together.
    BadgeRegistry::Show(*badge, user.isBookmarked ? "" : user.badge);
    bookmark->SetActive(user.isBookmarked);
    bool isInvited = user.state == OnlineState::Invited;
    // The colour follows presence while the button follows state, so an invited friend still shows
    // whether he is there.
    onlineIcon->color = user.presence == OnlineState::Offline ? offline
                        : user.presence == OnlineState::Busy  ? busy
                                                              : online;
    inviteButton->Object().SetActive(!user.isHere);
    // One who is already here has no button at all. For one invited, or one who blocks the user,
    // it stays visible but can't be pressed, and its text tells which; invited comes first if both
    // hold.
    inviteButton->interactable = !isInvited && !user.isBlocker;
    inviteText->text = WorldLocalization::Get(isInvited        ? "QW_Button_Friends_Inviting"
                                              : user.isBlocker ? "QW_Friends_Offline"
                                                               : "QW_Button_Friends_Invite");
}

void WorldFollowCellView::InviteUser() {
    auto* invitations = VezeZurozu::Net::RoomController::Find<Invitations>();
    if (!invitations) return;
    // Only the id and the name are filled in; the other fields keep their defaults.
    QuveloFollowUser guest;
    guest.userId = Data().userId;
    guest.name = Data().name;
    invitations->InviteUser(guest);
}

}  // namespace QuveloWorld
