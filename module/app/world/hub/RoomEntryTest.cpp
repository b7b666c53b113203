/*
 * Drives a room entry against a scripted server and checks which room is asked for, what ends the
 * stay and what the user reads when something fails. A typical case opens the world, lets the
 * server welcome the user, then pushes an event, reports an error or presses the back key, and
 * lets the clock run before it looks at popups or the next scene. The chosen room is "beach" while
 * the welcomed one has the id "room", so the id in the next request tells where it came from. The
 * parameterized part crosses three ways in with the listed entry failures.
 */
#include "module/app/world/hub/RoomEntry.h"

#include "engine/device/Device.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/app/application/SceneChange.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/hub/Errors.h"
#include "module/app/world/hub/RoomNews.h"
#include "module/app/world/lobby/WorldMenuPopup.h"
#include "module/app/world/room/IActivity.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/ReadyMap.h"
#include "module/app/world/testing/WaysIn.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using World::Connector;

class RoomEntryTest : public WorldTest {
protected:
    // Runs after the member initializers below, so both components are already in the scene when
    // the screen is put up. The selection only has to be there before a test calls Open.
    RoomEntryTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        Connector::SetSelectedMapInfo(VezeZurozu::Net::WorldMapInfo{
            .address = "game.test:1", .division = "beach", .playType = 1});
    }
    /// What the latest entry asked for.
    qwpb::ReqEnter Asked() {
        // Takes the first request that names a room and passes over others on the stream. A
        // request for a new room (enterrandom) is not recognised here. With no match the empty
        // message has "" as its divisionid, so a comparison fails instead of crashing.
        for (const auto& request : server.Stream(QCommon::Enter).Written<qwpb::ReqEnter>()) {
            if (request.has_enter() || request.has_enterinvited()) return request;
        }
        return {};
    }
    // The sender "me" stands for the user himself, so this is his own exit and not that of another
    // member. The reason is an ExitEvent value or 0.
    void Exit(int reason) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Exit);
        event.set_sender("me");
        event.set_banishreason(qwcommonpb::BanishReason(reason));
        Push(event);
    }
    // Null while no such popup is open, hence the ASSERT_TRUE(Question()) before its text is read.
    static WorldSystemPopup* Question() { return WorldBasePopup::FindActive<WorldSystemPopup>(); }

    // Members are initialised in the order of declaration, so the error handler is in the scene
    // before the entry.
    Errors& errors = scene.Add<Errors>();
    RoomEntry& entry = scene.Add<RoomEntry>();
};

// The three sources are used up one after the other: the invitation gives "party", the kept room
// "room", and the third entry falls back to the selection "beach". That also shows that an
// invitation and a kept room each serve one entry and don't come back.
TEST_F(RoomEntryTest, AnInvitationCountsMoreThanAKeptRoomAndThatMoreThanTheChosenOne) {
    Connector::SetInvitationData({"kr", "game.test:1", "party", PlayerInfo::PlayType(1)});
    Open();
    Welcome();
    EXPECT_EQ(Asked().enterinvited().divisionid(), "party");
    errors.Table().CacheRoom();
    entry.Begin();
    Welcome();
    EXPECT_EQ(Asked().enter().divisionid(), "room");
    entry.Begin();
    Welcome();
    EXPECT_EQ(Asked().enter().divisionid(), "beach");
    // But what was chosen since counts.
    errors.Table().CacheRoom();
    // The order of the two calls decides. Above, "beach" had been chosen before CacheRoom and the
    // kept room won; here "hill" is chosen after it and wins.
    Connector::SetSelectedMapInfo(
        VezeZurozu::Net::WorldMapInfo{.address = "game.test:1", .division = "hill", .playType = 1});
    entry.Begin();
    Welcome();
    EXPECT_EQ(Asked().enter().divisionid(), "hill");
}

// With an empty selection, the way back can't be taken from what was chosen. The kept id has to be
// "room", which the server gave, and not "party", which the invitation named.
TEST_F(RoomEntryTest, TheWayBackLeadsIntoTheSameRoomAlsoWithoutAChosenOne) {
    Connector::SetSelectedMapInfo({});
    Connector::SetInvitationData({"kr", "game.test:1", "party", PlayerInfo::PlayType(1)});
    Open();
    Welcome();
    errors.Table().ReenterRoom();
    auto kept = errors.Table().TakeCachedRoom();
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->id, "room");
}

TEST_F(RoomEntryTest, LeavingEndsWithoutTheServersWordAndOnlyOnce) {
    Open();
    Welcome();
    int left = 0;
    // The Exit call goes out at once, but the callback waits for the server's exit event, which is
    // held back here.
    entry.ExitRoom([&] { ++left; });
    EXPECT_EQ(server.Names().back(), "Exit");
    // Nothing yet after 4 seconds, but done after 6, so the limit for the wait has to lie between
    // the two.
    world.Run(4);
    EXPECT_EQ(left, 0);
    world.Run(2);
    EXPECT_EQ(left, 1);
    // The server's word comes late. It must not run the callback a second time.
    Exit(0);
    EXPECT_EQ(left, 1);
}

TEST_F(RoomEntryTest, WithoutNetworkOneIsOutAtOnce) {
    Open();
    Welcome();
    // Set after the welcome, so the user is inside when the network goes. No exit event can come
    // then, and the checks follow without running the clock.
    engine::Device::Now().network = engine::Network::None;
    // Home, since nobody comes into another room.
    bool goesOn = false;
    entry.ExitRoom([&] { goesOn = true; });
    EXPECT_FALSE(goesOn);
    EXPECT_EQ(SceneChange::Next(), "worldunload");
}

TEST_F(RoomEntryTest, WhoComesIntoARunningGameReadsThatBeforeLeaving) {
    Open();
    Welcome();
    // A refusal of Enter with this code has a text of its own. The next scene stays empty until
    // the user confirms, otherwise the message would vanish with the room.
    errors.OnRpcException({engine::RpcStatus::Unknown, "10340", {}}, "Enter", "");
    world.Run(0.5);
    ASSERT_TRUE(Question());
    EXPECT_EQ(Question()->message->text, "JumpGame_PopUp_JoinFail_GamePlaying");
    EXPECT_EQ(SceneChange::Next(), "");
    Question()->OnConfirm();
    EXPECT_TRUE(world.RunUntil([] { return SceneChange::Next() == "worldunload"; }, 2));
}

TEST_F(RoomEntryTest, WhoIsThrownOutReadsWhy) {
    Open();
    Welcome();
    Exit(World::ExitEvent::KICK);
    world.Run(0.5);
    ASSERT_TRUE(Question());
    EXPECT_EQ(Question()->message->text, "QW_Popup_ServerMsg_CheckServer");
}

TEST_F(RoomEntryTest, WhoIsThrownOutDoesNotComeBackByHimself) {
    // Allows the automatic way back, so that its absence below is due to the exit reason and not
    // to the setting. It is put in place before Open.
    ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(R"({"json":{"useReconnectAndroid":{"real":true,"rc":true}}})");
    };
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    Come("me");
    Exit(World::ExitEvent::DUPLICATED);
    // Unavailable is the status that starts a reconnect in other tests. Here the exit event came
    // first and has to win, or two devices of one user would keep throwing each other out.
    server.Stream(QCommon::Enter).End({engine::RpcStatus::Unavailable, "", {}});
    world.Run(0.5);
    EXPECT_FALSE(errors.IsReconnecting());
    ASSERT_TRUE(Question());
    EXPECT_EQ(Question()->message->text, "QW_Popup_ServerMsg_DuplicatedAccess");
}

TEST_F(RoomEntryTest, ALostLineAnswersNoQuestion) {
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    world.Back();
    world.Run(0.5);
    ASSERT_TRUE(Question());
    // The result is dropped; the call keeps the names recorded so far out of the count below.
    server.Names();
    ASSERT_TRUE(errors.TryReconnect({engine::RpcStatus::Unavailable, "", {}}));
    world.Run(0.5);
    // The question about leaving has to go without counting as an answer. Taken as a yes, it would
    // send Exit and give up the room that is just being entered again.
    EXPECT_FALSE(Question());
    EXPECT_EQ(std::ranges::count(server.Names(), "Exit"), 0);
}

TEST_F(RoomEntryTest, WhoWasSilentForTooLongIsAskedUnlessTheWorldsMayComeBackByThemselves) {
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    // Same course as with DUPLICATED above, but without the setting for the automatic way back, so
    // the user is asked whether to reconnect.
    Exit(World::ExitEvent::PING_TIMEOUT);
    world.Run(0.5);
    EXPECT_FALSE(errors.IsReconnecting());
    ASSERT_TRUE(Question());
    EXPECT_EQ(Question()->message->text, "QW_Popup_ServerError_Reconnect");
}

TEST_F(RoomEntryTest, TheShellAndTheEndOfTheApplicationLeaveTheRoom) {
    Open();
    Welcome();
    server.Names();
    // Set after the entry, so it can't have been used up by it. It is OnQuit that has to clear it.
    Connector::SetInvitationData({"kr", "game.test:1", "party", PlayerInfo::PlayType(1)});
    entry.OnQuit();
    EXPECT_EQ(server.Names(), std::vector<std::string>{"Exit"});
    EXPECT_FALSE(Connector::GetInvitationData(false));
    NativeProxyService::CloseAllEvent().Raise();
    EXPECT_EQ(server.Names(), std::vector<std::string>{"Exit"});
}

TEST_F(RoomEntryTest, TheRoomKnowsWhoOwnsItNow) {
    Open();
    Welcome();
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_ChangeOwner);
    event.set_owner("bob");
    // The event carries an owner and no other data of the room. The id is checked too, since the
    // known room must be changed in part and not replaced.
    Push(event);
    EXPECT_EQ(entry.roomInfo()->owner(), "bob");
    EXPECT_EQ(entry.roomInfo()->id(), "room");
}

TEST_F(RoomEntryTest, WhoCameByALinkMakesRoomsOnTheOwnServer) {
    QuveloService::hosts().API = "https://api.test";
    // The two capacities differ, 30 and 20, so the user count checked below tells which of them
    // was taken. The six values of each are equal, so it doesn't matter which is picked.
    world.http.Answer("https://api.test", R"({"background": [], "settings": [
        {"displayName": "warningRoomCapacity", "resourceIDs": ["30", "30", "30", "30", "30", "30"]},
        {"displayName": "defaultRoomCapacity", "resourceIDs": ["20", "20", "20", "20", "20", "20"]}]})");
    auto loading = engine::Dispatcher::Start(VezeZurozu::Net::WorldContents::Load());
    // The contents have to be there before a room is made, as its capacity comes from them.
    ASSERT_TRUE(world.RunUntil([&loading] { return loading.Done(); }));
    Open();
    Welcome();
    Connector::SetReferrerInfo({.type = VezeZurozu::Net::ReferrerType::INVITE_SHARE});
    // Accepts whatever arguments it is called with and names a server other than "game.test:1",
    // where the user is now.
    ServiceLayer::Now().getServer = [](auto&&...) {
        return engine::Answer<std::string>("home.test:1");
    };
    // One search is ended, and its answer doesn't come.
    entry.OnClickRandomRoom();
    world.Back();
    world.Step();
    entry.OnClickRandomRoom();
    // The search finds no room, and a new one is prepared instead: a map is selected, with the
    // default capacity of 20.
    Refuse("10000");
    world.Run(0.1);
    EXPECT_EQ(Connector::selectedMapInfo()->mapCode, "map/ClassRoomA");
    EXPECT_EQ(Connector::selectedMapInfo()->maxUserCount, 20);
    // The address changes once the old room has been left.
    Exit(0);
    world.Step();
    EXPECT_EQ(dispatcher->rpcManager().address(), "home.test:1");
}

TEST_F(RoomEntryTest, ABrokenStreamIsEnteredAgainWhileTheMapStays) {
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    ASSERT_TRUE(errors.TryReconnect({engine::RpcStatus::Unavailable, "", {}}));
    EXPECT_TRUE(errors.IsReconnecting());
    Welcome();
    // "room" and not the selected "beach": the way back leads to where the user was.
    EXPECT_EQ(Asked().enter().divisionid(), "room");
    // Reconnecting is looked at again after the user himself has come into the room, not right
    // after the welcome.
    Come("me");
    EXPECT_FALSE(errors.IsReconnecting());
}

TEST_F(RoomEntryTest, AfterASilenceTheWayBackTakesANewLineAndCancelsNothing) {
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    auto& rpc = dispatcher->rpcManager();
    // Kept to compare addresses later; it is not followed.
    const engine::Channel* silent = &rpc.channel();
    bool isOver = false;
    // Declared after the flag, so it is destroyed first, while the flag its callbacks write to
    // still exists.
    engine::Scope waiting;
    rpc.Chat("hi").Then(
        waiting, [&isOver](const auto&) { isOver = true; },
        [&isOver](const auto&...) { isOver = true; });
    ASSERT_TRUE(errors.TryReconnect({engine::RpcStatus::Unknown, "90202", {}}));
    world.Run(0.1);
    Welcome();
    EXPECT_EQ(Asked().enter().divisionid(), "room");
    EXPECT_NE(&rpc.channel(), silent);
    // Both callbacks set the flag, so false means that the call on the old line was neither
    // answered nor failed.
    EXPECT_FALSE(isOver);
}

TEST_F(RoomEntryTest, WhatGoesWrongWhileComingBackIsTold) {
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    ASSERT_TRUE(errors.TryReconnect({engine::RpcStatus::Unavailable, "", {}}));
    // A second failure during the way back is not taken on: the call returns false and the state
    // ends, which leaves it to the caller to tell the user.
    EXPECT_FALSE(errors.TryReconnect({engine::RpcStatus::Unavailable, "", {}}));
    EXPECT_FALSE(errors.IsReconnecting());
}

// The counterpart of the test above: a failed attempt ends the way back, a mere message does not.
TEST_F(RoomEntryTest, AToastDoesNotEndTheWayBack) {
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    ASSERT_TRUE(errors.TryReconnect({engine::RpcStatus::Unavailable, "", {}}));
    // Without a network nobody can be blocked either.
    errors.OnToast("error", "COMMON_ERROR_NETWORK", {});
    EXPECT_TRUE(errors.IsReconnecting());
}

TEST_F(RoomEntryTest, WhomTheRoomDoesNotTakeBackComesHome) {
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    Come("me");
    size_t streams = server.streams.size();
    ASSERT_TRUE(errors.TryReconnect({engine::RpcStatus::Unavailable, "", {}}));
    // The end below has to hit the stream of the new attempt and not the broken one, so this waits
    // until one more has been opened than before.
    ASSERT_TRUE(world.RunUntil([&] { return server.streams.size() > streams; }, 2));
    // Somebody has taken the place.
    server.Stream(QCommon::Enter).End({engine::RpcStatus::Unknown, "10115", {}});
    world.Run(0.5);
    EXPECT_FALSE(errors.IsReconnecting());
    ASSERT_TRUE(Question());
    EXPECT_EQ(Question()->message->text, "QW_Popup_NotEnoughSpace");
    EXPECT_EQ(SceneChange::Next(), "");
    Question()->OnConfirm();
    EXPECT_TRUE(world.RunUntil([] { return SceneChange::Next() == "worldunload"; }, 5));
}

TEST_F(RoomEntryTest, TheBackKeyEndsTheWaitForALostServer) {
    scene.Add<ReadyMap>();
    Open();
    Welcome();
    ASSERT_TRUE(errors.TryReconnect({engine::RpcStatus::Unavailable, "", {}}));
    // Ends the waiting, not the stay: the user gets the question about reconnecting, and the
    // loading cover is gone.
    world.Back();
    world.Run(0.5);
    EXPECT_FALSE(errors.IsReconnecting());
    ASSERT_TRUE(Question());
    EXPECT_EQ(Question()->message->text, "QW_Popup_ServerError_Reconnect");
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(RoomEntryTest, TheBackKeyLeadsOutOfAGameBeforeItLeadsOutOfTheRoom) {
    // Claims the user until it is asked to let him go. The first back press turns plays to false
    // and opens no question; the second finds nobody playing and asks about the room.
    struct Game : WorldFeature, IActivity {
        bool plays = true;
        bool HasUser() const override { return plays; }
        void AskToLeave() override { plays = false; }
    };
    auto& game = scene.Add<Game>();
    Open();
    Welcome();
    world.Back();
    world.Run(0.5);
    EXPECT_FALSE(game.plays);
    EXPECT_FALSE(Question());
    world.Back();
    world.Run(0.5);
    EXPECT_TRUE(Question());
}

struct Panel : WorldFeature, IBackKeyTaker {
    bool isOpen = true;
    // Gives the old value and closes in one step: the first press returns true and is taken, a
    // second returns false and goes on to whoever is next.
    bool OnBackKeyDown() override { return std::exchange(isOpen, false); }
};

TEST_F(RoomEntryTest, TheBackKeyClosesAPanelWithItsCover) {
    const auto& panel = scene.Add<Panel>();
    Open();
    Welcome();
    // Still held while the key is pressed, so the cover has to be taken down from outside. One
    // press closes the panel and the cover together, unlike the cover of a room search in the next
    // test.
    auto paying = Loading::Create();
    world.Back();
    EXPECT_FALSE(panel.isOpen);
    EXPECT_FALSE(Loading::HasLoading());
    EXPECT_FALSE(Question());
}

TEST_F(RoomEntryTest, WhoDoesNotWaitForAnotherRoomStaysInThisOne) {
    const auto& covered = scene.Add<Panel>();
    Open();
    Welcome();
    entry.OnClickRandomRoom();
    EXPECT_TRUE(Loading::HasLoading());
    // The search is ended first and the panel stays open. It takes a second press to reach the
    // panel.
    world.Back();
    world.Step();
    EXPECT_FALSE(Loading::HasLoading());
    EXPECT_TRUE(covered.isOpen);
    world.Back();
    EXPECT_FALSE(covered.isOpen);
    qwpb::ResQuickEnterRoom found;
    found.set_divisionid("far");
    found.set_serveraddress("far.test:1");
    {
        // Some other cover is up when the late answer comes. It must not be mistaken for the
        // search still waiting, or the user would be moved to "far". It ends with the block, so
        // the last check sees the cover of the new search alone.
        const auto other = Loading::Create("something else that takes long");
        Reply(found);
        world.Run(1);
    }
    EXPECT_EQ(SceneChange::Next(), "");
    EXPECT_FALSE(Question());
    // The links into this room still lead here.
    EXPECT_EQ(dispatcher->rpcManager().address(), "game.test:1");
    // The next wish counts.
    entry.OnClickRandomRoom();
    EXPECT_TRUE(Loading::HasLoading());
}

TEST_F(RoomEntryTest, ASlowAnswerIsToldInAToastAndDoesNotEndTheRoom) {
    Open();
    Welcome();
    errors.OnRpcException({engine::RpcStatus::DeadlineExceeded, "", {}}, "Honk", "");
    world.Run(0.5);
    auto* toast = WorldBasePopup::FindActive<WorldToast>();
    ASSERT_TRUE(toast);
    // A deadline brings no code of its own from the server, so the text shows this one in
    // brackets.
    EXPECT_NE(toast->message->text.find("(90006)"), std::string::npos);
    EXPECT_FALSE(Question());
}

TEST_F(RoomEntryTest, WhoWatchesStaysWhenNobodyElseMayPlay) {
    Open();
    Welcome();
    // Two codes lead to the same toast. The code is added to the assertion so that a failure tells
    // which one it was.
    for (const char* code : {"10109", "10062"}) {
        errors.OnRpcException({engine::RpcStatus::Unknown, code, {}}, "ChangeRoomPlayType", "");
        world.Run(0.5);
        ASSERT_TRUE(WorldBasePopup::FindActive<WorldToast>()) << code;
        EXPECT_EQ(WorldBasePopup::FindActive<WorldToast>()->message->text,
                  "QW_Popup_NotEnoughSpace");
        EXPECT_FALSE(Question());
    }
}

TEST_F(RoomEntryTest, AServiceThatFailsIsNoLostConnection) {
    Open();
    Welcome();
    // An Unknown status without a code, but from a service call and not from the room's stream. A
    // toast is enough, and the user stays.
    errors.OnRpcException({engine::RpcStatus::Unknown, "", {}}, "server/get", "");
    world.Run(0.5);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldToast>());
    EXPECT_FALSE(Question());
}

TEST_F(RoomEntryTest, StatisticsHearWhereTheUserCameFromAndHowTheRoomWasSeen) {
    struct Statistics : IQuveloAnalytics {
        // Holds a reference because the object itself is handed over to QuveloAnalytics, while the
        // test goes on reading the map. A later event of the same name replaces the former one.
        explicit Statistics(std::map<std::string, engine::Json>& told) : told(told) {}
        void CustomEvent(const std::string& name, const engine::Json& data,
                         AnalyticsType) override {
            told[name] = data;
        }
        std::map<std::string, engine::Json>& told;
    };
    std::map<std::string, engine::Json> told;
    QuveloAnalytics::Add(std::make_unique<Statistics>(told));
    scene.Add<RoomNews>();
    Connector::SetReferrerInfo(
        {.region = "kr", .type = VezeZurozu::Net::ReferrerType::QUICK_MAP_DETAILS});
    Open();
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_RoomInfo);
    event.mutable_room()->set_maptype(qwcommonpb::MapType_Enum_Official);
    event.mutable_room()->set_mapcode("park");
    event.mutable_room()->set_type(qwcommonpb::Secret);
    // Raised directly at the dispatcher in place of a welcome, so that the test decides on map and
    // type itself.
    dispatcher->QueryEvent<World::RoomInfoEvent>()->Raise(event);
    EXPECT_EQ(told["quveloworld.access"]["referrer"].Text(), "quick_mapDetails");
    EXPECT_EQ(told["quveloworld.access"]["badge"].Text(), "none");
    EXPECT_EQ(told["qw_room_enter"]["referrer"].Text(), "quick_mapDetails");
    // Its map comes after that.
    Connector::SetDownloadStartTime(10);
    // 25 less 10 gives the 15 expected as dlTime.
    Connector::SetDownloadEndTime(25);
    scene.Get<WorldController>()->Tell(&RoomFeature::OnMapLoaded);
    EXPECT_EQ(told["loadingtime_qw_enter"]["dlTime"].Write(), "15");
    // Leaving is what sends the orientation. The event's Secret is told as "private" and its map
    // code as the place.
    entry.ExitRoom();
    EXPECT_EQ(
        told["qw_screen_orientation"].Write(),
        R"({"screentype":"landscape","place":"park","maptype":"official","roomtype":"private"})");
}

// --- Each way in, and all that can go wrong on it -------------------------------------------------

struct Way {
    // Becomes the first half of the test name, so it has to be unique and made of letters and
    // digits. The first test also compares it to find the expected room.
    const char* name;
    void (*choose)();
    /// What the server is asked for.
    std::string (*wanted)(const qwpb::ReqEnter& request);
};
// Each way fills another part of ReqEnter, so each brings its own reader. The second chooses
// nothing and thereby keeps the "beach" of the fixture. The lambdas capture nothing, as they have
// to turn into plain function pointers.
const Way ways[] = {
    {"LinkOrInvitation",
     [] { Connector::SetInvitationData({"kr", "game.test:1", "party", PlayerInfo::PlayType(1)}); },
     [](const qwpb::ReqEnter& request) { return request.enterinvited().divisionid(); }},
    {"ListOrSearch", [] {},
     [](const qwpb::ReqEnter& request) { return request.enter().divisionid(); }},
    {"NewRoom",
     [] {
         // A room that is yet to be made has no id to compare. Its title "party" is what is looked
         // for in the request.
         Connector::SetSelectedMapInfo(VezeZurozu::Net::WorldMapInfo{
             .type = VezeZurozu::Net::WorldMapInfo::ENTER_ROOM_TYPE::CREATE_PUBLIC_ROOM,
             .maxUserCount = 9,
             .roomTitle = "party",
             .mapCode = "park"});
     },
     [](const qwpb::ReqEnter& request) { return request.enterrandom().option().title(); }},
};

class WayInTest : public RoomEntryTest,
                  public testing::WithParamInterface<std::tuple<Way, EntryFailure>> {
protected:
    // World and server belong to the base class and therefore exist before this is built.
    WayIn user{world, server};
};

// Whatever fails, there has to be one question, and trying again has to ask for the same room as
// the first time. This matters most for an invitation, which an entry uses up: the retry must not
// fall back to "beach".
TEST_P(WayInTest, EndsInTheRoomOrInOneQuestionThatLeadsToTheSameRoom) {
    const auto& [way, failure] = GetParam();
    // Has to come before Open, which starts the entry with whatever is chosen by then.
    way.choose();
    Open();
    ASSERT_TRUE(user.Fail(failure));
    EXPECT_EQ(Question()->message->text, "QW_Popup_ServerError_Reconnect");
    // Wrapped in a std::string, since comparing the bare pointer with the literal would compare
    // addresses.
    EXPECT_EQ(way.wanted(user.TryAgain()),
              std::string(way.name) == "ListOrSearch" ? "beach" : "party");
    Come("me");
    user.ExpectToStay();
}

TEST_P(WayInTest, LeadsHomeWhoGivesUp) {
    const auto& [way, failure] = GetParam();
    way.choose();
    Open();
    ASSERT_TRUE(user.Fail(failure));
    // The same failures, answered with no: the user ends up in the scene "worldunload".
    user.ExpectToGoHomeBy("worldunload");
}

// Runs both tests above for each pair of way and failure. The generator joins the two names, which
// keeps the test names distinct.
INSTANTIATE_TEST_SUITE_P(RoomEntry, WayInTest,
                         testing::Combine(testing::ValuesIn(ways),
                                          testing::ValuesIn(entryFailures)),
                         [](const auto& info) {
                             return std::string(std::get<Way>(info.param).name) +
                                    std::get<EntryFailure>(info.param).name;
                         });

TEST_F(RoomEntryTest, AServerThatBeganAnewIsAskedOnceMoreWithoutAWord) {
    Open();
    // The stream is opened a little after Open, so it has to be waited for before it can be ended.
    ASSERT_TRUE(world.RunUntil([this] { return !server.streams.empty(); }, 2));
    server.Stream(QCommon::Enter).End({engine::RpcStatus::Unauthenticated, "no token", {}});
    // The second stream shows that the entry was repeated by itself. It asks for "beach" again,
    // and no popup tells of the first refusal.
    ASSERT_TRUE(world.RunUntil([this] { return server.streams.size() > 1; }, 2));
    server.Stream(QCommon::Enter).Open();
    world.Step();
    EXPECT_EQ(Asked().enter().divisionid(), "beach");
    EXPECT_FALSE(Question());
}

TEST_F(RoomEntryTest, AMapMayPutSomethingElseInPlaceOfTheLink) {
    Begin();
    int shared = 0;
    WorldButtonBind::Pressed("RoomLink").Add(scene, [&] { ++shared; });
    // The replaced turn comes first, so the running count is 0 after it and 1 after the other. The
    // last turn leaves an override behind that claims no button.
    for (bool isReplaced : {true, false}) {
        WorldButtonBind::overrides() = [isReplaced](std::string_view button) {
            return isReplaced && button == "RoomLink";
        };
        WorldButtonBind::Pressed("Menu").Raise();
        world.Run(0.5);
        WorldBasePopup::FindActive<WorldMenuPopup>()->ShareRoom();
        world.Run(0.5);
        EXPECT_EQ(shared, isReplaced ? 0 : 1);
    }
}

}  // namespace
}  // namespace QuveloWorld
