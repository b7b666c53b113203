#pragma once

#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.GUI/screen/SafeAreaFitter.h"
#include "module/app/entry/EntryController.h"

namespace QuveloWorld {
class WorldLoadingController;
}

/// The way into a world: who may enter, what has to be there, and into which room. Ends in the scene "world", or in
/// "worldunload" when the world can't be entered.
class WorldLoadController : public EntryController {
public:
    // --- Its screen, set in the scene

    engine::Ref<QuveloWorld::WorldLoadingController> entering;
    engine::Ref<QuveloWorld::WorldLoadingController> downloading;
    engine::Ref<engine::Canvas> uiCanvasScaler;
    engine::Ref<SafeAreaFitter> safeAreaFitter;

    WorldLoadController();

    std::string_view UrlSchemeHost() const override { return "worldload"; }
    /// The room was chosen in the lobby.
    bool OnURLEnter();
    /// A map that is being made, played alone.
    bool OnURLPreview();
    /// Whether a link leads back through this scene into another room.
    static bool IsUrlInvited(const std::optional<engine::Url>& url);

    void OnStart() override;

protected:
    std::string GameServer() override { return liveConfig_.gameServerByCountry(); }
    VezeZurozu::Net::ServerSetting* Server() override;
    void OnRefused() override;
    void OnDownloadRefused(bool hasFailed) override;
    LoadingScreen* OpenDownloading() override;

private:
    static void TurnAway(std::string link);
    engine::Routine Load();
    engine::Routine TurnScreen();
    /// To the screen as it is held.
    void FitCanvases(bool isPortrait) const;
    engine::Routine LoadSurroundings();
    engine::Routine HandleInvitation();
    engine::Routine PreparePreview();
    engine::Routine MeasureDefaultHeight() const;
    /// The room's first frame would be long with all of it.
    engine::Routine PrepareRoom();

    /// Held until the room has made its own of them.
    std::vector<engine::Shared<engine::Template>> hud_;
};
