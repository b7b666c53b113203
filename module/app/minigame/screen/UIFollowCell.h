/*
 * Declares a row for one player, whose owner hands over the data with Show; clicks then change
 * only the row's own copy.
 */
#pragma once

#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

namespace MiniGame {

/// One of the players when the game is over. The user can follow the others.
class UIFollowCell : public engine::Component {
public:
    struct FollowInfo {
        // When empty, a click asks nothing of the server.
        std::string userId;
        std::string name;
        std::string picture;
        // Hides the button, as nobody follows himself.
        bool isUser = false;
        bool isFollowed = false;
    };
    engine::Ref<engine::Graphic> profileImg;
    engine::Ref<engine::Label> displayNameText;
    engine::Ref<engine::Label> followStateText;
    engine::Ref<engine::Button> followBut;
    engine::Ref<engine::Picture> followLook;
    engine::Color followColor{1, 1, 1, 1};
    engine::Color notFollowColor{1, 1, 1, 1};

    void Show(FollowInfo info);

    void OnCreate() override;

private:
    void OnClick();
    void ShowFollowing() const;

    FollowInfo info_;
    // True from a click until its answer, to keep further clicks from asking again.
    bool isAsking_ = false;
};

}  // namespace MiniGame
