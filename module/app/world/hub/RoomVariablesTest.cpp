/*
 * Checks from outside what a map would read: the shared variables and the event are loaded by
 * their resource paths, as the feature's template is, and must show what the server has told. The
 * test begins a room, then pushes a secret one, a change of owner and an open one, and looks at
 * the variables after each.
 */
#include "module/app/world/hub/RoomVariables.h"

#include "module/app/world/people/RoomUsers.h"
#include "module/app/world/testing/ReadyMap.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

TEST_F(WorldTest, MapsAreToldWhichRoomTheyStandIn) {
    auto variable = [](const char* name) {
        return engine::Resources::Load<VezeZurozu::Net::StringVariable>(std::string("world/room/") +
                                                                        name);
    };
    auto loaded = engine::Resources::Load<VezeZurozu::Net::LocalEvent>("world/room/mapLoadedEvent");
    // Values are appended, so "true" below also proves that the event came just once.
    std::string heard;
    loaded->handler.Add(scene, [&](const std::string& value) { heard += value; });
    scene.Add<RoomUsers>();
    scene.Add<ReadyMap>();
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/features/RoomVariables"),
                        &scene);
    Begin();
    EXPECT_EQ(heard, "true");
    EXPECT_EQ(variable("currentRoomLevel")->value(), "0");
    EXPECT_EQ(variable("currentServerRegion")->value(), "kr");

    qwpb::DivisionEvent told;
    told.set_eventtype(qwpb::ET_RoomInfo);
    told.mutable_room()->set_id("room");
    told.mutable_room()->set_mapcode("map/Beach");
    told.mutable_room()->set_type(qwcommonpb::Secret);
    told.mutable_room()->set_maxusercount(4);
    Push(told);
    Come("me");
    Come("bob");
    // The counts are watched and not pushed, so a step passes before they are read.
    world.Step();
    EXPECT_EQ(variable("currentMapCode")->value(), "map/Beach");
    EXPECT_EQ(variable("currentRoomType")->value(), "private");
    EXPECT_EQ(variable("roomUserCountString")->value(), "2/4");

    // Only its owner shares the way into a private room.
    auto link =
        engine::Resources::Load<VezeZurozu::Net::BoolVariable>("world/room/isRoomLinkAvailable");
    // The secret room was told without an owner, so it isn't "me".
    EXPECT_FALSE(link->value());
    told.Clear();
    told.set_eventtype(qwpb::ET_ChangeOwner);
    told.set_owner("me");
    Push(told);
    EXPECT_TRUE(link->value());
    // Rooms of other kinds aren't secret.
    told.Clear();
    told.set_eventtype(qwpb::ET_RoomInfo);
    told.mutable_room()->set_type(qwcommonpb::Online);
    told.mutable_room()->set_owner("bob");
    Push(told);
    // Bob owns this room, yet the link stays available, because the owner counts only in a secret
    // one.
    EXPECT_TRUE(link->value());
}

}  // namespace
}  // namespace QuveloWorld
