#pragma once

#include <optional>

#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO.Multiplay/Gateway.h"
#include "module/app/game-system/CustomQuveloScriptSceneLoader.h"
#include "module/app/links/QuveloUrlSchemeSceneHandler.h"

namespace QUVELO::GameSystem {

/// "QUVELO://GAMESYSTEM/lift" opens the world "lift" that a user has made, "…/lift?room=garden" with whoever else is in
/// that room. While it is open, it answers what the shell asks of it.
class GameSystemSceneBehaviour : public QuveloSceneBehaviour {
public:
    /// Covers all but the way out while a world is on its way.
    engine::Ref<engine::SceneObject> waiting;

    std::string_view UrlSchemeHost() const override { return "GAMESYSTEM"; }
    bool OnOpenWithUrl(const engine::Url& url, bool isSameScene) override;
    void OnStart() override;
    void OnDestroy() override;
    void OnBackKeyDown() override;

    /// Who plays, as the room says.
    std::string MakeMembersJson() const;

private:
    void RegisterProxyEvents();
    engine::Routine Open();
    /// Of the user alone when there is none, or when they would rather.
    engine::RoutineOf<engine::Shared<Multiplay::Room>> FindRoom();
    engine::Routine OnRoomLost(std::string why);
    engine::Routine OnSwitchedOff();
    void BeginAnew();
    engine::Routine TellAndLeave(std::string text);
    void OnHome(bool isOpen);
    void Leave();

    CustomQuveloScriptSceneLoader loader_;
    std::string worldId_;
    std::string roomName_;
    std::unique_ptr<Multiplay::QuveloMultiplay> players_;
    engine::Shared<Multiplay::Room> room_;
    engine::Connection members_;
    engine::Connection toWait_;
    bool isAsked_ = false;
    /// Tells that the line is lost.
    engine::Ref<Toast> lineLost_;
    std::optional<double> homeSince_;
    double homeSeconds_ = 0;
};

}  // namespace QUVELO::GameSystem
