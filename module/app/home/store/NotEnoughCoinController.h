#pragma once

#include <functional>
#include <string>

#include "engine/ui/Label.h"
#include "module/app/popup/Popup.h"

/// The user lacks coins or vokks: it leads to the shell's credit shop, or to the games that give coins. True when he has
/// been to the shop.
class NotEnoughCoinController : public PopupBase<bool> {
public:
    bool isCoin = true;
    /// Gets the link to the games; without one it is opened as any other.
    std::function<void(const std::string& link)> OnMovePlayListener;

    // --- Its parts, set in the template

    engine::Ref<engine::SceneObject> coinIcon;
    engine::Ref<engine::SceneObject> vokkIcon;
    engine::Ref<engine::Label> messageText;
    engine::Ref<engine::SceneObject> freeGetButton;
    engine::Ref<engine::Label> hintChanceText;

    void Move();
    void OnMovePlay();
    void OnStart() override;
};
