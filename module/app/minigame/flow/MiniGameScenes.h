#pragma once

#include <optional>

#include "engine/ui/Canvas.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"
#include "module/app/minigame/flow/MiniGameDownLoad.h"

namespace QuveloWorld {
class WorldLoadingController;
}

// The scenes of the small games: the way in, the game, the way out.

namespace MiniGame {

/// "QUVELO://MINIGAMELOAD:4" leads into the game "game4", once its assets are there. "game1", which is also the one
/// without a number, is played wide.
class MiniGameLoadController : public QuveloSceneBehaviour {
public:
    engine::Ref<QuveloWorld::WorldLoadingController> enteringController;
    engine::Ref<engine::Canvas> canvas;

    std::string_view UrlSchemeHost() const override { return "MINIGAMELOAD"; }
    void OnStart() override;
    void OnFrame() override;

private:
    static void ChangeSettings();
    engine::Routine LoadMiniGame(std::string gameName);
    engine::Routine TurnScreen(bool isWide) const;
    /// False when they can't be had, or the user doesn't want them.
    engine::RoutineOf<bool> DownloadAssets(std::string gameName);

    std::optional<MiniGameDownLoad> download_;
};

/// Begins the game: all of it is in the template "prefab/CONTROLLER".
class MiniGameMainController : public engine::Component {
public:
    void OnStart() override;
};

/// Gives the game's assets back and leads home.
class MiniGameUnloadController : public engine::Component {
public:
    void OnCreate() override;
};

}  // namespace MiniGame
