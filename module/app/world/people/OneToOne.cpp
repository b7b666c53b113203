/*
 * Runs private talks between the user and one other player, from the question to the end of the
 * talk. Request leads through the checks to Ask, and an incoming question leads to AnswerTo; a yes
 * on either side ends in BeginTalk, which sets partner_, the isOneToOne flag and a stage object.
 * EndTalk undoes these and is reached from the room's event, Quit, Term and players who go away.
 * The two PeerQuestion members keep the outgoing and the incoming question apart. Init has to run
 * first, since it connects the room's events to these methods.
 */
#include "module/app/world/people/OneToOne.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/People.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/people/LookAt.h"
#include "module/app/world/room/IPortraitMode.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::OneToOne, "QuveloWorld.OneToOne")

namespace QuveloWorld {

using MasterData::WorldLocalization;
using Answered = qwpb::DEAnswerOneToOne;

namespace {

bool NeedsAccount() {
    auto* lobby = World::Connector::instance();
    return lobby && lobby->NeedRegistration && lobby->NeedRegistration();
}

// Compares squared lengths, so no root is needed: 3 units apart gives 9 and is near, 4 units apart
// gives 16 and is far. When either player or their object is missing, nobody counts as far away,
// so a gap in the registry doesn't call a question off.
bool IsFarAway(const std::string& user) {
    constexpr float farSquared = 10;
    PlayerInfo* me = WorldPlayerRegistry::Local();
    PlayerInfo* other = WorldPlayerRegistry::Get(user);
    if (!me || !other || !me->object || !other->object) return false;
    engine::Vector3 way = other->object->Position() - me->object->Position();
    return glm::dot(way, way) >= farSquared;
}

void Tell(std::string_view key, const std::string& user) {
    WorldToast::Show(TOAST_PRESET::NORMAL, std::string(key), GetUserName(user));
}

}  // namespace

void OneToOne::Init() {
    WorldFlags::Set(isOneToOne, false);
    // Blocking the partner in the middle of a talk ends it through the room, so that the other
    // side is told as well.
    BlockUserRegistry::Changed().Add(*this, [this](const std::string& user, bool isBlocked) {
        if (isBlocked && user == partner_) Quit();
    });
    if (!Dispatcher()) return;
    Channel<World::AskOneToOneEvent>()->handler.Add(
        *this, [this](const std::string& user) { Start(AnswerTo(user)); });
    Channel<World::AnswerOneToOneEvent>()->handler.Add(
        *this, [this](const std::string& user, auto answer) { OnAnswer(user, answer); });
    Channel<World::CancelOneToOneEvent>()->handler.Add(
        *this, [this](const std::string& user, auto) { OnCancel(user); });
    Channel<World::QuitOneToOneEvent>()->handler.Add(*this, [this](const std::string& user) {
        // Has to come before EndTalk, which clears partner_. Without a talk, or when the user has
        // quit, there is no toast.
        if (!partner_.empty() && !Account::IsMe(user)) Tell("QW_Toast_1on1Mode_Ended", user);
        EndTalk();
    });
}

// --- The user asks ---------------------------------------------------------------------------------

void OneToOne::Request(const std::string& user) {
    // CheckPortrait returns true when the phone has to be turned first, and then keeps `again` to
    // call later. That runs the whole Request anew, so every check is made once more with the
    // state of that moment.
    auto* portrait = Find<IPortraitMode>();
    auto again = [self = engine::Ref(this), user] {
        if (self) self->Request(user);
    };
    if (NeedsAccount() || (portrait && portrait->CheckPortrait(again))) return;
    auto* capture = Find<Capture>();
    if (capture && capture->IsSharing()) {
        Start(StopSharingFirst(user));
    } else {
        VezeZurozu::Net::AfterUnblocking(user, [self = engine::Ref(this), user] {
            if (self) self->Start(self->Ask(user));
        });
    }
}

engine::Routine OneToOne::StopSharingFirst(std::string user) {
    bool agreed = co_await WorldSystemPopup::Ask(
        {.text = "QW_Popup_PhotoBoast_Exit_1on1_Info", .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    // Looked up after the wait, because the feature may be gone by the time the user has agreed.
    // Once sharing has stopped, Request starts from the top and now takes its other branch.
    auto* capture = Find<Capture>();
    if (!agreed || !capture) co_return;
    capture->StopSharing([self = engine::Ref(this), user] {
        if (self) self->Request(user);
    });
}

engine::Routine OneToOne::Ask(std::string user) {
    // One at a time.
    if (waiting_.IsOpen()) co_return;
    // Gives back a call that can be made later, so that the same code serves the user's own cancel
    // and the one for distance, with only the reason differing.
    auto cancel = [](qwpb::CancelReason reason) {
        return [reason] { return World::CancelOneToOneEvent::Send(reason); };
    };
    // Calls the question off when the two drift apart while it is open. This only tells the room;
    // the popup closes when the cancellation comes back as an event with the user's own id and
    // OnCancel takes waiting_ back.
    engine::Connection watch = engine::WatchOnce(
        *this, [this, user] { return waiting_.IsOpen() && IsFarAway(user); }, std::identity(),
        [cancel, user](bool) {
            cancel(qwpb::CR_Distance)().Then(engine::Always(), {}, OnRpcException(user));
        });
    co_await waiting_.AskOther(
        {.user = user,
         .ask = PeerQuestion::Telling([user] { return World::AskOneToOneEvent::Send(user); }),
         .takeBack = PeerQuestion::Telling(cancel(qwpb::CR_Cancel))},
        {.text = WorldLocalization::Get("QW_Popup_Requesting_1on1Mode", GetUserName(user)),
         .cancel = WorldLocalization::Cancel()});
    // The watch belongs to this one question. Left running, it could cancel a later one.
    watch.End();
}

void OneToOne::OnAnswer(const std::string& user, int32_t answer) {
    // Closes the question first, whatever the answer is. Ask then resumes with TakenBack and sends
    // no cancel for a question that has been answered.
    waiting_.TakeBack();
    if (answer == Answered::EO_Accept) return BeginTalk(user);
    Tell(answer == Answered::EO_Timeout ? "QW_Toast_Requested_1on1Mode_TimeOut"
                                        : "QW_Toast_Refused_1on1Mode",
         user);
}

/// Both sides hear it.
void OneToOne::OnCancel(const std::string& user) {
    // The sender tells which question is meant: the user's own id stands for the one they asked,
    // another id for the one they were asked. A cancel from somebody who isn't asking now is
    // ignored.
    bool isOwn = Account::IsMe(user);
    if (!isOwn && user != question_.asker()) return;
    (isOwn ? waiting_ : question_).TakeBack();
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Cancle_1on1Mode");
}

// --- The user is asked -----------------------------------------------------------------------------

engine::Routine OneToOne::AnswerTo(std::string user) {
    // The time goes on while the user turns the phone, so nobody has to agree again.
    auto isAsking = [self = engine::Ref<OneToOne>(*this), user] {
        return self && self->question_.asker() == user;
    };
    auto agree = [this, isAsking] {
        if (isAsking()) question_.Agree();
    };
    // Returning false keeps the question open while the phone is still upright. `agree` then
    // confirms it after the turn, but only if the same person is still asking; isAsking also lets
    // the request to turn the phone end with the question.
    auto mayClose = [this, agree, isAsking] {
        auto* portrait = Find<IPortraitMode>();
        return !portrait || !portrait->CheckPortrait(agree, isAsking);
    };
    auto end = co_await question_.AskUser(
        {.user = user,
         .refuse = PeerQuestion::Telling([] { return World::AnswerOneToOneEvent::Send(false); })},
        {.text = WorldLocalization::Get("QW_Popup_Requested_1on1Mode_Info", GetUserName(user)),
         .confirm = WorldLocalization::OK(),
         .cancel = WorldLocalization::Get("QW_Button_Refuse"),
         .onOverrideConfirm = mayClose});
    // A timeout sends no answer, only a toast. A refusal has already been sent by AskUser, so
    // nothing is left to do for it here.
    if (end == PeerQuestion::End::TimedOut) Tell("QW_Toast_ToRequest_1on1Mode_TimeOut", user);
    if (end == PeerQuestion::End::Agreed && !NeedsAccount()) Accept(user);
}

void OneToOne::Accept(const std::string& user) {
    // The stage is set up only after the room has taken the yes. If the call fails, the user hears
    // why and no talk begins.
    World::AnswerOneToOneEvent::Send(true).Then(
        *this, [this, user](const auto&) { BeginTalk(user); }, OnRpcException(user));
}

// --- The talk --------------------------------------------------------------------------------------

void OneToOne::BeginTalk(const std::string& user) {
    PlayerInfo* other = WorldPlayerRegistry::Get(user);
    // Gone meanwhile: nobody to talk to.
    if (!other || !other->object) return Quit();
    // A talk that is still going on ends completely, with its stage and onEnded, before the next
    // one begins.
    EndTalk();
    // Whoever was looked at from a card: on the stage nobody turns away any more.
    if (auto* look = Find<LookAt>()) look->LookAtSelectedUser("");
    if (auto* popups = WorldPopupUIController::Instance()) popups->CloseAll();
    partner_ = user;
    WorldFlags::Set(isOneToOne, true);
    // The partner is set while the component is being added, because OnStart of the stage already
    // needs it.
    stage_ = engine::SceneObject::Create("Stage", Object())
                 .Add<OneToOneStage>([&](OneToOneStage& stage) { stage.partner = user; });
    VezeZurozu::Net::VELNAR::Breadcrumb("[PrivateChat] (True)");
    onStarted.Raise();
}

void OneToOne::Quit() {
    // The room tells both sides, unless it knows of no talk or can't be reached: then nobody stays in it.
    auto end = [self = engine::Ref(this)] {
        if (self) self->EndTalk();
    };
    // Both outcomes end the talk here. The reply may arrive after this component is gone, which is
    // why `end` holds a Ref and checks it.
    World::QuitOneToOneEvent::Send().Then(
        engine::Always(), [end](const auto&) { end(); },
        [end, tell = OnRpcException()](const engine::RpcStatus& status, const std::string& rpc) {
            end();
            tell(status, rpc);
        });
}

void OneToOne::EndTalk() {
    // Several paths can end the same talk, such as the reply to Quit and the room's own event.
    // Clearing partner_ first lets only one of them through, so onEnded is raised once for each
    // talk.
    if (partner_.empty()) return;
    partner_.clear();
    // Destroyed at once rather than later: the old stage has to give back the camera and the
    // avatars before BeginTalk creates another one that reads their state.
    if (stage_) DestroyNow(stage_->Object());
    WorldFlags::Set(isOneToOne, false);
    VezeZurozu::Net::VELNAR::Breadcrumb("[PrivateChat] (False)");
    onEnded.Raise();
}

void OneToOne::OnPlayerReset(PlayerInfo& player) {
    // The talk can't outlive either of its two players, so the user's own reset ends it just as
    // the partner's does.
    if (player.IsLocal() || player.userId == partner_) EndTalk();
    // Who has asked is gone.
    if (player.userId == question_.asker()) OnCancel(player.userId);
}

}  // namespace QuveloWorld
