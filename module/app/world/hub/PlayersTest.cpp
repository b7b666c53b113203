#include "module/app/world/hub/Players.h"

#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

/// What a feature is told of players.
class Recorder : public PlayerFeature {
public:
    void OnPlayer(PlayerInfo& player) override { told.push_back("player " + player.userId); }
    void OnAvatar(PlayerInfo& player) override { told.push_back("avatar " + player.userId); }
    void OnPlayerReset(PlayerInfo& player) override { told.push_back("reset " + player.userId); }
    void OnRoomReentered() override { told.emplace_back("reentered"); }
    Lines Told() { return std::exchange(told, {}); }

    Lines told;
};

class PlayersTest : public WorldTest {
protected:
    /// Those who play in the room, as the server lists them to one who enters.
    void List(const Lines& users) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Players);
        for (const std::string& user : users) {
            qwpb::RoomPlayer& player = *event.mutable_roomplayerlist()->add_players();
            player.set_accountid(user);
            player.set_quvelometa("{}");
        }
        Push(event);
    }
    Recorder& recorder = scene.Add<Recorder>();
};

TEST_F(PlayersTest, FeaturesHearOfAPlayerBeforeTheAvatarAndOfTheEndWhileItStillStands) {
    Begin();
    PlayerInfo& bob = Come("bob", {1, 0, 2});
    EXPECT_EQ(recorder.Told(), (Lines{"player bob", "avatar bob"}));
    EXPECT_EQ(bob.object->name, "bob");
    EXPECT_EQ(bob.object->Position(), engine::Vector3(1, 0, 2));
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
    List({"bob", "dan"});
    EXPECT_EQ(recorder.Told(), (Lines{"reset bob", "player bob", "avatar bob", "player dan",
                                      "reset cat", "reentered", "avatar dan"}));
    EXPECT_EQ(WorldPlayerRegistry::Get("bob")->object, bob);
    EXPECT_EQ(WorldPlayerRegistry::Ids(), (Lines{"bob", "me", "dan"}));
}

TEST_F(PlayersTest, TheUserLeavesLast) {
    Begin();
    Come("me");
    Come("bob");
    recorder.Told();
    scene.Get<WorldController>()->Tell(&RoomFeature::Term);
    EXPECT_EQ(recorder.Told(), (Lines{"reset bob", "reset me"}));
    EXPECT_TRUE(WorldPlayerRegistry::Ids().empty());
}

}  // namespace
}  // namespace QuveloWorld
