/*
 * Drives a simulated visit to a world and checks what becomes of the user when the line to the
 * server breaks or the server sends him away. The tests share one pattern: bring the visit into
 * some state, break or end the stream, then poll with Until for the outcome. A return is played in
 * a fixed order: wait for a new stream, open it, then send the room, the players and the user's
 * appearance again. Leaving is recognised by a change of the active scene, so each test that ends
 * outside notes the scene beforehand.
 */
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/capture/WorldCameraPopup.h"
#include "module/app/world/capture/WorldCaptureResultController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {
namespace {

// Fills only the type and the sender. The payload that belongs to the type is set by the caller
// before the event is pushed.
qwpb::DivisionEvent Told(qwpb::EventType type, const std::string& sender) {
    qwpb::DivisionEvent event;
    event.set_eventtype(type);
    event.set_sender(sender);
    return event;
}

/// Worlds may come back by themselves.
void AllowComingBack() {
    // Each test that expects a return calls this after creating its Visit and before breaking the
    // line. The tests that refuse the user or send him away leave it out.
    ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(R"({"json":{"useReconnectAndroid":{"real":true,"rc":true}}})");
    };
}

// The name goes into the trace of a failing check. As begin is a plain function pointer, the
// lambdas can't capture anything: all they need has to come through the Visit.
struct Moment {
    const char* name;
    void (*begin)(Visit&);
};

// All seven moments run in one and the same visit, so each starts from what the previous return
// has left behind. Something not cleaned up after riding, for instance, would make the wait before
// sitting fail.
TEST(BrokenLine, WhateverTheUserIsDoingTheRoomGoesOn) {
    const Moment moments[] = {
        {"takes a picture", [](Visit&) { WorldButtonBind::Pressed("Camera").Raise(); }},
        {"talks in private",
         [](Visit& visit) {
             auto answer = Told(qwpb::ET_AnswerOneToOne, "bob");
             answer.mutable_answeronetoone()->set_sender("bob");
             visit.Push(answer);
         }},
        {"rides",
         [](Visit& visit) {
             auto vehicle = Told(qwpb::ET_CreateVehicle, "me");
             vehicle.mutable_vehiclecreate()->set_vehicleid("v");
             vehicle.mutable_vehiclecreate()->set_vehicle("scooter");
             vehicle.mutable_vehiclecreate()->set_ownerid("me");
             visit.Push(vehicle);
         }},
        {"sits",
         [](Visit& visit) {
             auto seat = Told(qwpb::ET_SetActionObject, "me");
             seat.set_actionobjectid("/Benches/Left");
             visit.Push(seat);
         }},
        {"tries clothes on",
         [](Visit& visit) {
             auto mannequin = Told(qwpb::ET_Mannequin, "me");
             mannequin.set_mannequin("/Mannequins/Picnic#0");
             visit.Push(mannequin);
         }},
        {"fishes",
         [](Visit& visit) {
             auto fishing = Told(qwpb::ET_ReadyFishing, "me");
             fishing.mutable_readyfishing()->set_playerid("me");
             fishing.mutable_readyfishing()->set_fishingspot("playground_right");
             visit.Push(fishing);
         }},
        {"shoots",
         [](Visit& visit) {
             auto shooting = Told(qwpb::ET_SetShootingRange, "me");
             shooting.mutable_setshootingrange()->set_objectid("/Range/Booth");
             visit.Push(shooting);
         }},
    };
    Visit visit;
    AllowComingBack();
    // Plays the server's side of an entry, and serves both the first entry and every return. Bob
    // has to be in the list each time, as the private talk is held with him.
    auto enter = [&visit] {
        visit.TellOfRoom("playground");
        auto list = Told(qwpb::ET_Players, "");
        qwpb::RoomPlayer& bob = *list.mutable_roomplayerlist()->add_players();
        bob.set_accountid("bob");
        bob.set_quvelometa("{}");
        visit.Push(list);
        visit.Appear();
    };
    enter();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    // Used in both directions: a moment counts as begun once at least one of the four conditions
    // fails, and as cleared away only when all four hold again. The loading screen is among them,
    // so a return that never takes it down fails too.
    auto isFree = [] {
        return !WorldFlags::IsBusy() && !WorldFlags::Is(isVehicle) && !CharacterSeat::Of("me") &&
               !Loading::HasLoading();
    };
    for (const Moment& moment : moments) {
        SCOPED_TRACE(moment.name);
        ASSERT_TRUE(visit.Until(isFree));
        moment.begin(visit);
        EXPECT_TRUE(visit.Until([&] { return !isFree(); }));
        // Taken before the line breaks, since a new stream shows only by the number growing: with
        // 1 stream noted, the wait ends when there are 2. Counted afterwards, a quick reconnect
        // would already be included and the wait would never end.
        size_t streams = visit.server->streams.size();
        visit.BreakLine();
        ASSERT_TRUE(visit.Until([&] { return visit.server->streams.size() > streams; }));
        // The new stream must be open before the entry is played again, for enter pushes its
        // events into the visit at once.
        visit.server->Stream(QCommon::Enter).Open();
        enter();
        EXPECT_TRUE(visit.Until(isFree));
        EXPECT_TRUE(visit.IsInRoom());
        // A successful return asks nothing: no system popup may be left over from the break.
        EXPECT_FALSE(WorldBasePopup::FindActive<WorldSystemPopup>());
    }
}

// Entering again sends the user's looks along. The test reads them from the request itself and
// makes sure that they are the owned ones, not those worn at the moment of the break.
TEST(BrokenLine, WhatIsOnlyTriedOnIsNotToldAsTheUsersOwn) {
    Visit visit;
    AllowComingBack();
    visit.TellOfRoom("playground");
    visit.Appear();
    auto isOwnKnown = [] {
        auto* clothes = WorldPlayerRegistry::Local<AvatarClothes>();
        return clothes && clothes->Own();
    };
    // The own looks have to be known before something else is tried on, otherwise there would be
    // nothing to tell apart from it.
    ASSERT_TRUE(visit.Until(isOwnKnown));
    auto decorate = Told(qwpb::ET_Decorate, "me");
    decorate.mutable_decoration()->set_category("ClothesShoes");
    decorate.mutable_decoration()->set_item("tried_on");
    decorate.mutable_decoration()->set_itemtime(5);
    visit.Push(decorate);
    // Without this wait the last check could pass merely because the item had never reached the
    // avatar.
    ASSERT_TRUE(visit.Until([&] { return visit.avatar->Metadata.ToJSON().contains("tried_on"); }));
    size_t streams = visit.server->streams.size();
    visit.BreakLine();
    ASSERT_TRUE(visit.Until([&] { return visit.server->streams.size() > streams; }));
    auto& stream = visit.server->Stream(QCommon::Enter);
    stream.Open();
    // The request is written some time after the stream opens, and front() on an empty list would
    // be undefined.
    ASSERT_TRUE(visit.Until([&] { return !stream.written.empty(); }));
    std::string told = stream.Written<qwpb::ReqEnter>().front().enter().quvelometa();
    // Empty looks fail as well: they don't contain the item either, but would tell the server
    // nothing.
    EXPECT_FALSE(told.empty() || told.contains("tried_on")) << told;
}

// Neither moment lets the avatar appear, so the user isn't in the room when the line breaks.
// Errors::TryReconnect refuses as long as no map is loaded, and a question takes the place of the
// silent return.
TEST(BrokenLine, WhoIsNotInYetIsAskedAndLedHome) {
    const Moment moments[] = {
        {"before the room is known", [](Visit&) {}},
        {"while the map comes", [](Visit& visit) { visit.TellOfRoom("playground"); }},
    };
    for (const Moment& moment : moments) {
        SCOPED_TRACE(moment.name);
        // Each moment needs a visit of its own, because the previous one has ended outside the
        // room.
        Visit visit;
        AllowComingBack();
        moment.begin(visit);
        engine::Scene room = engine::Scenes::Active();
        visit.BreakLine();
        ASSERT_TRUE(visit.Until([] { return WorldBasePopup::FindActive<WorldSystemPopup>(); }));
        visit.Answer(false);
        ASSERT_TRUE(visit.Until([&] { return engine::Scenes::Active() != room; }));
        // A changed scene alone isn't enough: the avatar must hang under the home object again,
        // not go down with the room.
        EXPECT_EQ(visit.avatar->Object().Parent(), visit.home.Get());
    }
}

// The server's code travels as the detail of an Unknown status that ends the entry stream.
// Whatever way of telling belongs to the code, the scene must change in the end.
TEST(BrokenLine, WhomTheRoomRefusesForWhateverReasonComesHome) {
    // Told in a question, in a toast, in the log, and not at all.
    for (const char* code : {"10009", "10040", "10030", "10209"}) {
        SCOPED_TRACE(code);
        Visit visit;
        engine::Scene room = engine::Scenes::Active();
        visit.server->Stream(QCommon::Enter).End({engine::RpcStatus::Unknown, code, {}});
        EXPECT_TRUE(visit.Until([&] {
            // Closing happens inside the polled condition because not every code brings up a
            // question, and it isn't known when one comes. Each poll closes whatever is there and
            // then looks at the scene.
            if (auto* question = WorldBasePopup::FindActive<WorldSystemPopup>()) question->Close();
            return engine::Scenes::Active() != room;
        }));
    }
}

TEST(BrokenLine, WhoIsSentAwayCanKeepThePictureThatWasTaken) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    RoomController::Find<ICapture>()->ShowResult(engine::Make<engine::Texture>(8, 8),
                                                 ICapture::ContentType::Camera);
    engine::Scene room = engine::Scenes::Active();
    visit.ThrowOut();
    visit.Answer(true);
    // Two seconds give a premature departure time to happen. The scene must still be the same, as
    // Errors::Leave waits while the result holds unsaved work.
    visit.world.Run(2);
    EXPECT_EQ(engine::Scenes::Active(), room);
    auto* taken = WorldBasePopup::FindActive<WorldCaptureResultController>();
    ASSERT_TRUE(taken);
    // Closing the result ends that wait, and only then may the scene change.
    taken->Close();
    EXPECT_TRUE(visit.Until([&] { return engine::Scenes::Active() != room; }));
}

TEST(BrokenLine, WhoIsSentAwayWhileFilmingSeesTheFilm) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    WorldButtonBind::Pressed("Camera").Raise();
    visit.world.Run(0.5);
    // Held as a Ref and not as a plain pointer, since the popup goes away during the test and the
    // later check of !camera relies on noticing that.
    engine::Ref camera = WorldBasePopup::FindActive<WorldCameraPopup>();
    ASSERT_TRUE(camera);
    camera->videoRecorder->useMicrophone = false;
    camera->OnToggleMode();
    camera->OnCaptureButtonClick();
    // Lets the recording run for a while, so that there is a film to show when the user is sent
    // away.
    visit.world.Run(2.5);
    visit.ThrowOut();
    visit.Answer(true);
    auto taken = [] { return WorldBasePopup::FindActive<WorldCaptureResultController>(); };
    // Both must hold: the result is up and the camera is gone. Leaving takes the camera away
    // first, and the film appears in its place.
    ASSERT_TRUE(visit.Until([&] { return taken() && !camera; }));
    engine::Scene room = engine::Scenes::Active();
    taken()->Close();
    EXPECT_TRUE(visit.Until([&] { return engine::Scenes::Active() != room; }));
}

}  // namespace
}  // namespace QuveloWorld
