#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/people/FriendsInfoRegistry.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// A friend as the list shows one.
struct WorldFollowUser {
    std::string userId;
    std::string name;
    std::string thumbnail;
    /// Of an official account.
    std::string badge;
    bool isBookmarked = false;
    bool isBlocker = false;
    bool isBlocked = false;
    /// In the same room.
    bool isHere = false;
    /// An invitation changes neither their place nor their dot.
    FriendsInfoRegistry::OnlineState presence{};
    FriendsInfoRegistry::OnlineState state{};

    bool operator==(const WorldFollowUser&) const = default;
};

/// Whom the user follows and who follows the user: those who are here come first, and all can be invited into the room.
class WorldFollowsPopup : public WorldBasePopup {
public:
    engine::Ref<WorldList> list;
    engine::Ref<engine::Toggle> followingModeToggle, followerModeToggle;

    /// Those who can come at once first.
    static std::vector<WorldFollowUser> RowsOf(const FriendsInfoRegistry::Users& friends);

    /// Opens it, or closes the open one.
    static void Toggle();
    void OnStart() override;
    void OnFrame() override;

private:
    void Load();
    const FriendsInfoRegistry::Users& Friends() const;
    void ChangeMode();
    void AskNextPage();
    /// Of the page that was asked last.
    void AskAgain();
    void Refresh();

    Arrival arrival_ = Arrival::Waits;
    /// So many pages were asked who is there.
    size_t pagesAsked_ = 0;
    double askedAt_ = 0;
};

class WorldFollowCellView : public Quvelo::UI::CollectionViewCellOf<WorldFollowUser> {
public:
    engine::Ref<PersonView> person;
    engine::Ref<engine::Graphic> onlineIcon, badge;
    engine::Ref<engine::SceneObject> bookmark;
    engine::Ref<engine::Button> inviteButton;
    engine::Ref<engine::Label> inviteText;

    void InviteUser();
    void RefreshCellView() override;

private:
    engine::RoutineHandle picture_;
};

}  // namespace QuveloWorld
