/*
 * Plays the server to a room and checks what features are told of its members, in which order, and
 * what the registry keeps of them. The fixture's helpers push events for lists and changes of play
 * type; Recorder writes down the calls it gets, and a test empties it between steps, so that a
 * comparison covers just the latest step. WorldPlayerRegistry is asked by user id for players and
 * their components.
 */
#include "module/app/world/hub/Players.h"

#include "module/QUVELO/context/QuveloContextLODManager.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/chat/NameTags.h"
#include "module/app/world/movement/PlayerListeners.h"
#include "module/app/world/people/RoomUsers.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

/// What a feature is told of players.
class Recorder : public PlayerFeature {
public:
    // All the hooks write to one list, so a test can compare their order across kinds of calls and
    // across players.
    void OnPlayer(PlayerInfo& player) override { told.push_back("player " + player.userId); }
    void OnAvatar(PlayerInfo& player) override { told.push_back("avatar " + player.userId); }
    void OnPlayerReset(PlayerInfo& player) override { told.push_back("reset " + player.userId); }
    void OnRoomReentered() override { told.emplace_back("reentered"); }
    // Hands the lines out and leaves the list empty. Called for that alone, it drops what the
    // set-up of a test has caused.
    Lines Told() { return std::exchange(told, {}); }

    Lines told;
};

// Counts messages whatever they say, which is enough to tell when somebody is announced.
class Log : public WorldFeature, public IChatLog {
public:
    void AddMessage(WorldChatLog) override { ++lines; }
    int lines = 0;
};

class PlayersTest : public WorldTest {
protected:
    /// Who is in the room, as the server lists them to one who enters.
    void List(const Lines& players, const Lines& spectators = {}, engine::Vector3 at = {}) {
        // Everybody is put at the same place; whether one plays or watches depends on which of the
        // two fields they go into. Called a second time within a test, it stands for a new
        // connection.
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Players);
        qwpb::RoomPlayers& list = *event.mutable_roomplayerlist();
        for (const std::string& user : players) Describe(*list.add_players(), user, at);
        for (const std::string& user : spectators) Describe(*list.add_spectators(), user, at);
        Push(event);
    }
    static void Describe(qwpb::RoomPlayer& player, const std::string& user, engine::Vector3 at) {
        player.set_accountid(user);
        player.set_quvelometa("{}");
        *player.mutable_pos() = StreamEvent::FromVector3(at);
    }
    void ChangePlayType(const std::string& user, PlayerInfo::PlayType type,
                        engine::Vector3 position = {}) {
        // Sender and account are the same person, so it is a change of one's own. Without a
        // position the spawn place is the origin.
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_ChangePlayType);
        event.set_sender(user);
        auto& change = *event.mutable_changeplaytype();
        change.set_accountid(user);
        change.set_playtype(type);
        *change.mutable_spawnpos() = StreamEvent::FromVector3(position);
        Push(event);
    }
    static bool HasAvatar(const std::string& user) {
        // Being registered isn't enough: who watches keeps an entry but has no IAvatarCreator.
        return WorldPlayerRegistry::Get<IAvatarCreator>(user) != nullptr;
    }
    // Added while the fixture is built, so it already listens when the body of a test begins.
    Recorder& recorder = scene.Add<Recorder>();
};

TEST_F(PlayersTest, FeaturesHearOfAPlayerBeforeTheAvatarAndOfTheEndWhileItStillStands) {
    Begin();
    PlayerInfo& bob = Come("bob", {1, 0, 2});
    EXPECT_EQ(recorder.Told(), (Lines{"player bob", "avatar bob"}));
    EXPECT_EQ(bob.object->name, "bob");
    EXPECT_EQ(bob.object->Position(), engine::Vector3(1, 0, 2));
    // The reference is taken before Leave, as it has to tell afterwards that the object is gone;
    // bob himself mustn't be read by then.
    engine::Ref<engine::SceneObject> object = bob.object;
    Leave("bob");
    EXPECT_EQ(recorder.Told(), Lines{"reset bob"});
    EXPECT_FALSE(object);
    EXPECT_EQ(WorldPlayerRegistry::Get("bob"), nullptr);
}

TEST_F(PlayersTest, AfterABrokenConnectionThoseWhoStayKeepTheirAvatarsAndTheOthersLeave) {
    Begin();
    List({"bob", "cat"});
    Come("me");
    engine::Ref<engine::SceneObject> bob = WorldPlayerRegistry::Get("bob")->object;
    recorder.Told();
    // Where somebody is by now, the list tells.
    List({"bob", "dan"}, {}, {3, 0, 0});
    // Bob is in both lists, so he is reset and told anew. Dan is told of at once but gets his
    // avatar only after the list has ended. Cat is missing from the second list and is reset at
    // its end, before the reentry is told.
    EXPECT_EQ(recorder.Told(), (Lines{"reset bob", "player bob", "avatar bob", "player dan",
                                      "reset cat", "reentered", "avatar dan"}));
    // The very object from before the outage, moved from 0 to 3, and not a new one in its place.
    EXPECT_EQ(WorldPlayerRegistry::Get("bob")->object, bob);
    EXPECT_EQ(bob->Position(), engine::Vector3(3, 0, 0));
    // The user stays although neither list names them.
    EXPECT_EQ(WorldPlayerRegistry::Ids(), (Lines{"bob", "me", "dan"}));
}

TEST_F(PlayersTest, WhatSomebodyIsBusyWithIsKnownAgainAfterABrokenConnection) {
    UseContainer<PlainContainer, ChangeStatusListener>();
    Begin();
    // The second round is a second list: Idle has to replace the Selfie of the first, so a status
    // that is only ever set once would fail.
    for (auto status : {qwpb::RoomPlayer_Busy_B_Selfie, qwpb::RoomPlayer_Busy_B_Idle}) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Players);
        qwpb::RoomPlayer& bob = *event.mutable_roomplayerlist()->add_players();
        Describe(bob, "bob", {});
        bob.set_busystatus(status);
        Push(event);
        EXPECT_EQ(WorldPlayerRegistry::Get<ChangeStatusListener>("bob")->currStatus(), status);
    }
}

TEST_F(PlayersTest, AvatarsLeaveOutWhatTheCameraDoesNotSeeWhereThatIsWanted) {
    ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(R"({"json":{"useQuveloLOD":{"real":true}}})");
    };
    auto& eye = world.Create("Eye");
    auto& camera = eye.Add<engine::Camera>();
    eye.Add<ThirdPersonCamera>();
    Begin();
    auto* details = Quvelo::QuveloContextLODManager::Instance();
    ASSERT_TRUE(details);
    EXPECT_EQ(details->mainCamera.Get(), &camera);
    // The manager is still read after this, so it has to outlive the controller and must have let
    // go of the camera by then.
    scene.Get<WorldController>()->Destroy();
    EXPECT_FALSE(details->mainCamera);
}

TEST_F(PlayersTest, WhoWatchesHasNoAvatarAndMayPlayAgainWhereverTheRoomSays) {
    Begin();
    List({"bob"}, {"cat"});
    Come("me");
    EXPECT_FALSE(HasAvatar("cat"));
    EXPECT_EQ(recorder.Told(),
              (Lines{"player bob", "player cat", "avatar bob", "player me", "avatar me"}));

    using namespace qwcommonpb;
    // Once for somebody else and once for the user, since both have to follow the same rules.
    for (const std::string& user : {"bob", "me"}) {
        ChangePlayType(user, RoomPlayType_Enum_Spectator);
        EXPECT_FALSE(HasAvatar(user));
        EXPECT_FALSE(WorldPlayerRegistry::Get(user)->Plays());
        // Told twice that they watch, features hear of it once: the two changes together give a
        // single reset and a single player, and no avatar.
        ChangePlayType(user, RoomPlayType_Enum_Spectator);
        EXPECT_EQ(recorder.Told(), (Lines{"reset " + user, "player " + user}));
        ChangePlayType(user, RoomPlayType_Enum_Player, {1, 0, 1});
        EXPECT_EQ(recorder.Told(), (Lines{"reset " + user, "player " + user, "avatar " + user}));
        EXPECT_EQ(WorldPlayerRegistry::Get(user)->object->Position(), engine::Vector3(1, 0, 1));
    }
    // Who has changed sides during an outage.
    List({"cat"}, {"bob"});
    EXPECT_TRUE(HasAvatar("cat"));
    EXPECT_FALSE(HasAvatar("bob"));
}

TEST_F(PlayersTest, ANicknameStaysAsLongAsItsBearerIsInTheRoom) {
    auto& users = scene.Add<RoomUsers>();
    auto& names = scene.Add<NameTags>();
    Begin();
    Come("bob");
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_ChangeNickName);
    event.set_sender("bob");
    event.mutable_changednickname()->set_nickname("Builder");
    Push(event);
    // The message is used again; without this the nickname would be sent along with the profile.
    event.Clear();
    event.set_eventtype(qwpb::ET_ChangeProfile);
    event.set_sender("bob");
    event.set_profilemessage("I build");
    Push(event);
    // Looks everything up anew at each call, as tags come and go. Without a tag the middle stays
    // empty, as in "Builder//I build".
    auto known = [&] {
        const WorldRoomUser& bob = *users.GetRoomUser("bob");
        NameTag* tag = names.Get("bob");
        return bob.nickName + "/" + (tag ? tag->nick->text : "") + "/" + bob.profile;
    };
    EXPECT_EQ(known(), "Builder/Builder/I build");
    ChangePlayType("bob", qwcommonpb::RoomPlayType_Enum_Spectator);
    EXPECT_EQ(known(), "Builder//I build");
    ChangePlayType("bob", qwcommonpb::RoomPlayType_Enum_Player);
    EXPECT_EQ(known(), "Builder/Builder/I build");
    Leave("bob");
    Come("bob");
    // Leaving forgets all three, so the same id comes back without a name.
    EXPECT_EQ(known(), "//");
}

TEST_F(PlayersTest, NobodyIsAnnouncedBeforeThereIsAMap) {
    auto& log = scene.Add<Log>();
    Open();
    // Entering is spelled out, because the test itself tells further down when the map is there.
    dispatcher->EnterRoom("", "room", PlayerInfo::PlayType(1), {.avatar = "{}"},
                          [](const auto&) {});
    Welcome();
    Come("me");
    Come("bob");
    Come("cat");
    Leave("cat");
    EXPECT_EQ(log.lines, 0);
    scene.Get<WorldController>()->Tell(&RoomFeature::OnMapLoaded);
    // Three have come, but cat was gone before the map, which leaves two lines. Dan then gets his
    // at once.
    EXPECT_EQ(log.lines, 2);
    Come("dan");
    EXPECT_EQ(log.lines, 3);
}

TEST_F(PlayersTest, TheUserLeavesLast) {
    Begin();
    Come("me");
    Come("bob");
    recorder.Told();
    scene.Get<WorldController>()->Tell(&RoomFeature::Term);
    // The user came first, so ending in order of arrival would fail here.
    EXPECT_EQ(recorder.Told(), (Lines{"reset bob", "reset me"}));
    EXPECT_TRUE(WorldPlayerRegistry::Ids().empty());
}

}  // namespace
}  // namespace QuveloWorld
