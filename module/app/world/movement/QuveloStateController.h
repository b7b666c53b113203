#pragma once

#include <string>
#include <string_view>

#include "engine/scene/SceneObject.h"
#include "module/app/world/movement/Movement.h"

namespace VezeZurozu::Net {
class AvatarMotions;
}

namespace QuveloWorld {

/// What an avatar is seen doing.
enum class QUVELO_STATE : int32_t {
    NONE = -1,
    IDLE,
    WALK,
    RUN,
    JUMP_IDLE,
    JUMP_MOVE,
    ACTION,
    RESOURCE
};

/// Makes a player's avatar move as its character does. It hears of the character's movement, and of action keys that come
/// through the room: "IDLE", "JUMP_MOVE:FALL", "ACTION:QW_POSE_01".
class QuveloStateController : public engine::Component {
public:
    /// Unknown keys change nothing.
    void UpdateActionState(std::string_view key);
    /// The same for the user's eyes only, until the avatar does something else.
    void TryOut(std::string_view key);
    /// Back to the pose in which the others see it, if there is one.
    void EndTrial();
    /// The gesture is only tried out.
    bool isTrial() const { return isTrial_; }
    void UpdateMoveState(MOVE_STATE move, JUMP_STATE jump);
    void SetRepeatAction(bool repeats);
    bool repeatAction() const { return repeatAction_; }

    QUVELO_STATE currState() const { return currState_; }
    /// The gesture or jump state; "" for none.
    const std::string& currAction() const { return currAction_; }
    /// A gesture that runs until it is ended.
    bool IsAlwaysRepeated() const;

private:
    void Take(std::string_view key);
    void Act(std::string_view action, std::string_view leadPlayer = {});
    void JumpTo(QUVELO_STATE state, std::string_view jump);
    /// Does nothing for the one that is seen already.
    void Show(QUVELO_STATE state);
    /// As a key wants it, until the character moves otherwise than that.
    void MoveAs(QUVELO_STATE state, std::string_view jump);
    void Change(QUVELO_STATE state);
    void Play(QUVELO_STATE state) const;
    VezeZurozu::Net::AvatarMotions* Motions() const;
    void SetNumber(std::string_view parameter, float value) const;

    QUVELO_STATE currState_ = QUVELO_STATE::IDLE;
    std::string currAction_;
    bool repeatAction_ = false;
    bool isTrial_ = false;
    /// The pose that a trial has interrupted; "" for none.
    std::string pose_;
    MOVE_STATE move_ = MOVE_STATE::IDLE;
    JUMP_STATE jump_ = JUMP_STATE::NONE;
};

}  // namespace QuveloWorld
