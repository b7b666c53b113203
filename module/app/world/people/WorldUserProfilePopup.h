#pragma once

#include <optional>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/OneCall.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/user/FollowToggle.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Somebody's card: who it is, and what the user can do about them. It closes when they leave.
class WorldUserProfilePopup : public WorldBasePopup {
public:
    /// A figure of the map, which has an account of its own.
    struct Character {
        std::string key;
        std::string description;
        /// Read when a button is pressed; then the button does nothing.
        std::string disabledButtonMessage;
    };

    engine::Ref<PersonView> person;
    engine::Ref<engine::Graphic> badge;
    engine::Ref<engine::Label> description;
    engine::Ref<FollowToggle> follow;
    engine::Ref<engine::Label> blockText, nicknameText;
    /// The row of these three.
    engine::Ref<engine::SceneObject> more;
    engine::Ref<engine::Button> nickname, chat, edit;
    engine::Ref<engine::Button> coordi, coordiCollection, observe;
    /// To what can be used on them.
    engine::Ref<engine::SceneObject> things;

    /// In place of the one that is open. In parties with the place that the statistics know.
    static void Show(const std::string& user, std::optional<Character> character = {},
                     const std::string& partyPlace = {});
    const std::string& targetUserId() const { return user_; }

    void OnClickQuveloCode();
    void OnClickBlock();
    void OnClickPrivateChat();
    void OnClickNickname();
    void OnClickEdit();
    void OnClickCoordi();
    void OnClickObserve();
    void OnStart() override;

protected:
    void OnClosed() override;

private:
    void BindFollow();
    void AskService();
    void Refresh();
    void RefreshMore(const WorldRoomUser& known);
    /// As the room, the account or the service knows the user.
    WorldRoomUser Known() const;
    bool IsFollowing() const;
    /// Near enough to be asked something, while the user isn't in a private talk.
    bool IsNear() const;
    /// And free to step on its stage.
    bool CanTalk() const;
    /// A figure of the map says why not.
    bool IsRefused() const;
    engine::Routine EditProfile();

    std::string user_;
    std::optional<Character> character_;
    std::optional<QuveloSimpleUserInfo> told_;
    std::string partyPlace_;
    bool returnsToList_ = false;
    VezeZurozu::Net::PoolSlot ring_;
};

}  // namespace QuveloWorld
