/*
 * Lets the user pick friends to invite and keeps them in selected_, whose order is the order of
 * choice. Show takes over an earlier choice and the limit, subscribes and calls Load, which asks
 * for the friends and then for who is online. Refresh builds the rows anew from Offered() and the
 * places in selected_, so the cells hold no choice of their own. A tap on a cell and a tap on a
 * chosen name both end in OnSelection, which takes out whoever is in and otherwise tries to add.
 */
#include "module/app/world/people/WorldSelectInviteUsersPopupController.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world/people/BadgeRegistry.h"

ENGINE_COMPONENT(QuveloWorld::WorldSelectInviteUsersPopupController,
                 "QuveloWorld.WorldSelectInviteUsersPopupController", list, names, toggleFavorite,
                 toggleMutual, selectCountText)
ENGINE_COMPONENT(QuveloWorld::WorldSelectInviteUserCellView,
                 "QuveloWorld.WorldSelectInviteUserCellView", person, badge, online, selection,
                 selectionOrder)
ENGINE_CALLS(QuveloWorld::WorldSelectInviteUserCellView, OnClickUser)

namespace QuveloWorld {

using OnlineState = FriendsInfoRegistry::OnlineState;
using VezeZurozu::Net::Strings;

namespace {
/// The first ones whom the user doesn't block.
std::vector<QuveloFollowUser> Offered() {
    // Blocked friends use up no place: if the first 5 of 60 are blocked, the 6th to the 55th are
    // offered. The bookmark filter comes later, in Refresh, so the list may be shorter than this.
    constexpr size_t most = 50;
    std::vector<QuveloFollowUser> offered;
    for (const QuveloFollowUser& user : FriendsInfoRegistry::Instance().Followings()) {
        if (offered.size() == most) break;
        if (!VezeZurozu::Net::BlockUserRegistry::IsBlocked(user.userId)) offered.push_back(user);
    }
    return offered;
}
}  // namespace

void WorldSelectInviteUsersPopupController::Show(std::vector<QuveloFollowUser> selected,
                                                 int limitCount) {
    selected_ = std::move(selected);
    limitCount_ = limitCount;
    toggleFavorite->changed.Add(*this, [this](bool) { Refresh(); });
    names->chosen.Add(*this, [this](int place) {
        // ShowNames makes one name for each entry of selected_ in the same order, so the place
        // fits both; its Choose(-1) is no tap. The id is copied because OnSelection erases from
        // the vector that a reference would point into.
        if (place >= 0) OnSelection(std::string(selected_[size_t(place)].userId));
    });
    FriendsInfoRegistry::Instance().changed.Add(*this, [this] { Refresh(); });
    Load();
}

void WorldSelectInviteUsersPopupController::Load() {
    arrival_ = Arrival::Waits;
    Refresh();
    FriendsInfoRegistry::Instance().LoadFriends([self = engine::Ref(this)](bool hasCome) {
        // The answer may come when the popup is already gone.
        if (!self) return;
        self->arrival_ = hasCome ? Arrival::HasCome : Arrival::HasFailed;
        self->Refresh();
        FriendsInfoRegistry::Instance().LoadOnlineFriends(Offered());
    });
}

int WorldSelectInviteUsersPopupController::SelectionIndex(const std::string& userId) const {
    auto found = std::ranges::find_if(selected_, [&](const QuveloFollowUser& user) {
        // Letter case doesn't count: "AbC" finds "abc".
        return engine::Text::Equal(user.userId, userId, engine::LetterCase::Any);
    });
    return found == selected_.end() ? -1 : int(found - selected_.begin());
}

void WorldSelectInviteUsersPopupController::Refresh() {
    auto& friends = FriendsInfoRegistry::Instance();
    std::vector<InviteChoice> rows;
    for (const QuveloFollowUser& user : Offered()) {
        // The toggle divides the friends: on lists those with a bookmark, off those without. A
        // chosen friend from the other half stays in selected_ and among the names.
        if (user.isBookmarked != toggleFavorite->isOn || friends.IsBlocker(user.userId)) continue;
        rows.push_back({.userId = user.userId,
                        .name = user.name,
                        .thumbnail = user.profilePic,
                        .badge = BadgeRegistry::Of(user),
                        .isOnline = friends.State(user.userId) != OnlineState::Offline,
                        .order = SelectionIndex(user.userId)});
    }
    // Stable, so that friends keep their order among those online and among the rest.
    std::ranges::stable_sort(rows, std::greater(), &InviteChoice::isOnline);
    list->Show(std::move(rows), true);
    list->empty->Get<WhyEmpty>()->Tell(arrival_, "QW_Friends_Nobody", [this] { Load(); });

    static const engine::Color usual = *engine::Color::Parse("#686C81");
    static const engine::Color tooMany = *engine::Color::Parse("#C92A51");
    selectCountText->text = engine::Format("{0}/{1}", int(selected_.size()), limitCount_);
    // 4 of 4 is still usual, 5 of 4 is marked. That takes a choice handed to Show, since
    // OnSelection adds nobody at the limit.
    selectCountText->color = int(selected_.size()) > limitCount_ ? tooMany : usual;
    ShowNames();
}

void WorldSelectInviteUsersPopupController::ShowNames() const {
    std::vector<std::string> chosen;
    for (const QuveloFollowUser& user : selected_)
        chosen.push_back("× " + Strings::EscapeLinebreak(user.name));
    names->Object().SetActive(!chosen.empty());
    names->Show(std::move(chosen), true);
    names->Choose(-1);
}

void WorldSelectInviteUsersPopupController::OnSelection(const std::string& userId) {
    int place = SelectionIndex(userId);
    // Taking out comes before the checks below, so it works at any time, even with more chosen
    // than the limit allows.
    if (place >= 0) {
        selected_.erase(selected_.begin() + place);
        return Refresh();
    }
    auto offered = Offered();
    auto found = std::ranges::find(offered, userId, &QuveloFollowUser::userId);
    bool hasPlace = int(selected_.size()) < limitCount_ && found != offered.end();
    // Two fingers at once choose one friend.
    constexpr double pause = 0.5;
    double now = engine::Time::Real();
    // After a choice at 10.0, a tap at 10.3 is dropped and one at 10.5 counts. As addedAt_ starts
    // at -1, the first tap isn't held up even at time 0.
    if (!hasPlace || now < addedAt_ + pause) return;
    if (!FriendsInfoRegistry::Instance().CheckVersion(userId)) return;
    // Set only after the version check, so a refused friend doesn't delay the next tap.
    addedAt_ = now;
    selected_.push_back(*found);
    Refresh();
}

void WorldSelectInviteUserCellView::OnClickUser() {
    Object().GetAbove<WorldSelectInviteUsersPopupController>()->OnSelection(Data().userId);
}

void WorldSelectInviteUserCellView::RefreshCellView() {
    person->Show(Strings::EscapeLinebreak(Data().name), "", Data().thumbnail);
    // Its place in the choice says more.
    BadgeRegistry::Show(*badge, Data().order >= 0 ? "" : Data().badge);
    online->SetActive(Data().isOnline);
    selection->SetActive(Data().order >= 0);
    // Places count from 0 but are shown from 1. For -1 this gives "0", while the selection mark is
    // off.
    selectionOrder->text = std::to_string(Data().order + 1);
}

}  // namespace QuveloWorld
