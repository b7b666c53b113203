#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

namespace MiniGame {

/// The screen while one plays, "Prefab/MAINUI": who is left, how long, what the user has.
class UIMain : public engine::Component {
public:
    /// Other screens stand on it, too.
    engine::Ref<engine::SceneObject> Panel;
    /// Shown while the user is a zombie.
    engine::Ref<engine::Picture> view;
    engine::Ref<engine::Label> zombieCountText;
    engine::Ref<engine::Label> humanCountText;
    engine::Ref<engine::Label> timeDowmText;
    engine::Ref<engine::Label> coin;
    engine::Ref<engine::Button> useItemBtn;
    engine::Ref<engine::Picture> useItemImage;
    engine::Ref<engine::Picture> useItemEffect;
    /// For a moment when the user is bitten.
    engine::Ref<engine::SceneObject> hurtEffect;

    void OnCreate() override;

private:
    void FollowPlayer();
    void ShowCount() const;
    void ShowPlayer();
    /// What the user holds, and the coins.
    void ShowThings() const;

    int lastHp_ = 0;
};

}  // namespace MiniGame
