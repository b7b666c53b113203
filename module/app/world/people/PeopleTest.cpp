#include "module/app/world-network/dispatch/BlockUserRegistry.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/people/RoomUsers.h"
#include "module/app/world/people/WorldRoomUsersPopup.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

constexpr auto player = qwcommonpb::RoomPlayType_Enum_Player;
constexpr auto spectator = qwcommonpb::RoomPlayType_Enum_Spectator;
using Ids = std::vector<std::string>;

TEST_F(WorldTest, RoomUsersAreKnownByWhatTheRoomTellsOfThem) {
    auto& users = scene.Add<RoomUsers>();
    Begin();
    Come("me");
    for (const char* user : {"bob", "carl", "dora"}) Come(user);
    EXPECT_EQ(users.Users(player), (Ids{"bob", "carl", "dora"}));
    EXPECT_EQ(users.Count(player), 4);
    // A known one who is told of again isn't there twice.
    Come("bob");
    EXPECT_EQ(users.Count(player), 4);

    qwpb::DivisionEvent room;
    room.set_eventtype(qwpb::ET_RoomInfo);
    room.mutable_room()->set_id("room");
    room.mutable_room()->set_owner("CARL");
    room.mutable_room()->set_maxusercount(4);
    room.mutable_room()->set_maxspectatorcount(1);
    Push(room);
    EXPECT_TRUE(users.GetRoomUser("carl")->isOwner);
    EXPECT_FALSE(users.GetRoomUser("bob")->isOwner);
    EXPECT_TRUE(users.IsMax(player));
    EXPECT_FALSE(users.IsMax(spectator));

    Leave("carl");
    EXPECT_EQ(users.Count(player), 3);
    ASSERT_NE(users.GetRoomUser("carl"), nullptr);
    EXPECT_EQ(users.GetRoomUser("nobody"), nullptr);
}

/// A room full of people.
class FakeUsers : public WorldFeature, public IRoomUsers {
public:
    FakeUsers() {
        Add("Mina", "Captain");
        Add("Benedicta…", "");
        Add("은지", "친구");
        for (int i = 0; i < 9; ++i) Add("Guest " + std::to_string(i), "");
        users_["Mina"].isOwner = true;
    }
    const WorldRoomUser* GetRoomUser(std::string_view user) const override {
        auto found = users_.find(user);
        return found == users_.end() ? nullptr : &found->second;
    }
    const Ids& Users(PlayerInfo::PlayType mode) const override {
        return mode == player ? ids_ : none_;
    }
    int Count(PlayerInfo::PlayType mode) const override { return int(Users(mode).size()); }
    bool IsMax(PlayerInfo::PlayType /*mode*/) const override { return false; }
    engine::Event<>& Changed() override { return changed_; }

private:
    void Add(const std::string& name, const std::string& nickName) {
        ids_.push_back(name);
        users_[name] = {.userId = name, .displayUserName = name, .nickName = nickName};
    }
    std::map<std::string, WorldRoomUser, std::less<>> users_;
    Ids ids_, none_;
    engine::Event<> changed_;
};

TEST_F(ScreenTest, TheListTellsWhoIsHere) {
    BlockUserRegistry::Set({{"Guest 0"}});
    auto& scene = world.Create("World");
    scene.Add<FakeUsers>();
    scene.Add<WorldController>();
    world.Step();
    WorldRoomUsersPopup::Toggle();
    world.Run(0.5);
    ExpectLook("module/app/world/people", "RoomUsers");
    auto* popup = WorldBasePopup::FindActive<WorldRoomUsersPopup>();
    EXPECT_EQ(popup->list->Count(), 12);
    Tap(popup->observers->Object());
    world.Step();
    EXPECT_EQ(popup->list->Count(), 0);
    ExpectLook("module/app/world/people", "NobodyWatches");
}

}  // namespace
}  // namespace QuveloWorld
