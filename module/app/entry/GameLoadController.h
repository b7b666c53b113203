#pragma once

#include "module/app/entry/EntryController.h"

namespace QuveloParty {
class GameLoadingController;
}

/// The way into a party. Ends in the scene "game", or in "gameunload" when it can't be entered. The avatar goes
/// without deformations; they are saved until the party is left.
class GameLoadController : public EntryController {
public:
    engine::Ref<QuveloParty::GameLoadingController> enteringController;
    engine::Ref<QuveloParty::GameLoadingController> downloadingController;

    GameLoadController();

    std::string_view UrlSchemeHost() const override { return "gameload"; }
    bool OnURLEnter();
    /// Whether a link leads back through this scene into another party.
    static bool IsUrlInvited(const std::optional<engine::Url>& url);

    void OnStart() override;

protected:
    std::string GameServer() override { return liveConfig_.gameServer; }
    VezeZurozu::Net::ServerSetting* Server() override;
    LoadingScreen* OpenDownloading() override;

private:
    engine::Routine Load();
    engine::Routine HandleInvitation();
    static engine::Routine ResetDeformation();
};
