#pragma once

#include <optional>

#include "module/app/game-system/CustomQuveloScriptSceneLoader.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"

namespace QUVELO::GameSystem {

/// "QUVELO://GAMESYSTEM/lift" opens the world "lift" that a user has made. While it is open, it answers what the shell
/// asks of it.
class GameSystemSceneBehaviour : public QuveloSceneBehaviour {
public:
    std::string_view UrlSchemeHost() const override { return "GAMESYSTEM"; }
    bool OnOpenWithUrl(const engine::Url& url, bool isSameScene) override;
    void OnStart() override;
    void OnDestroy() override;
    void OnBackKeyDown() override { Leave(); }

    /// Who plays: the user alone, as long as no room has others.
    static std::string MakeMembersJson();

private:
    void RegisterProxyEvents();
    engine::Routine Open();
    engine::Routine TellAndLeave(std::string text);
    void OnHome(bool isOpen);
    void Leave();

    CustomQuveloScriptSceneLoader loader_;
    std::string worldId_;
    bool isAsked_ = false;
    std::optional<double> homeSince_;
    double homeSeconds_ = 0;
};

}  // namespace QUVELO::GameSystem
