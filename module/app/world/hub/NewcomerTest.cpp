/*
 * Brings a user into the playground through a Visit and checks what they get to see of the others
 * there. The tests push events as the server would, the room before the people in it, then let
 * frames pass and ask the registry, the seats, the vehicles and the scene what came of it. The
 * helpers at the top turn that state into short strings or a yes or no, which can be asked again
 * in each frame until it fits. Two tests also watch the frames in between, where a name without a
 * figure or a figure in the wrong clothes would show.
 */
#include "engine/base/Slow.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/ui/Canvas.h"
#include "module/app/world-network/events/Nowhere.h"
#include "module/app/world/activity/Activity.h"
#include "module/app/world/area/switch/WorldDoorObjectArea.h"
#include "module/app/world/area/switch/WorldSwitchObjectArea.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/chat/NameTags.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/testing/Visit.h"
#include "module/app/world/vehicle/DrivenVehicle.h"

namespace QuveloWorld {
namespace {

/// Each of them is in the middle of something in the playground.
void AddMembers(qwpb::DivisionEvent& list) {
    // Hands back the new entry, so that what somebody is busy with can be set in the same line.
    // They all start with an empty look at the same place, and differ in nothing else.
    auto add = [&](const char* user) -> qwpb::RoomPlayer& {
        qwpb::RoomPlayer& member = *list.mutable_roomplayerlist()->add_players();
        member.set_accountid(user);
        member.set_quvelometa("{}");
        *member.mutable_pos() = StreamEvent::FromVector3({0, 0, -30});
        return member;
    };
    add("sits").set_actionobject("/Benches/Left");
    add("holds").set_attachobject("Balloon");
    add("fishes").mutable_fishingplayer()->set_spot("playground_right");
    // The line before ends in set_spot, which gives nothing back, so the entry is fetched again as
    // the last of the list.
    auto& fishing =
        *list.mutable_roomplayerlist()->mutable_players()->rbegin()->mutable_fishingplayer();
    fishing.set_status(qwpb::FSP_Set);
    fishing.mutable_setfishing()->set_bite(3);
    add("shoots").mutable_shootingplayer()->set_objectid("/Range/Booth");
    auto& jump = *add("skis").mutable_skijumpplayer();
    jump.set_skijumpspot("/SkiJump/Station");
    jump.set_status(qwpb::StartJump);
    jump.mutable_startskijump()->set_skijumpspot("/SkiJump/Station");
    add("looks").set_mannequin("/Mannequins/Picnic#0");
    // Nothing is said here about the ride. The seat of the vehicle in the room info names this
    // user.
    add("rides");
    // Two sides of one duel: they share the game and its table, and "taps" is the first player.
    // The comparison needs the std::string, for two const char* would be compared by address.
    for (const char* user : {"taps", "toes"}) {
        qwpb::GamePlayer& game = *add(user).mutable_player();
        game.set_playerid(user);
        game.set_gameid("tap");
        game.set_gameobjectid("/Duel/Table");
        game.set_ge(qwpb::GE_Play);
        game.set_firstplayer(user == std::string("taps"));
    }
}

// Names those who are really at it, in a fixed order with a space after each, so that one
// comparison covers everybody. If the skier had no seat yet, "skis " would be lacking and the
// string wouldn't match.
std::string WhatTheyDo() {
    std::string told;
    for (const char* user :
         {"sits", "fishes", "shoots", "skis", "looks", "rides", "taps", "toes"}) {
        auto* seat = CharacterSeat::Of(user);
        auto* vehicles = VezeZurozu::Net::RoomController::Find<IVehicles>();
        // A seat or a vehicle is enough. The room may have no IVehicles yet, which counts as not
        // riding.
        bool rides = vehicles && vehicles->Of(user);
        if (seat || rides) told += std::string(user) + " ";
    }
    // Holding something needs no seat, so it is asked separately and comes last in the string.
    auto* hands = WorldPlayerRegistry::Get<AvatarHands>("holds");
    if (hands && !hands->AttachObject().empty()) told += "holds ";
    return told;
}

/// What the park's switches and doors are called by the room, and whether they are on or open.
std::string HowThingsAre() {
    // Switches come before doors. Within a kind the order is the one in which the scene lists
    // them, and the expected strings below depend on it.
    std::string told;
    for (const auto* area : engine::Scenes::All<WorldSwitchObjectArea>()) {
        if (area->IsOn()) told += area->Object().Path() + " ";
    }
    for (const auto* door : engine::Scenes::All<WorldDoorObjectArea>()) {
        if (door->IsOpen()) told += door->Object().Path() + " ";
    }
    return told;
}

TEST(Newcomer, SeesEverybodyInTheMiddleOfWhatTheyDoAlsoAfterABrokenLine) {
    Visit visit;
    // The ids join the type of the area and the path of its object with a colon. HowThingsAre
    // tells the path alone.
    std::map<std::string, std::string> things = {
        {"WorldSwitchObjectArea:/Lamp/Switch", "on"},
        {"WorldDoorObjectArea:/Doors/SecretDoor", "opened"}};
    // Tells the whole room from the start: map, vehicle, shared things, then the people. It reads
    // "things" by reference, so the second call reports what has changed by then.
    auto enter = [&] {
        qwpb::DivisionEvent info;
        info.set_eventtype(qwpb::ET_RoomInfo);
        qwcommonpb::RoomInfo& room = *info.mutable_room();
        room.set_id("park");
        room.set_mapcode("playground");
        room.set_maptype(qwcommonpb::MapType_Enum_Official);
        qwcommonpb::Vehicle& vehicle = *room.add_vehicles();
        vehicle.set_vehicleid("v");
        vehicle.set_vehicle("Scooter");
        vehicle.add_seats()->set_seat("owner");
        // The seat added in the line before is number 0. It gets its user here.
        vehicle.mutable_seats(0)->set_userid("rides");
        for (const auto& [id, state] : things) {
            qwcommonpb::SharedObject& thing = *room.add_sharedobject();
            thing.set_objectid(id);
            thing.set_objectstate(state);
            thing.set_type(qwcommonpb::WO_ChangeableObject);
        }
        visit.Push(info);
        qwpb::DivisionEvent list;
        list.set_eventtype(qwpb::ET_Players);
        AddMembers(list);
        visit.Push(list);
        visit.Appear();
    };
    enter();
    const std::string all = "sits fishes shoots skis looks rides taps toes holds ";
    EXPECT_TRUE(visit.Until([&] { return WhatTheyDo() == all; })) << WhatTheyDo();
    EXPECT_EQ(HowThingsAre(), "/Lamp/Switch /Doors/SecretDoor ");

    // Meanwhile somebody has shut the door, and let down the bridge.
    things = {{"WorldSwitchObjectArea:/Lamp/Switch", "on"},
              {"WorldSwitchObjectArea:/Bridge/Lever", "on"},
              {"WorldDoorObjectArea:/Doors/SecretDoor", "closed"}};
    // This has to be in place before the line breaks, for the test counts on a new stream being
    // opened without its help.
    VezeZurozu::Net::ServiceLayer::Now().worldCatalogue = [] {
        return *engine::Json::Parse(R"({"json":{"useReconnectAndroid":{"real":true,"rc":true}}})");
    };
    // Counted before the break, so that a larger number afterwards can only mean a new stream.
    size_t streams = visit.server->streams.size();
    visit.BreakLine();
    ASSERT_TRUE(visit.Until([&] { return visit.server->streams.size() > streams; }));
    visit.server->Stream(QCommon::Enter).Open();
    enter();
    // Everybody was busy before the break as well, so Until could be content at once with the old
    // state. Half a second lets the second telling take effect first.
    visit.world.Run(0.5);
    EXPECT_TRUE(visit.Until([&] { return WhatTheyDo() == all; })) << WhatTheyDo();
    // The lever is new, the lamp has stayed on, and the door is gone from the string since it was
    // told to be closed.
    EXPECT_EQ(HowThingsAre(), "/Bridge/Lever /Lamp/Switch ");
}

/// Whether anything of a figure is drawn for them where anybody looks.
bool IsDrawn(const AvatarContainer& player) {
    // Without an avatar, or while parked at the place that IsNowhere knows, a figure counts as not
    // drawn, even if its models are enabled.
    if (!player.quvelo() || VezeZurozu::Net::IsNowhere(player.Object().Position())) return false;
    auto figures = player.quvelo()->GetAllBelow<engine::SkinnedModel>();
    return std::ranges::any_of(figures, [](const auto* figure) { return figure->Enabled(); });
}

bool IsNamed(const std::string& user) {
    auto* names = VezeZurozu::Net::RoomController::Find<NameTags>();
    const auto* name = names ? names->Get(user) : nullptr;
    // A tag that exists isn't enough: its canvas must be enabled and it must have a real place.
    return name && name->Object().Get<engine::Canvas>()->Enabled() &&
           !VezeZurozu::Net::IsNowhere(name->Object().Position());
}

TEST(Newcomer, SeesNoNamesWithoutPeople) {
    Visit visit;
    visit.TellOfRoom("playground");
    qwpb::DivisionEvent list;
    list.set_eventtype(qwpb::ET_Players);
    const std::string users[] = {"ann", "bob", "carl"};
    for (const std::string& user : users) {
        qwpb::RoomPlayer& member = *list.mutable_roomplayerlist()->add_players();
        member.set_accountid(user);
        member.set_quvelometa(Quvelo::QuveloMetadata::CreateDefault().ToJSON());
        *member.mutable_pos() = StreamEvent::FromVector3({0, 0, 3});
    }
    visit.Push(list);
    visit.Appear();
    // Until calls this again and again, so the inner EXPECT watches over the whole time of loading
    // and not just its end. count_if goes through all three users in each call, so nobody is left
    // out once one of them isn't drawn.
    EXPECT_TRUE(visit.Until([&] {
        return std::ranges::count_if(users, [](const std::string& user) {
                   auto* player = WorldPlayerRegistry::Get<AvatarContainer>(user);
                   const bool isDrawn = player && IsDrawn(*player);
                   EXPECT_TRUE(isDrawn || !IsNamed(user)) << user;
                   return isDrawn;
               }) == std::ssize(users);
    }));
}

TEST(Newcomer, IsSeenDressedNamedAndInTheirPlaceAlsoWithAUsedAvatar) {
    Visit visit;
    auto description = Quvelo::QuveloMetadata::CreateDefault();
    // Takes the description by reference: "ann" comes in the clothes that are set after "bob" has
    // left.
    auto come = [&](const std::string& user) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Enter);
        event.set_sender(user);
        event.mutable_newplayer()->set_quvelometa(description.ToJSON());
        visit.Push(event);
    };
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    come("bob");
    auto& bob = *WorldPlayerRegistry::Get<AvatarContainer>("bob");
    ASSERT_TRUE(visit.Until([&] { return bob.context() && IsDrawn(bob); }));
    // No event has said where "bob" is, so he ends up at the origin.
    EXPECT_EQ(bob.Object().Position(), engine::Vector3());
    // Kept to recognize the avatar later, when "ann" should be wearing it.
    engine::Ref<Quvelo::QuveloContext> used = bob.context();
    qwpb::DivisionEvent leaving;
    leaving.set_eventtype(qwpb::ET_Exit);
    leaving.set_sender("bob");
    visit.Push(leaving);
    visit.world.Run(1);

    // Slow content stretches the time in which the used avatar could still show the old hair and
    // shoes.
    engine::Slow::Set(engine::Slow::Kind::Content, 2);
    description.Set(QuveloPropertyFlag::Hair, "@HAR_07");
    description.Set(QuveloPropertyFlag::ClothesShoes, "@SHO_02");
    come("ann");
    auto& ann = *WorldPlayerRegistry::Get<AvatarContainer>("ann");
    const engine::Vector3 place(3, 0, 4);
    int drawn = 0;
    for (int frame = 0; frame < 300; ++frame) {
        // For the first 30 frames nobody knows where "ann" is. Her place is 5 away from the origin
        // (3, 0, 4), so being drawn there in the meantime would break the limit of 0.5 below.
        if (frame == 30) {
            qwpb::DivisionEvent move;
            move.set_eventtype(qwpb::ET_Move);
            move.set_sender("ann");
            *move.mutable_movedata()->mutable_local() = StreamEvent::FromVector3(place);
            move.mutable_movedata()->set_period(0.2F);
            visit.Push(move);
        }
        visit.world.Step();
        if (!IsDrawn(ann)) {
            // Frames without a figure are fine as long as no name hangs there. The checks of
            // clothes and place are for drawn frames.
            ASSERT_FALSE(IsNamed("ann")) << frame;
            continue;
        }
        ++drawn;
        ASSERT_TRUE(ann.context()->GetWearable(QuveloPropertyFlag::Hair)) << frame;
        ASSERT_TRUE(ann.context()->GetWearable(QuveloPropertyFlag::ClothesShoes)) << frame;
        ASSERT_LT(glm::distance(ann.Object().Position(), place), 0.5F) << frame;
    }
    EXPECT_EQ(ann.context(), used.Get());
    // If she were never drawn, the loop would have checked nothing of her look. More than 60 of
    // the 300 frames have to count.
    EXPECT_GT(drawn, 60);
}

TEST(Newcomer, WhoComesThroughAPortalWithAVehicleIsFirstSeenOnIt) {
    Visit visit;
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_RoomInfo);
    event.mutable_room()->set_id("park");
    event.mutable_room()->set_mapcode("playground");
    event.mutable_room()->set_maptype(qwcommonpb::MapType_Enum_Official);
    // The room announces the vehicle and its passenger before either is there. That is what makes
    // "ann" wait out of sight.
    qwcommonpb::PortalIncoming& coming = *event.mutable_room()->add_portalincoming();
    coming.set_vehicleid("v");
    coming.add_userids("ann");
    visit.Push(event);
    visit.Appear();
    // The event is used again, and Clear keeps the room from being sent along with the next one.
    event.Clear();
    event.set_eventtype(qwpb::ET_Enter);
    event.set_sender("ann");
    event.mutable_newplayer()->set_quvelometa("{}");
    visit.Push(event);
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    visit.world.Run(1);
    // A second after entering she is registered, but still not in the scene.
    EXPECT_FALSE(WorldPlayerRegistry::Get("ann")->object->InScene());
    event.Clear();
    event.set_eventtype(qwpb::ET_PortalArrived);
    event.mutable_vehiclecreate()->set_vehicleid("v");
    event.mutable_vehiclecreate()->set_vehicle("Scooter");
    event.mutable_vehiclecreate()->set_ownerid("ann");
    visit.Push(event);
    // No frame has passed since the push: she has to appear, already driving, while the event is
    // being handled. Just her avatar may take longer.
    EXPECT_TRUE(WorldPlayerRegistry::Get("ann")->object->InScene());
    EXPECT_TRUE(WorldPlayerRegistry::Get<DrivenVehicle>("ann"));
    auto* avatar = WorldPlayerRegistry::Get<VezeZurozu::Net::AvatarContainer>("ann");
    EXPECT_TRUE(visit.Until([&] { return avatar->IsLoaded(); }));
}

}  // namespace
}  // namespace QuveloWorld
