/*
 * Checks that a visit survives calls that fail while the stream itself stays alive. Both tests
 * enter the playground, press buttons of the world's screen, and answer the recorded calls by hand
 * between frames, pushing heartbeats all along. The first test fails the calls throughout and
 * expects the same scene and no second entry; the second loses just the first call of a path and
 * expects things to load later.
 */
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/hub/Errors.h"
#include "module/app/world/item/quick-slot/QuickSlots.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {
namespace {

/// The user does this and that, the line is fine, and no call succeeds.
TEST(LostAnswers, NoneOfThemEndsTheVisit) {
    using engine::RpcStatus;
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    engine::Scene room = engine::Scenes::Active();
    // Counts the streams opened on the path for entering. A rise after `before` means that the
    // room was entered again.
    auto entries = [&visit] {
        return std::ranges::count(visit.server->streams, std::string(QCommon::Enter.path),
                                  [](const auto& stream) { return stream->path; });
    };
    auto before = entries();
    const RpcStatus failures[] = {{RpcStatus::DeadlineExceeded, "", {}},
                                  {RpcStatus::Unavailable, "Socket closed", {}},
                                  {RpcStatus::ResourceExhausted, "", {}},
                                  {RpcStatus::Unimplemented, "", {}},
                                  {RpcStatus::Unknown, "10999", {}}};
    const char* buttons[] = {"RoomUsers",  "Inventory", "Gestures",    "Quest", "Achievement",
                             "Collection", "Friends",   "EventReward", "Shop",  "Camera"};
    for (size_t i = 0; i < std::size(buttons); ++i) {
        // Ten buttons share five failures in turn, so each failure meets two buttons: the
        // deadline, for instance, goes with RoomUsers and Collection.
        const RpcStatus& failure = failures[i % std::size(failures)];
        SCOPED_TRACE(std::string(buttons[i]) + " " + std::to_string(failure.code));
        WorldButtonBind::Pressed(buttons[i]).Raise();
        Static<World::RpcManager>::Instance()->Chat("hello?").Then(
            engine::Always(), {}, VezeZurozu::Net::OnRpcException());
        for (int step = 0; step < 4; ++step) {
            visit.world.Run(0.1);
            // The heartbeat shows that the line is alive, so only the calls are in trouble, and a
            // popup that speaks of the connection would be wrong.
            qwpb::DivisionEvent heartBeat;
            heartBeat.set_eventtype(qwpb::ET_HeartBeat);
            visit.Push(heartBeat);
            for (const auto& call : visit.server->calls)
                call.promise.Give(engine::RpcReply{failure, {}});
            auto* question = WorldBasePopup::FindActive<WorldSystemPopup>();
            if (!question) continue;
            EXPECT_FALSE(question->message->text.contains("connection")) << question->message->text;
            question->OnCancel();
        }
    }
    EXPECT_EQ(engine::Scenes::Active(), room);
    EXPECT_EQ(entries(), before);
    EXPECT_TRUE(visit.IsInRoom());
}

/// The first answer of each call is lost, and each search in the catalogue fails at first.
TEST(LostAnswers, WhatOneNeedsAllTheTimeComesLater) {
    Visit visit;
    LoseCatalogue(visit.world);
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    std::set<std::string> lost;
    // Lives outside of `run`, so later runs go on where the last one stopped and no call is
    // answered twice.
    size_t answered = 0;
    auto run = [&](int seconds) {
        for (int i = 0; i < seconds * 2; ++i) {
            // Minutes of it: a slow phone's frames do.
            for (int frame = 0; frame < 5; ++frame) visit.world.Step(0.1);
            qwpb::DivisionEvent heartBeat;
            heartBeat.set_eventtype(qwpb::ET_HeartBeat);
            visit.Push(heartBeat);
            // The size is read anew each time round, so calls that are made in response to an
            // answer are answered in the same round.
            for (; answered < visit.server->calls.size(); ++answered) {
                auto call = visit.server->calls[answered];
                // `insert` reports true the first time it sees a path. That call runs into the
                // deadline, and later ones on the same path succeed.
                auto code = lost.insert(call.path).second ? engine::RpcStatus::DeadlineExceeded
                                                          : engine::RpcStatus::Ok;
                call.promise.Give(engine::RpcReply{{code, "", {}}, {}});
            }
        }
    };
    run(30);
    EXPECT_TRUE(VezeZurozu::Net::RoomController::Find<QuickSlots>()->IsLoaded());
    for (const char* button : {"Inventory", "Gestures", "Shop", "ShootingCollection"}) {
        WorldButtonBind::Pressed(button).Raise();
        run(31);
        auto lists = engine::Scenes::All<WhyEmpty>();
        ASSERT_FALSE(lists.empty()) << button;
        EXPECT_TRUE(lists.front()->again->Active()) << button;
        // Closed before the next button, so that the lists found then aren't those of this one.
        WorldPopupUIController::Instance()->CloseAll();
        run(1);
    }
}

}  // namespace
}  // namespace QuveloWorld
