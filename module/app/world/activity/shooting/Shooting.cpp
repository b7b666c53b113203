/*
 * Runs the shooting game for the whole room: the user's wishes go to the server as calls, and what
 * happens to anyone comes back as events. A stay stands for one player at one booth; it begins
 * with OnSetShootingObject, or with OnPlayer for those who were already shooting, and ends with
 * OnEndShooting. The user's own stay also carries the WorldShootingController that plays the
 * rounds. Each shot goes through TellShot, which waits for the server's answer and, through told_,
 * for the event that the room hears. The boards at the booths are filled by AskRecords and by the
 * end of each game.
 */
#include "module/app/world/activity/shooting/Shooting.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/activity/shooting/ShootingBonus.h"
#include "module/app/world/activity/shooting/WorldShootingCollectionPopup.h"
#include "module/app/world/activity/shooting/WorldShootingController.h"
#include "module/app/world/activity/shooting/WorldShootingRewardPopup.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Shooting, "QuveloWorld.Shooting")

namespace QuveloWorld {

namespace {

World::RpcManager* Server() { return Static<World::RpcManager>::Instance(); }

/// The booth's board shows who was best.
template <typename Told>
void NoteRecord(const Told& told) {
    auto* booth = WorldShootingObjectArea::Find(told.objectid());
    if (booth && booth->UpdateHighScore(told.nickname(), told.score())) booth->DisplayHighScore();
}

}  // namespace

// --- The user --------------------------------------------------------------------------------------

void Shooting::OnClickShootingObject(const std::string& place) {
    // A second tap while the costumes are still being looked up starts nothing.
    if (!MayBegin() || !asking_.Done()) return;
    asking_ = Start(Enter(place));
}

// The place is taken by value, as the routine goes on after the caller's string may be gone.
engine::Routine Shooting::Enter(std::string place) {
    std::vector<std::string> owned = co_await FindOwnedCostumes();
    // Looking up the costumes can take seconds, so what held at the tap is checked once more.
    if (!MayBegin()) co_return;
    Ask([=] { return World::SetShootingObjectEvent::Send(place, owned); });
}

void Shooting::SendLeave() {
    Insist([] { return World::EndShootingEvent::Send(); });
}

void Shooting::Report(int64_t score) {
    // Runs on the user's stay, which TellShot and OnAnswer look up again without checking for
    // null.
    if (auto* stay = StayOf(Account::id())) engine::Dispatcher::Start(TellShot(score), *stay);
}

// Sends the shot at most twice. The server's own answer comes first; failing that, the event to
// the room proves that the shot counted, and an answer is made from it instead of firing again.
// Only a call that was lost without such an event is repeated; another error ends the loop at
// once.
engine::Routine Shooting::TellShot(int64_t score) {
    engine::RpcStatus failure;
    for (int attempt = 0; attempt < 2 && Server(); ++attempt) {
        // Cleared before the call goes out, or the event of the shot before would pass for this
        // one.
        told_ = nullptr;
        auto shot = Server()->GetShooting(score);
        // The answer comes right after what the room is told.
        constexpr double soon = 1;
        double until = engine::Time::Real() + Patience;
        co_await engine::While([&] {
            // Once the event is in, the wait ends a second later at most. With Patience at 10 and
            // the event after 2 seconds, until falls to 3; in later frames the minimum keeps it
            // there.
            if (told_) until = std::min(until, engine::Time::Real() + soon);
            return shot.Waiting() && engine::Time::Real() < until;
        });
        engine::Result<qwpb::ResShooting> answer =
            engine::Error{"", engine::RpcStatus::DeadlineExceeded};
        // Without an answer the result remains DeadlineExceeded, which is handled below like an
        // error from the call itself.
        if (!shot.Waiting()) answer = shot.Take();
        if (answer) co_return OnAnswer(*answer);
        if (told_) {
            auto* own = StayOf(Account::id())->Object().Get<WorldShootingController>();
            // Knows only what the event told: items and the change in the world ranking stay
            // empty, and the shots left come from the user's own controller.
            qwpb::ResShooting heard;
            heard.set_score(told_->score());
            heard.set_total_score(told_->total_score());
            heard.set_remain_shooting_coin(own ? own->ShotsLeft() : 0);
            co_return OnAnswer(heard);
        }
        failure = VezeZurozu::Net::CallFailure(answer.Error());
        if (!VezeZurozu::Net::IsLost(failure)) break;
    }
    OnFailed(failure, "Shooting");
    auto* own = StayOf(Account::id())->Object().Get<WorldShootingController>();
    own ? own->EndGame() : Leave();
}

void Shooting::OnAnswer(const qwpb::ResShooting& answer) {
    Debug::LogFormat("ResShooting {0}", answer.ShortDebugString());
    // A negative score or total is the server's refusal: no reward is taken and the user leaves
    // the booth.
    if (answer.score() < 0 || answer.total_score() < 0) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_SkiJump_AbusingUser");
        return Leave();
    }
    for (const auto& item : answer.item()) Reward::Of(item).Take();
    auto* boards = Find<IRankingBoards>();
    if (boards && answer.rankupworld()) boards->RefreshWorldRanking();
    auto* own = StayOf(Account::id())->Object().Get<WorldShootingController>();
    if (own) own->OnShooting(answer);
}

void Shooting::Retry() {
    // Stops a request that is still under way, so only the newest one can begin a game.
    asking_.Stop();
    asking_ = Start(AskRetry());
}

engine::Routine Shooting::AskRetry() {
    std::vector<std::string> owned = co_await FindOwnedCostumes();
    auto* stay = StayOf(Account::id());
    if (!stay || !Server()) co_return;
    // The reference is held so that a stay which ends before the call is made or answered reads as
    // null. The call itself is still returned, as Insist expects one.
    Insist([this, owned, stay = engine::Ref(stay)] {
        auto sent = Server()->GetRetryShooting(owned);
        if (!stay) return sent;
        // Nobody else is told of it: the reply moves the user on.
        sent.Then(*stay, [this, stay](const auto&) {
            Heard(Account::id());
            if (auto* own = stay->Object().Get<WorldShootingController>()) own->Begin();
        });
        return sent;
    });
}

void Shooting::OnClickShootingReward() {
    if (!Server()) return;
    Server()->GetShootingTotalScore().Then(
        *this, [](const auto& answer) { WorldShootingRewardPopup::Show(answer.total_score()); },
        OnRpcException());
}

// --- What the server tells -------------------------------------------------------------------------

void Shooting::Init() {
    // Bound before the check for the dispatcher, because the collection can be opened without it.
    WorldButtonBind::Pressed("ShootingCollection").Add(*this, [] {
        WorldShootingCollectionPopup::Show();
    });
    if (!Dispatcher()) return;
    // Ties a channel to one of the handlers below and drops empty messages, so the handlers can
    // take theirs by reference.
    auto hear = [this](auto* channel, auto handle) {
        channel->handler.Add(*this, [this, handle](const std::string& user, const auto* told) {
            if (told) (this->*handle)(user, *told);
        });
    };
    hear(Channel<World::SetShootingObjectEvent>(), &Shooting::OnSetShootingObject);
    hear(Channel<World::ShootingEvent>(), &Shooting::OnShooting);
    hear(Channel<World::EndShootingEvent>(), &Shooting::OnEndShooting);
}

void Shooting::Term() {
    Activity::Term();
    WorldFlags::Set(hasShootingArea, false);
}

void Shooting::AskRecords() {
    // Also ends the repeated asking: after a failure it is tried again every 10 seconds until
    // there is no booth or no server any more.
    if (!WorldShootingObjectArea::IsExist() || !Server()) return;
    Server()->GetShootingRangeInfo().Then(
        *this,
        [](const auto& answer) {
            for (const auto& info : answer.info()) NoteRecord(info);
        },
        [this](const auto&...) {
            // Until then the boards are empty.
            constexpr double later = 10;
            engine::After(*this, later, [this] { AskRecords(); });
        });
}

// For players who were shooting before the user came. Only the stay and its points are set here;
// the look has to wait for the avatar, in OnAvatar.
void Shooting::OnPlayer(PlayerInfo& player) {
    const auto& state = player.member.state;
    // After a broken connection the user is free.
    if (!state || state->shootingplayer().objectid().empty() || player.IsLocal()) return;
    const auto& told = state->shootingplayer();
    BeginStay<ShootingStay>(player.userId, told.objectid()).points = told.score();
}

void Shooting::OnAvatar(PlayerInfo& player) {
    if (auto* stay = StayOf<ShootingStay>(player.userId)) stay->Appear();
}

void Shooting::OnSetShootingObject(const std::string& user, const qwpb::DESetShootingRange& told) {
    Debug::LogFormat("OnSetShootingObject (sender:{0}) {1} {2}", user, told.nickname(),
                     told.objectid());
    // Comes before the check for the player, so the answer is noted even if he isn't registered.
    Heard(user);
    if (!WorldPlayerRegistry::Get(user)) return;
    auto& stay = BeginStay<ShootingStay>(user, told.objectid());
    stay.Appear();
    // Only the user's own stay gets a controller; for others the events are enough.
    if (stay.isMe) stay.Object().Add<WorldShootingController>().Begin();
}

void Shooting::OnShooting(const std::string& user, const qwpb::DEShooting& told) {
    // Kept as a copy, because the message belongs to the channel; TellShot watches this pointer
    // while it waits.
    if (Account::IsMe(user)) told_ = std::make_shared<const qwpb::DEShooting>(told);
    if (auto* stay = StayOf<ShootingStay>(user)) stay->points = told.score();
    auto* booth = WorldShootingObjectArea::Find(told.objectid());
    if (booth && WorldPlayerRegistry::Get(user))
        booth->ShowScore(VezeZurozu::Net::GetUserName(user), told.score());
}

void Shooting::OnEndShooting(const std::string& user, const qwpb::DEExitShootingRange& told) {
    Heard(user);
    // The record goes to the booth named in the message and so doesn't depend on the stay, which
    // ends in the next line.
    NoteRecord(told);
    End(user);
    if (auto* avatar = WorldPlayerRegistry::Get<QuveloStateController>(user))
        avatar->UpdateActionState("IDLE");
    if (auto* boards = Find<IRankingBoards>()) boards->RefreshRoomRanking(*this);
}

// --- Rankings --------------------------------------------------------------------------------------

bool Shooting::AskRoomRanking(Show show) {
    if (!WorldShootingObjectArea::IsExist() || !Server()) return false;
    Server()->GetShootingRangeRoomRanking().Then(*this, [show](const auto& answer) {
        show(SCORE_TYPE::SCORE, {answer.roomrank().begin(), answer.roomrank().end()});
    });
    return true;
}

}  // namespace QuveloWorld
