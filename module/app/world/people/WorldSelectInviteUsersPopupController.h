#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/people/FriendsInfoRegistry.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// A friend to choose: the place in the order of choice, -1 for none.
struct InviteChoice {
    std::string userId;
    std::string name;
    std::string thumbnail;
    /// Of an official account.
    std::string badge;
    bool isOnline = false;
    int order = -1;

    bool operator==(const InviteChoice&) const = default;
};

/// Friends to be invited into a new room. Gives them in the order of choice.
class WorldSelectInviteUsersPopupController : public WorldPopupOf<std::vector<QuveloFollowUser>> {
public:
    engine::Ref<WorldList> list;
    /// Of all who are chosen, whatever the list shows; a tap takes one out.
    engine::Ref<WorldList> names;
    engine::Ref<engine::Toggle> toggleFavorite, toggleMutual;
    engine::Ref<engine::Label> selectCountText;

    void Show(std::vector<QuveloFollowUser> selected, int limitCount);
    /// Takes somebody in or out.
    void OnSelection(const std::string& userId);
    void OnConfirm() override { Choose(selected_); }

private:
    void Load();
    void Refresh();
    void ShowNames() const;
    int SelectionIndex(const std::string& userId) const;

    std::vector<QuveloFollowUser> selected_;
    int limitCount_ = 0;
    double addedAt_ = -1;
    Arrival arrival_ = Arrival::Waits;
};

class WorldSelectInviteUserCellView : public Quvelo::UI::CollectionViewCellOf<InviteChoice> {
public:
    engine::Ref<PersonView> person;
    engine::Ref<engine::Graphic> badge;
    engine::Ref<engine::SceneObject> online, selection;
    engine::Ref<engine::Label> selectionOrder;

    void OnClickUser();
    void RefreshCellView() override;
};

}  // namespace QuveloWorld
