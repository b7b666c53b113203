/*
 * Makes the user's avatar play gestures, either through its movement controller or as a trial
 * through its state controller. A trial goes in steps: TryOut waits for the motion to begin,
 * WhileTriedOut waits until it is no longer played, and EndTrial ends the state. ShowPreview runs
 * these steps around a popup, and preview_ holds that routine so that a new preview can replace
 * it.
 */
#include "module/app/world/gesture/Gestures.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/gesture/WorldGesturePreviewPopup.h"
#include "module/app/world/gesture/WorldGesturesPopup.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::Gestures, "QuveloWorld.Gestures")
ENGINE_COMPONENT(QuveloWorld::WorldGesturePreviewPopup, "QuveloWorld.WorldGesturePreviewPopup",
                 message)

namespace QuveloWorld {

using VezeZurozu::Net::AvatarMotions;

namespace {
const engine::HeldKey repeatKey("RepeatAction");

bool IsPlaying(const std::string& contentId) {
    auto* motions = WorldPlayerRegistry::Local<AvatarMotions>();
    return motions && motions->PlayingGesture() == contentId;
}

/// Also while its motion is still coming; not once the user has walked on.
bool IsTried(const std::string& contentId) {
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    return states && states->currState() == QUVELO_STATE::ACTION &&
           states->currAction() == contentId;
}
}  // namespace

void Gestures::Init() {
    WorldButtonBind::Pressed("Gestures").Add(*this, WorldGesturesPopup::Toggle);
    UIBlockArea::Changed().Add(*this, [] {
        if (UIBlockArea::Message(UIBlockSetting::UIType::Gesture))
            WorldBasePopup::CloseActive<WorldGesturesPopup>();
    });
}

void Gestures::OnPlayer(PlayerInfo& player) {
    // The stored choice is applied again for a local player that plays. Repeat passes over the
    // channel or the state controller if it isn't there.
    if (player.IsLocal() && player.Plays()) Repeat(IsRepeated());
}

void Gestures::Play(const std::string& contentId) {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    if (user) user->UpdateActionKey("ACTION:" + contentId);
}

bool Gestures::IsRepeated() { return NativePreference::GetInt(repeatKey) == 1; }

void Gestures::SetRepeated(bool isRepeated) {
    NativePreference::SetInt(repeatKey, isRepeated ? 1 : 0);
    // The choice is stored first, so without a room it isn't lost: OnPlayer reads it later.
    if (auto* room = VezeZurozu::Net::RoomController::Find<Gestures>()) room->Repeat(isRepeated);
}

void Gestures::Repeat(bool isRepeated) const {
    if (auto* moves = Channel<World::MoveEvent>()) moves->Send(isRepeated ? "REPEAT" : "ONCE", 0);
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    if (states) states->SetRepeatAction(isRepeated);
}

void Gestures::Preview(const std::string& contentId, const std::string& message) {
    // A stopped routine doesn't reach its own Close, so the old popup has to be closed here before
    // the next one starts.
    preview_.Stop();
    WorldBasePopup::CloseActive<WorldGesturePreviewPopup>();
    preview_ = Start(ShowPreview(contentId, message));
}

// The texts are taken by value because the routine goes on after the call that started it has
// returned.
engine::Routine Gestures::ShowPreview(std::string contentId, std::string message) {
    if (!co_await TryOut(contentId, "ACTION:" + contentId + ":false")) co_return;
    engine::Ref popup(
        WorldBasePopup::Create<WorldGesturePreviewPopup>(WorldBasePopup::LAYER::CONTENTS));
    if (!popup) co_return;
    popup->message->text = MasterData::WorldLocalization::Get(message);
    popup->Open();
    co_await WhileTriedOut(contentId);
    // The popup may have gone during the wait.
    if (popup) popup->Close();
    // Who sits on a bench goes on sitting there.
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    // Only while the state still names this content: if the avatar has gone on to another action,
    // that one must not be ended.
    if (states && states->currAction() == contentId) states->EndTrial();
}

engine::RoutineOf<bool> Gestures::TryOut(std::string contentId, std::string key) {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    // A user who is steering the avatar gets no trial.
    if (!user || !states || glm::length(user->input()) > 0) co_return false;
    states->TryOut(key);
    constexpr double patience = 10;
    double asked = engine::Time::Real();
    // Three things end the wait: the motion plays, the state has left this action, or more than
    // ten seconds of real time have passed. The second needs the state to name the content by the
    // first look, or the wait would end at once.
    co_await engine::Until([contentId, asked] {
        return IsPlaying(contentId) || !IsTried(contentId) ||
               engine::Time::Real() - asked > patience;
    });
    // The motion alone decides the answer, whichever of the three ended the wait.
    co_return IsPlaying(contentId);
}

engine::Routine Gestures::WhileTriedOut(std::string contentId) {
    // It also ends when the local player is gone, since IsPlaying is false then.
    co_await engine::Until([contentId] { return !IsPlaying(contentId); });
}

}  // namespace QuveloWorld
