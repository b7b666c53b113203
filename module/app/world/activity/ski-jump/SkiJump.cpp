/*
 * Leads each player through a ski jump as the server tells it. What the user does is sent to the
 * server, and the handlers set up in Init turn the events that come back into steps of that
 * player's SkiJumpStay. Who is met in the middle of a jump gets the same steps through OnPlayer,
 * with the seconds already gone. A start must come before flight and landing, as those handlers do
 * nothing without a stay. Records, statistics and the question for the room's ranking are handled
 * here too.
 */
#include "module/app/world/activity/ski-jump/SkiJump.h"

#include <cmath>

#include "engine/base/Enum.h"
#include "engine/base/Math.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ActivityEvents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::SkiJump, "QuveloWorld.SkiJump")

namespace QuveloWorld {

void SkiJump::Init() {
    if (!Dispatcher()) return;
    // In each handler Heard comes before the checks, so it runs for an event without contents too.
    // A start needs a registered player, flight and landing a stay.
    Channel<World::SetSkiJumpObjectEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DEStartSkiJump* told) {
            Heard(user);
            if (told && WorldPlayerRegistry::Get(user)) {
                BeginJump(user, told->skijumpspot(), told->randomseed(), told->ski()).SlideDown();
            }
        });
    Channel<World::StartSkiJumpEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DESkiJumpToJump* told) {
            Heard(user);
            auto* stay = StayOf<SkiJumpStay>(user);
            if (told && stay) stay->Fly(float(told->score()));
        });
    Channel<World::ShowSkiJumpResultEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DESkiJumpToLanding* told) {
            Heard(user);
            auto* stay = StayOf<SkiJumpStay>(user);
            if (!told || !stay) return;
            stay->Land(told->landing(), float(told->score()));
            if (!stay->isMe) return;
            CheckQuests("skijumptry");
            CheckQuests("skijumpgetscore", engine::Text::Of(told->score()));
        });
    Channel<World::EndSkiJumpEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::DEEndSkiJump*) {
            Heard(user);
            End(user);
        });
}

// Stand leaves the stay without a step, so each caller goes on at once with SlideDown, Fly, Land
// or a stored step. OnAvatar counts on that when it calls course.step.
SkiJumpStay& SkiJump::BeginJump(const std::string& user, const std::string& spot, int64_t seed,
                                const std::string& ski) {
    auto& stay = BeginStay<SkiJumpStay>(user, spot);
    stay.Stand(seed, ski);
    return stay;
}

void SkiJump::OnAvatar(PlayerInfo& player) {
    auto* former = StayOf<SkiJumpStay>(player.userId);
    if (!former) return;
    // A new avatar gets the shoes that it has tried on before.
    if (!former->MissesHill()) return former->PutOnSkis();
    // From where it has come to meanwhile.
    const SkiJumpStay::Course course = former->course;
    // The course was copied because Stand writes a new one without a step. A flight that began 3 s
    // ago goes on with since = 3, past its rise of 0.9 s.
    course.step(BeginJump(player.userId, std::string(former->place), course.seed, course.ski),
                float(engine::Time::Now() - course.began));
}

void SkiJump::OnPlayer(PlayerInfo& player) {
    if (!player.member.state || !player.member.state->has_skijumpplayer()) return;
    const qwpb::SkiJumpPlayerInfo& info = player.member.state->skijumpplayer();
    auto begin = [&](const std::string& ski) -> SkiJumpStay& {
        return BeginJump(player.userId, info.skijumpspot(), info.randomseed(), ski);
    };
    // The step began this long ago. With 6 s a slide has no wait left before it, as READY and
    // START are over at 4.4 s.
    auto since = float(info.statustime());
    if (info.has_startskijump()) begin(info.startskijump().ski()).SlideDown(since);
    if (info.has_skijumptojump()) {
        const auto& told = info.skijumptojump();
        begin(told.ski()).Fly(float(told.score()), since);
    }
    if (info.has_skijumptolanding()) {
        const auto& told = info.skijumptolanding();
        begin(told.ski()).Land(told.landing(), float(told.score()), since);
    }
}

void SkiJump::OnPlayerReset(PlayerInfo& player) {
    if (StayOf(player.userId)) Tell("exit");
    Activity::OnPlayerReset(player);
}

// --- What the user does ----------------------------------------------------------------------------

void SkiJump::OnClickSkiJumpObject(const std::string& spot) {
    // The jump itself begins in the handler of SetSkiJumpObjectEvent, not with this request.
    if (MayBegin()) Ask([spot] { return World::SetSkiJumpObjectEvent::Send(spot); });
}

/// It is reckoned from what the room tells, which may be anything.
static int32_t Points(float score) {
    // The limit comes before the cast, since a float beyond int32_t has no defined result there.
    // 2e6 becomes 1000000; a negative score and NaN both fail the comparison and become 0.
    constexpr float most = 1e6F;
    return score > 0 ? int32_t(engine::RoundEven(std::min(score, most))) : 0;
}

void SkiJump::SendTakeOff(float score) {
    Insist([points = Points(score)] { return World::StartSkiJumpEvent::Send(points); });
}

engine::Routine SkiJump::TellRecords(bool inWorld, bool inRoom) {
    // The points are seen first.
    co_await engine::Until(FreeScreen::IsQuiet);
    if (inWorld) WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_SkiJump_WorldRanking_Record");
    if (inRoom) WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_SkiJump_RoomRanking_Record");
}

void SkiJump::SendLanding(float score, WorldSkiJumpController::RESULT result, const char* ending) {
    // Runs with the reply, so a landing that gets none leaves no ending in the statistics here.
    auto records = [this, ending](const qwpb::ResSkiJumpToLanding& told) {
        Start(TellRecords(told.rankupworld(), told.rankuproom()));
        Tell(ending);
    };
    // Points and name are fixed before Insist gets the lambda, so each call of it sends the same,
    // with its own handler for the reply. ShowLanding later compares the name that comes back with
    // the same enum names.
    Insist([this, records, points = Points(score), landing = engine::EnumName(result)] {
        auto sent = World::ShowSkiJumpResultEvent::Send(points, landing);
        sent.Then(*this, records);
        return sent;
    });
}

void SkiJump::SendLeave() {
    Insist([] { return World::EndSkiJumpEvent::Send(); });
}

void SkiJump::Tell(const std::string& result) {
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.skijump.play",
        {{"region", World::Connector::ReferrerRegion()}, {"result", result}},
        AnalyticsType::Ferrow);
}

// --- Rankings --------------------------------------------------------------------------------------

bool SkiJump::AskRoomRanking(Show show) {
    auto* server = Static<World::RpcManager>::Instance();
    // Without a connection or a hill there is nothing to ask. True means that the question is on
    // its way; show is called later, with the reply.
    if (!server || !engine::Scenes::First<WorldSkiJumpObjectArea>()) return false;
    server->GetSkiJumpRoomRanking().Then(*this, [show](const qwpb::ResGetSkiJumpRoomRanking& told) {
        show(SCORE_TYPE::SCORE, {told.roomrank().begin(), told.roomrank().end()});
    });
    return true;
}

}  // namespace QuveloWorld
