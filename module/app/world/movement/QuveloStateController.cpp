/*
 * Keeps the state of one avatar and drives its animation from two sources: text keys, which Take
 * splits and hands on, and movement reports, which come in through UpdateMoveState. Both end in
 * Act, JumpTo or Show, which set numbers and start animations through AvatarMotions. currState_
 * and currAction_ hold what is shown, move_ and jump_ the movement last taken in; MoveAs writes
 * those two as well, so the next report is compared with what a key has set. A trial takes the
 * same path with isTrial_ set.
 */
#include "module/app/world/movement/QuveloStateController.h"

#include <array>
#include <optional>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/room/QuestCheck.h"

ENGINE_COMPONENT(QuveloWorld::QuveloStateController, "QuveloWorld.QuveloStateController")
ENGINE_ENUM(QuveloWorld::QUVELO_STATE, NONE, IDLE, WALK, RUN, JUMP_IDLE, JUMP_MOVE, ACTION,
            RESOURCE)
ENGINE_ENUM(QuveloWorld::JUMP_STATE, NONE, TRY_JUMP, TRY_ROCKET_JUMP, TRY_SUPER_JUMP, JUMPING,
            ROCKET_JUMPING, SUPER_JUMPING, FALL, PARACHUTE, LAND)

namespace QuveloWorld {

using VezeZurozu::Net::Account;
using VezeZurozu::Net::AvatarMotions;

namespace {
/// Poses and gestures need firm ground.
bool IsGesture(std::string_view action) {
    constexpr std::string_view kinds[] = {"QW_POSE_", "ANI_", "QW_SELFANI_"};
    return std::ranges::any_of(kinds, [action](auto kind) { return action.starts_with(kind); });
}

bool IsJump(QUVELO_STATE state) {
    return state == QUVELO_STATE::JUMP_IDLE || state == QUVELO_STATE::JUMP_MOVE;
}

// One action is checked under all three types, whichever kind it was.
void CountAction() {
    for (const char* type : {"usegesture", "usepose", "useselfiegesture"}) {
        CheckQuests(type);
    }
}
}  // namespace

// --- Action keys -----------------------------------------------------------------------------------

void QuveloStateController::UpdateActionState(std::string_view key) {
    // Must come before Take, since Act and SetRepeatAction read the flag.
    isTrial_ = false;
    Take(key);
}

void QuveloStateController::TryOut(std::string_view key) {
    // One trial may follow another.
    if (!isTrial_) {
        // Only a pose that goes on by itself is worth returning to; after anything else pose_ is
        // empty. During a trial this is skipped, or the first trial's action would replace the
        // real pose.
        bool poses = currState_ == QUVELO_STATE::ACTION && IsAlwaysRepeated();
        pose_ = poses ? currAction_ : "";
    }
    isTrial_ = true;
    Take(key);
}

void QuveloStateController::EndTrial() {
    // Going through SYNC_ACTION brings the pose back without counting it for quests, and clears
    // isTrial_. With no pose stored, the trial simply runs on until another key or a movement ends
    // it.
    if (isTrial_ && !pose_.empty()) UpdateActionState("SYNC_ACTION:" + pose_);
}

void QuveloStateController::Take(std::string_view key) {
    if (key == "REPEAT" || key == "ONCE") return SetRepeatAction(key == "REPEAT");
    std::vector<std::string> parts = engine::Text::Split(key, ':');
    bool isLocal = Account::IsMe(Object().name);
    if (parts[0] == "SYNC_ACTION") {
        // An avatar already in this action is left alone, so a repeated sync does not restart it.
        bool isNew =
            parts.size() > 1 && (currState_ != QUVELO_STATE::ACTION || currAction_ != parts[1]);
        if (isNew) Act(parts[1]);
        return;
    }
    if (parts[0] == "COMBINE_ACTION") {
        // Needs both the action and the lead player, as in "COMBINE_ACTION:action:player".
        if (parts.size() < 3) return;
        if (isLocal) CountAction();
        return Act(parts[1], parts[2]);
    }
    // Only by name: a number means nothing here.
    auto state = engine::ReadEnum<QUVELO_STATE>(parts[0]);
    if (!state || !std::isalpha(parts[0][0])) return;
    if (*state != QUVELO_STATE::ACTION || parts.size() < 2) {
        return MoveAs(*state, parts.size() > 1 ? parts[1] : "");
    }
    // Counting is the default: "ACTION:X" and "ACTION:X:True" count, "ACTION:X:false" does not.
    bool counts = parts.size() < 3 || engine::Text::Lower(parts[2]) == "true";
    if (isLocal && counts) CountAction();
    Act(parts[1]);
}

void QuveloStateController::MoveAs(QUVELO_STATE state, std::string_view jump) {
    using enum QUVELO_STATE;
    // A jump name matters only with a jump state: "JUMP_MOVE:fall" stores WALK and FALL, while
    // "RUN:fall" stores RUN and NONE. A jump name that can't be read drops the key before any
    // field changes.
    bool jumps = IsJump(state) && !jump.empty();
    auto jumpState = jumps ? engine::ReadEnum<JUMP_STATE>(jump, engine::LetterCase::Any)
                           : std::optional(JUMP_STATE::NONE);
    if (!jumpState) return;
    // Else whoever ran to a seat and runs on from it would glide, and who gets up on firm ground
    // would hop there.
    move_ = state == RUN                          ? MOVE_STATE::RUN
            : state == WALK || state == JUMP_MOVE ? MOVE_STATE::WALK
                                                  : MOVE_STATE::IDLE;
    jump_ = *jumpState;
    jumps ? JumpTo(state, jump) : Show(state);
}

bool QuveloStateController::IsAlwaysRepeated() const {
    constexpr std::string_view kinds[] = {"QW_POSE", "QW_AC", "QW_ATAC"};
    return std::ranges::any_of(kinds, [this](auto kind) { return currAction_.contains(kind); });
}

void QuveloStateController::SetRepeatAction(bool repeats) {
    if (repeatAction_ == repeats) return;
    repeatAction_ = repeats;
    // For an action that always repeats, or a trial, the wish is only stored; the next Act takes
    // it up.
    if (!IsAlwaysRepeated() && !isTrial_) SetNumber("Repeat", repeats ? 1 : 0);
}

// --- Movement --------------------------------------------------------------------------------------

void QuveloStateController::UpdateMoveState(MOVE_STATE move, JUMP_STATE jump) {
    using enum JUMP_STATE;
    // Repeated reports end here, so an action begun by a key lasts until the movement differs from
    // the last one stored.
    if (move == move_ && jump == jump_) return;
    JUMP_STATE before = std::exchange(jump_, jump);
    move_ = move;
    QUVELO_STATE inAir =
        move == MOVE_STATE::IDLE ? QUVELO_STATE::JUMP_IDLE : QUVELO_STATE::JUMP_MOVE;
    switch (jump) {
        case JUMPING:
        case SUPER_JUMPING:
            // A change of move alone in mid-jump does not start the jump again. SUPER_JUMPING is
            // shown as JUMPING.
            if (before != jump) JumpTo(inAir, "JUMPING");
            break;
        case ROCKET_JUMPING:
            if (before != jump) JumpTo(inAir, "ROCKET_JUMPING");
            break;
        case FALL:
        case PARACHUTE:
            // Walking off an edge comes with no jump before it, so the air state is entered here.
            // After JUMPING the avatar is in it already, and only the number below moves on to
            // FALL.
            if (before == NONE) JumpTo(inAir, engine::EnumName(jump));
            SetNumber("JumpState", float(jump));
            break;
        // currState_ stays in the air for now, so that a later Show still sees wasInAir and plays
        // the ground state. Whoever lands out of an ACTION gets the ground state at once.
        case LAND:
            // It finds its feet, then it stands.
            if (IsJump(currState_)) return SetNumber("JumpState", float(jump));
            [[fallthrough]];
        default:
            Show(move == MOVE_STATE::RUN    ? QUVELO_STATE::RUN
                 : move == MOVE_STATE::WALK ? QUVELO_STATE::WALK
                                            : QUVELO_STATE::IDLE);
    }
}

// --- What is seen ----------------------------------------------------------------------------------

AvatarMotions* QuveloStateController::Motions() const { return Object().Get<AvatarMotions>(); }

void QuveloStateController::SetNumber(std::string_view parameter, float value) const {
    if (Motions()) Motions()->SetNumber(parameter, value);
}

void QuveloStateController::Act(std::string_view action, std::string_view leadPlayer) {
    currState_ = QUVELO_STATE::ACTION;
    currAction_ = action;
    // Who tries something out looks at it until he moves.
    SetNumber("Repeat", IsAlwaysRepeated() || repeatAction_ || isTrial_ ? 1 : 0);
    // The animation side is told IDLE while currState_ says ACTION; the action itself is started
    // by its name below.
    SetNumber("State", float(QUVELO_STATE::IDLE));
    if (!Motions()) return;
    auto* character = Object().Get<CharacterMovementBase>();
    bool swims = character && character->MoveArea() == MOVE_AREA::WATER;
    // The gesture is not played in water, yet currAction_ keeps it, so a sync of the same action
    // is not taken as new.
    if (swims && IsGesture(action)) return Motions()->CancelAnimation();
    Motions()->ChangeAnimation(currAction_, std::string(leadPlayer));
}

void QuveloStateController::JumpTo(QUVELO_STATE state, std::string_view jump) {
    auto jumpState = engine::ReadEnum<JUMP_STATE>(jump, engine::LetterCase::Any);
    // Already in this air state, another jump changes neither currAction_ nor the numbers.
    if (state == currState_ || !jumpState) return;
    currAction_ = jump;
    Change(state);
    SetNumber("JumpState", float(*jumpState));
    if (*jumpState == JUMP_STATE::JUMPING) Play(state);
}

void QuveloStateController::Show(QUVELO_STATE state) {
    // Whoever drives or rides along is seen in the air by this number alone.
    SetNumber("JumpState", float(JUMP_STATE::NONE));
    if (state == currState_) return;
    // Both must be read before Change overwrites currState_. Between ground states, as from IDLE
    // to WALK, the State number is enough; out of the air or an action the new state is also
    // played by name.
    bool wasInAir = IsJump(currState_);
    bool wasActing = currState_ == QUVELO_STATE::ACTION;
    Change(state);
    if (wasInAir || wasActing) Play(state);
}

void QuveloStateController::Change(QUVELO_STATE state) {
    // Has to run while currState_ still tells of the action. Clearing isTrial_ next means that
    // EndTrial no longer brings back the pose of somebody who has moved on.
    if (currState_ == QUVELO_STATE::ACTION && Motions()) Motions()->CancelAnimation();
    isTrial_ = false;
    currState_ = state;
    SetNumber("State", float(state));
}

void QuveloStateController::Play(QUVELO_STATE state) const {
    // The enumerator's name is the animation's name, so renaming a QUVELO_STATE value changes what
    // is asked for here.
    if (Motions()) Motions()->PlayAnimation(engine::EnumName(state));
}

}  // namespace QuveloWorld
