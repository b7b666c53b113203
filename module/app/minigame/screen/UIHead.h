#pragma once

#include <vector>

#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/minigame/net/IGameServer.h"

namespace MiniGame {

class MiniGame4PlayerBase;

/// What hovers over a player: its name, how much it still bears, what works on it, and its face. Beside a `Hovering`;
/// "Prefab/UIHEAD".
class UIHead : public engine::Component {
public:
    engine::Ref<MiniGame4PlayerBase> player;

    engine::Ref<engine::Label> nameText;
    engine::Ref<engine::Picture> slider;
    /// For a moment when it is bitten.
    engine::Ref<engine::SceneObject> flicker;
    engine::Ref<engine::SceneObject> buffRoot;
    std::vector<engine::Ref<engine::Picture>> buffIcon;
    engine::Ref<engine::Picture> emoji;

    /// Null without its template. It ends with the player.
    static engine::SceneObject* Add(MiniGame4PlayerBase& player);

    void OnStart() override;

private:
    void ShowPlayer();
    void ShowBuffIcon() const;
    void TakeEmoji(const GameEvent& event);
    void HideEmoji();

    int lastHp_ = 0;
    /// -1: none is shown.
    int emojiIndex_ = -1;
    engine::Connection emojiEnd_;
};

}  // namespace MiniGame
