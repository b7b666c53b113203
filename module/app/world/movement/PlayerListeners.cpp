/*
 * Turns what the room reports about one player into changes on that player's scene object. The
 * object's name is the key: three of the listeners subscribe under it in Init, once the base Init
 * has run, while WatcherListener raises the next event for it on each frame. From there, action
 * keys go to QuveloStateController, a busy status adds or removes OthersCamera, and a taken
 * picture plays an effect on the stick.
 */
#include "module/app/world/movement/PlayerListeners.h"

#include "engine/base/Record.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/SelfieStick.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/OthersCamera.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::ActionListener, "QuveloWorld.ActionListener")
ENGINE_COMPONENT(QuveloWorld::WatcherListener, "QuveloWorld.WatcherListener")
ENGINE_COMPONENT(QuveloWorld::ChangeStatusListener, "QuveloWorld.ChangeStatusListener")
ENGINE_COMPONENT(QuveloWorld::TakePictureListener, "QuveloWorld.TakePictureListener")

namespace QuveloWorld {

using VezeZurozu::Net::StreamDispatcherBase;

void ActionListener::Init(StreamDispatcherBase* dispatcher) {
    StreamListener::Init(dispatcher);
    if (!evt) return;
    (*evt)[Object().name].Add(
        *this, [this](const std::string&, const VezeZurozu::Net::World::ShortAction& action) {
            // The local player's own character answers, not the object this listener sits on;
            // without such a character the request goes unanswered.
            if (action.key == "REQUEST_SYNC") {
                auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
                if (user) user->AnswerSync();
            } else if (auto* states = Object().Get<QuveloStateController>()) {
                states->UpdateActionState(action.key);
            }
        });
}

void WatcherListener::OnFrame() {
    if (evt) evt->RaiseNextEvent(Object().name);
}

void ChangeStatusListener::Init(StreamDispatcherBase* dispatcher) {
    StreamListener::Init(dispatcher);
    if (!evt) return;
    (*evt)[Object().name].Add(
        *this, [this](const std::string&, qwpb::RoomPlayer_Busy status) { Show(status); });
}

void ChangeStatusListener::ShowAsListed() {
    // For a player who is not registered or has no state yet, currStatus_ and the camera stay as
    // they were.
    PlayerInfo* player = WorldPlayerRegistry::Get(Object().name);
    if (player && player->member.state) Show(player->member.state->busystatus());
}

void ChangeStatusListener::Show(qwpb::RoomPlayer_Busy status) {
    currStatus_ = status;
    bool isSelfie = status == qwpb::RoomPlayer_Busy_B_Selfie;
    auto* motions = Object().Get<VezeZurozu::Net::AvatarMotions>();
    if (motions) motions->SetNumber("BlendRightHand", isSelfie ? 1 : -1);
    auto* camera = Object().Get<OthersCamera>();
    // Looking for the camera first lets the same status come twice, as from OnStart and then an
    // event: a second selfie status adds no second camera.
    if (isSelfie && !camera) Object().Add<OthersCamera>();
    if (!isSelfie && camera) DestroyNow(*camera);
}

void TakePictureListener::Init(StreamDispatcherBase* dispatcher) {
    StreamListener::Init(dispatcher);
    if (!evt) return;
    (*evt)[Object().name].Add(*this, [this](const std::string&) {
        auto* selfie = Object().Get<SelfieStick>();
        // Without a stick there is no place for the flash, so the event is dropped.
        if (!selfie || !selfie->Stick()) return;
        engine::Dispatcher::Start(VezeZurozu::Net::Misc::PlayEffect(
            "FX_SelfieFlash", engine::Ref(*selfie->Stick()), 0, true));
    });
}

}  // namespace QuveloWorld
