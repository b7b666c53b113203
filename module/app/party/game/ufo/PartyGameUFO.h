#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Layout.h"
#include "module/app/party/game/CameraSetting.h"
#include "module/app/party/game/GameProps.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/game/StateMachine.h"
#include "module/app/party/game/ufo/PartyGameUFOPlayerResultUI.h"
#include "module/app/party/screen/GameBaseView.h"
#include "module/app/room-common/ElapsedTime.h"

namespace QuveloParty {

class PartyGameUFOSetting : public engine::DataAsset {
public:
    /// Seconds of the flight, and before it. What is drawn for them lies below one.
    float speedMin = 1, speedMax = 1;
    float startWaitMin = 0, startWaitMax = 1;
    /// Half of the way's width and height, and how far away it is, in metres.
    float horizontal = 9, vertical = 3, distance = 12;
    /// Makes centimetres of a share of the way, and takes points for them.
    float unitMultiplier = 100, bonusMultiplier = 5;
    engine::Shared<engine::MotionGraph> animator;
    /// At least three of each, played one after the other.
    std::vector<engine::Shared<engine::Clip>> introAnimations, selfieAnimations;
    std::vector<std::string> objects;
    /// How much wider than the picture each object's way counts, as a share of it.
    std::vector<float> objectSizes;
};

/// Who takes the best selfie with something that flies past behind him.
class PartyGameUFO : public PartyGameBase {
public:
    enum class GameState : int32_t {
        Setting,
        Loading,
        Tip,
        Intro,
        Starting,
        Playing,
        Waiting,
        PlayingFail,
        Finish,
        Result
    };

    engine::Shared<PartyGameUFOSetting> setting;
    engine::Ref<engine::Camera> gameCamera;
    CameraSetting defaultCameraSetting, playCameraSetting;
    engine::Ref<engine::SceneObject> focus, shutter, crossHair;
    engine::Ref<GameBaseView> flash, gameFade;
    engine::Ref<engine::SceneObject> resultGroup;
    engine::Ref<engine::GridLayout> gridLayout;
    std::vector<engine::Ref<PartyGameUFOPlayerResultUI>> results;

    void OnClickShutter();

    /// Of where on its way the object was.
    bool IsSeen(float at) const { return at >= minResult_ && at <= maxResult_; }
    float GetDistance(float at) const;
    int GetBonus(float at) const;
    /// How far it is now; beyond 1 it has gone.
    float Flown() const;

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) override;
    void OnEnterPartyGame(PlayerInfo& player) override;
    void OnEnterPlayer(PlayerInfo& player) override;
    void OnStartPartyGame() override { fsm_.SwitchTo(GameState::Tip); }
    void OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) override;
    void OnResultPartyGame(const qwpb::DEPartyGameResult& result) override;
    void OnLeavePlayer(PlayerInfo& player) override;
    void OnDestroyPartyGame() override { fsm_.Shutdown(); }
    void OnFrame() override { fsm_.Update(); }

private:
    struct Shot {
        float at = -999;
        int rank = 0;
        /// The order of his poses.
        std::vector<int> poses;
        GameProps stick;

        /// Where the picture shows the object: at its way's end for who missed it. Others may tell anything.
        float Pictured() const { return at >= 0 && at <= 1 ? at : 1; }
    };

    void AddPhases();
    engine::Routine PlaySetting();
    engine::Routine PlayLoading();
    engine::Routine PlayTip();
    engine::Routine PlayIntro();
    engine::Routine PlayStarting();
    engine::Routine PlayFinish();
    engine::Routine PlayResult();
    void BeginPlaying();
    void UpdatePlaying();

    void DrawPoses();
    void DrawFlight();
    /// Where the object is on its way; below 0 it comes to its beginning.
    float Way() const;
    void Shoot();
    void Miss();
    void PlaceObject(float at) const;
    /// There is something to see in the sky.
    bool IsFlying() const;
    void ShowObject(bool hasTrail) const;
    void UsePoses(const PlayerInfo& player,
                  const std::vector<engine::Shared<engine::Clip>>& clips) const;
    int PoseAt(const Shot& shot) const;
    /// From a picture's middle, in its pixels.
    engine::Vector2 OnPicture(engine::Vector3 place) const;
    engine::Shared<engine::Texture> TakePicture(PlayerInfo* player, const Shot& shot) const;
    engine::Routine TakePictures();
    void ShowUI(bool show) const;

    StateMachine<GameState> fsm_{*this};
    VezeZurozu::Net::ElapsedTime stopwatch_;
    std::array<engine::Vector3, 2> path_;
    float waitStart_ = 0;
    float flightTime_ = 1;
    size_t object_ = 0;
    float minResult_ = 0;
    float maxResult_ = 1;
    bool hasSounded_ = false;
    /// Set while there is something to shoot.
    std::function<void()> onClick_;

    GameProps props_, flight_;
    engine::Ref<engine::SceneObject> flyingObject_;
    std::array<Shot, MAX_USER_COUNT> shots_;
};

}  // namespace QuveloParty
