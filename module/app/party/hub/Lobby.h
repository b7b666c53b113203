#pragma once

#include <string>

#include "module/app/entry/LoadingScreen.h"
#include "module/app/party/game/CameraSetting.h"
#include "module/app/party/hub/PartyFeature.h"

namespace QuveloParty {

/// Where the players wait for each other: its map with a place for each of them, camera, light and music. All of it is
/// away while a game is played.
class Lobby : public PartyFeature {
public:
    engine::Ref<GameLoadingController> loading;
    /// Off while there is a game.
    engine::Ref<engine::Camera> camera;
    engine::Ref<engine::SceneObject> light;
    /// While players come, and when there is something to see of each of them.
    CameraSetting enterView, resultView;

    /// Where a player stands, by slot; null before there is a map.
    engine::SceneObject* GetSlotTransform(int slot) const;

    void Init() override;
    void OnGameLoaded(PartyGameBase& game) override;
    void OnGameRemoved() override;
    void Term() override;

private:
    engine::Routine LoadMap();
    void ShowMap(bool show, bool isDark) const;
    void MoveCamera(const CameraSetting& view);

    engine::Scene map_;
    bool hasAsked_ = false;
    bool isPlaying_ = false;
    bool isFinal_ = false;
    /// The latest way of the camera.
    int moves_ = 0;
};

}  // namespace QuveloParty
