#pragma once

#include <vector>

#include "engine/scene/Routine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/minigame/net/IGameServer.h"
#include "module/app/minigame/screen/MsRoundRawImage.h"

namespace engine {
class Template;
}

namespace MiniGame {

struct GameResultContent {
    BattleResult mine;
    /// Those who are left.
    int humans = 0;
    /// What the user has collected.
    int coins = 0;
    /// The user's avatar.
    engine::Shared<engine::Texture> picture;
    /// One for each user.
    std::vector<BattleResult> all;
};

/// How the game ended, "Prefab/UIRESULT": first for the user, after a touch for everybody.
class UIGameResult : public engine::Component, public engine::PointerListener {
public:
    /// Null without its template.
    static UIGameResult* ShowGameResult(GameResultContent content);

    engine::Event<> ReturnToMainEvent;
    engine::Event<> PlayAgainEvent;

    // --- Both pages; what they say is as light as the outcome

    engine::Ref<engine::Picture> BGImg;
    engine::Ref<engine::SceneObject> UIResultRect;
    engine::Ref<engine::SceneObject> EndPanelRect;

    // --- The first one

    engine::Ref<engine::Picture> titleText;
    engine::Ref<engine::Label> descriptText;
    engine::Ref<MsRoundRawImage> mainImage;
    engine::Ref<engine::Picture> gameDataBoard;
    engine::Ref<engine::Picture> gameDataLine;
    engine::Ref<engine::Label> characterDescriptText;
    engine::Ref<engine::Label> characterCountText;
    engine::Ref<engine::Label> winCoinCountText;
    engine::Ref<engine::Label> originCoinCountText;
    engine::Ref<engine::Label> allCoinCountText;
    engine::Ref<engine::Button> nextBut;
    engine::Ref<engine::Label> nextText;

    // --- The second one

    engine::Ref<engine::Picture> endTitle;
    engine::Ref<engine::Picture> winCapProfile;
    engine::Ref<engine::Picture> failCapProfile;
    /// They get a row for each player.
    engine::Ref<engine::SceneObject> winFollowCollection;
    engine::Ref<engine::SceneObject> failFollowCollection;
    engine::Shared<engine::Template> followCell;
    engine::Ref<engine::Button> returnBut;
    engine::Ref<engine::Button> againBut;
    engine::Ref<engine::Label> againText;

    void OnStart() override;
    int PointerKinds() const override { return Presses; }
    void OnPress(const engine::PointerEvent& event) override;

private:
    void ShowEverybody();
    void OnBackKeyDown();
    void ShowColors() const;
    void ShowOutcome() const;
    void ShowPlayers() const;
    engine::Routine CountCoins();
    static engine::Routine UpdateCoinText(engine::Ref<engine::Label> text, int from, int to);

    GameResultContent content_;
    double began_ = 0;
};

}  // namespace MiniGame
