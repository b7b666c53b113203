#pragma once

#include <string>

#include "engine/graphics/Texture.h"
#include "engine/scene/Waits.h"
#include "module/app/minigame/map/PlayerData.h"
#include "module/app/minigame/net/IGameServer.h"

namespace MiniGame {

enum class PlayerState : int32_t { Human, Zombie };

/// One who plays. What it has and what works on it is in the `PlayerData` beside it.
class MiniGame4PlayerBase : public engine::Component, public IBuffed {
public:
    /// A fixed step of the game, in seconds.
    static constexpr float MinAsyncTick = 0.03F;
    /// Degrees that are worth a message.
    static constexpr int MinAsyncAngle = 5;

    int UserIndex = 0;
    bool isLocalPlayer = false;
    std::string displayName = "Player";
    std::string profilePicPath;
    /// The account's id: who is followed.
    std::string userCode;
    PlayerState state() const { return state_; }
    int HP() const { return hp_; }
    /// Any of these.
    engine::Event<> changed;

    /// An empty one changes nothing, a long one is cut.
    void SetPlayerName(const std::string& name);
    /// 0: becomes a zombie, once.
    void UpdateHP(int hp);
    void BecomeZombie();
    /// Another one only lasts longer. Its end takes back what it gave, unless a bite has set the speeds anew.
    void SpeedUp(float metresPerSecond, float duration) override;
    /// Seen only by its own user's label.
    void Cloaking(bool cloaking) override;
    /// Gone after 0.7 s, there after 1.7 s.
    void TransferToPlace(engine::Vector3 place);
    /// What the server tells of its way.
    virtual void OnReceive(const MoveInfo& move) = 0;
    /// The same from time to time, for those who stand.
    virtual void HandleHeartBeat(const MoveInfo& standing);
    /// The result's picture, in which it runs.
    engine::Shared<engine::Texture> InitCamera();

    int Index() const override { return UserIndex; }
    bool IsLocal() const override { return isLocalPlayer; }
    /// As the server knows it.
    MoveInfo Moving() const;

    void OnCreate() override;
    /// The game is over: nobody tells any more that he stops.
    void OnDisable() override { UpdateAnimationState(0); }

protected:
    /// Metres per second: now, when it begins to run and at most.
    float moveSpeed() const { return moveSpeed_; }
    /// Lets it run at that share of its full speed.
    void Accelerate(float share);
    int currentAngle() const { return angle_; }
    int currentAction() const { return action_; }
    void Turn(int angle);
    /// 0 stands, 1 to 2 runs.
    void UpdateAnimationState(float action);
    /// All that a message tells, at once.
    void Jump(const MoveInfo& move);
    /// Bitten players lie on the ground for a while.
    bool canMove() const { return canMove_; }
    /// On the way from one place to another by magic; nobody sees it.
    bool isTransferred() const { return isTransferred_; }

private:
    void ChangeSpeed(float metresPerSecond);
    /// Of the avatar and what hovers over it.
    void ShowBody();

    PlayerState state_ = PlayerState::Human;
    int hp_ = 0;
    float initSpeed_ = 0;
    float maxSpeed_ = 0;
    float moveSpeed_ = 1;
    /// What the running change of speed gave.
    float gain_ = 0;
    engine::Connection gainEnd_;
    int angle_ = 0;
    int action_ = 0;
    bool canMove_ = true;
    bool isCloaked_ = false;
    bool isTransferred_ = false;
};

}  // namespace MiniGame
