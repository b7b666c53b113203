/*
 * Plays whole visits, from the way into a room to the way home, and checks what the user sees,
 * hears and keeps. A test usually names the room with TellOfRoom(), lets the user appear, waits
 * with Until() for IsInRoom(), and then pushes server events or leaves by a link. Waiting matters,
 * since maps, avatars and popups come over several frames. The last part floods a room with
 * senseless events from a seeded generator and checks that the user can still go home with his
 * avatar.
 */
#include "engine/assets/Resources.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Random.h"
#include "module/app/application/Links.h"
#include "module/app/room-common/QuveloPool.h"
#include "module/app/state/ActionVariable.h"
#include "module/app/world-protocol/EventKinds.h"
#include "module/app/world/area/seat/ActionObjects.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/avatar/UnseenPlayer.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/gesture/Gestures.h"
#include "module/app/world/item/WorldActionPreviewPopup.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {
namespace {

TEST(Visit, TheUsersAvatarComesBackFromEachWayOut) {
    struct Way {
        const char* name;
        // A plain function pointer is enough as the lambdas capture nothing: each way gets the
        // visit as an argument, because a new one is made for each turn of the loop.
        void (*leave)(Visit&);
    };
    const Way ways[] = {
        {"a link", [](Visit&) { Links::OpenWithUrl("quvelo://home", true); }},
        {"thrown out",
         [](Visit& visit) {
             visit.ThrowOut();
             visit.Answer(true);
         }},
        {"a broken line, and coming back",
         [](Visit& visit) {
             visit.BreakLine();
             visit.Answer(true);
         }},
    };
    for (const Way& way : ways) {
        SCOPED_TRACE(way.name);
        Visit visit;
        visit.TellOfRoom("playground");
        visit.Appear();
        ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
        // Kept to notice the change of scene, whichever scene comes next.
        engine::Scene room = engine::Scenes::Active();
        way.leave(visit);
        ASSERT_TRUE(visit.Until([&] { return engine::Scenes::Active() != room; }));
        // If the avatar had gone down with the room's scene, this would stop the test before the
        // avatar is used below.
        ASSERT_TRUE(visit.avatar);
        EXPECT_EQ(visit.avatar->Object().Parent(), visit.home.Get());
    }
}

// The pool has to be empty at home, so Bob's avatar may not be put back there for later use when
// the room is left.
TEST(Visit, TheAvatarsOfOthersAreNotKeptAtHome) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Enter);
    event.set_sender("bob");
    event.mutable_newplayer()->set_quvelometa("{}");
    visit.Push(event);
    // Leaving before Bob's avatar is loaded would prove little, for there would be nothing yet
    // that could be kept.
    ASSERT_TRUE(visit.Until([] {
        auto* bob = WorldPlayerRegistry::Get<AvatarContainer>("bob");
        return bob && bob->IsLoaded();
    }));
    Links::OpenWithUrl("quvelo://home", true);
    ASSERT_TRUE(visit.Until([] { return engine::Scenes::Active().Name() == "home"; }));
    EXPECT_EQ(QuveloPool::instance().FreeCount(), 0U);
}

// The cover stands at 0.3 before the room is known and reaches 1 with the user not yet there. It
// may go away when he has appeared, not when the loading is done.
TEST(Visit, TheRoomIsCoveredUntilTheUserStandsInIt) {
    Visit visit;
    auto cover = [] { return WorldBasePopup::FindActive<WorldLoadingPopup>(); };
    ASSERT_TRUE(cover());
    EXPECT_FLOAT_EQ(cover()->screen->progress, 0.3F);
    visit.TellOfRoom("playground");
    ASSERT_TRUE(visit.Until([&] { return cover()->screen->progress == 1; }));
    // Gives a cover that closes on full progress the time to do so, which the next line would
    // notice.
    visit.world.Run(0.2);
    EXPECT_TRUE(cover());
    visit.Appear();
    EXPECT_TRUE(visit.Until([&] { return !cover(); }));
    EXPECT_TRUE(visit.IsInRoom());
}

// The listener takes its place from the user's figure and its direction from the camera, so the
// two are compared with different objects.
TEST(Visit, TheUserHearsFromWhereHeStands) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    auto* ears = engine::Scenes::First<engine::SoundListener>();
    ASSERT_TRUE(ears);
    EXPECT_EQ(ears->Object().Position(), WorldPlayerRegistry::Local()->object->Position());
    // What is seen at the right is heard there, also by who looks at the camera.
    EXPECT_EQ(ears->Object().Rotation(), ThirdPersonCamera::instance()->Object().Rotation());
}

// The user rides a scooter through a portal. In one run the vehicle follows and the cover goes
// soon after; in the other it stays away and the cover has to give up waiting by itself.
TEST(Visit, AfterAPortalTheRoomStaysCoveredForTheUsersVehicleButNotForLong) {
    auto cover = [] { return WorldBasePopup::FindActive<WorldLoadingPopup>(); };
    for (bool arrives : {true, false}) {
        Visit visit;
        // The map has a button whose picture isn't to be had here.
        visit.world.Expect("Item/park_trophy");
        // Used for the room before the portal and the one behind it; addVehicle fills in what
        // differs. The ASSERT_TRUE at its end leaves just this lambda, so the test goes on after a
        // failure here.
        auto enter = [&](auto&& addVehicle) {
            qwpb::DivisionEvent event;
            event.set_eventtype(qwpb::ET_RoomInfo);
            event.mutable_room()->set_id("park");
            event.mutable_room()->set_mapcode("playground");
            event.mutable_room()->set_maptype(qwcommonpb::MapType_Enum_Official);
            addVehicle(*event.mutable_room());
            visit.Push(event);
            visit.Appear();
            ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
        };
        enter([](qwcommonpb::RoomInfo& room) {
            qwcommonpb::Vehicle& vehicle = *room.add_vehicles();
            vehicle.set_vehicleid("v");
            vehicle.set_vehicle("Scooter");
            vehicle.add_seats()->set_seat("owner");
            // Index 0 is the seat that was added a line above, so the user sits in the owner's
            // seat.
            vehicle.mutable_seats(0)->set_userid("me");
        });
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Portal);
        event.set_sender("me");
        event.mutable_portal()->set_serveraddress("game.test:1");
        event.mutable_portal()->set_divisionid("garden");
        // Counted before the event is pushed, so that a new stream is noticed even if it is opened
        // at once.
        size_t streams = visit.server->streams.size();
        visit.Push(event);
        visit.ThrowOut();
        // The portal leads to another server address. The new connection shows as one stream more,
        // and it has to be opened before the second room can be told.
        ASSERT_TRUE(visit.Until([&] { return visit.server->streams.size() > streams; }));
        visit.server->Stream(QCommon::Enter).Open();
        // The second room doesn't list the vehicle itself but announces that "v" is on its way
        // with the user. That is what the cover waits for.
        enter([](qwcommonpb::RoomInfo& room) {
            room.add_portalincoming()->set_vehicleid("v");
            room.mutable_portalincoming(0)->add_userids("me");
        });
        // After 5 the cover still has to stand. Without the vehicle the run goes on for 6 more, so
        // the patience has to end somewhere between 5 and 11.
        visit.world.Run(5);
        EXPECT_TRUE(cover());
        // The event is used again, and without this the portal and its sender would go out with
        // the arrival.
        event.Clear();
        event.set_eventtype(qwpb::ET_PortalArrived);
        event.mutable_vehiclecreate()->set_vehicleid("v");
        event.mutable_vehiclecreate()->set_vehicle("Scooter");
        event.mutable_vehiclecreate()->set_ownerid("me");
        if (arrives) visit.Push(event);
        visit.world.Run(arrives ? 1 : 6);
        EXPECT_FALSE(cover()) << arrives;
    }
}

TEST(Visit, AMapLetsTheUserJumpByTheButtonsAction) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    // Lets the user come to rest first, as the height read below is what jumps are measured
    // against.
    visit.world.Run(1);
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    ASSERT_TRUE(user);
    float ground = user->Object().Position().y;
    auto jump = engine::Resources::Load<VezeZurozu::Net::ActionVariable>("world/actions/clickJump");
    ASSERT_TRUE(jump);
    // A jump counts when the user rises more than 0.3 above the ground within 1. From a ground at
    // 2, say, he has to get past 2.3.
    auto jumps = [&] {
        jump->Invoke();
        return visit.world.RunUntil([&] { return user->Object().Position().y > ground + 0.3F; }, 1);
    };
    // Where the button does nothing a map can't do it either.
    auto& blocked = visit.world.Create("Blocked").Add<BlockedButton>(
        [](BlockedButton& added) { added.button = UIBlockSetting::UIType::Jump; });
    // The blocked try comes first, while the user still stands on the ground; after a real jump
    // his height could be mistaken for another one.
    EXPECT_FALSE(jumps());
    DestroyNow(blocked);
    EXPECT_TRUE(jumps());
}

// A map that can't be loaded may not leave the user behind the cover: it has to go, and a system
// popup has to appear.
TEST(Visit, AMapThatDoesNotComeUncoversTheRoom) {
    Visit visit;
    visit.TellOfRoom("Nowhere");
    EXPECT_TRUE(visit.Until([] { return !WorldBasePopup::FindActive<WorldLoadingPopup>(); }));
    EXPECT_TRUE(visit.Until([] { return WorldBasePopup::FindActive<WorldSystemPopup>(); }));
}

// Tries out a bought move at one place three times: ended by walking on, given up before it began,
// and ended by a gesture of the user's own. The offer popup shows whether the trial is running.
TEST(Visit, WhatOneDoesInAPlaceIsTriedOutUntilOneWalksOn) {
    Visit visit;
    ShowCatalogue(visit.world, R"({"contents":[{"id":"toy_blaster"},
        {"id":"ANI_FLAP","path":"figures/wave"},{"id":"ANI_BOW","path":"figures/bow"}]})");
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Enter);
    event.set_sender("ann");
    event.mutable_newplayer()->set_quvelometa("{}");
    visit.Push(event);
    QuveloContent move;
    move.id = "ANI_FLAP";
    VezeZurozu::Net::RoomController::Find<ActionObjects>()->UseBought("/Toys/Dance", move);
    auto isOffered = [] { return WorldBasePopup::FindActive<WorldActionPreviewPopup>(); };
    ASSERT_TRUE(visit.Until(isOffered));
    // Who comes there meanwhile isn't in the way.
    event.Clear();
    // Ann takes the very place where the user is trying the move. She is hidden for as long as the
    // trial lasts and has to be seen again after it.
    event.set_eventtype(qwpb::ET_SetActionObject);
    event.set_sender("ann");
    event.set_actionobjectid("/Toys/Dance");
    visit.Push(event);
    EXPECT_TRUE(WorldPlayerRegistry::Get<UnseenPlayer>("ann"));
    WorldPlayerRegistry::Local<CharacterMovementController>()->SetIdleState();
    EXPECT_TRUE(visit.Until([&] { return !isOffered(); }));
    EXPECT_FALSE(WorldPlayerRegistry::Get<UnseenPlayer>("ann"));

    // Who walks on before it has begun can try it again at once.
    VezeZurozu::Net::RoomController::Find<ActionObjects>()->UseBought("/Toys/Dance", move);
    // Called right after UseBought(), with no frame between, so that the trial is broken off
    // before its popup is there. The next UseBought() has to work all the same.
    WorldPlayerRegistry::Local<CharacterMovementController>()->SetIdleState();
    visit.world.Run(0.1);

    // A gesture of the user's own ends it, too, and goes on.
    VezeZurozu::Net::RoomController::Find<ActionObjects>()->UseBought("/Toys/Dance", move);
    ASSERT_TRUE(visit.Until(isOffered));
    Gestures::Play("ANI_BOW");
    ASSERT_TRUE(visit.Until([&] { return !isOffered(); }));
    visit.world.Run(0.5);
    // The end of the trial may not throw the user back to idle, as the bow he began is still going
    // on.
    EXPECT_EQ(WorldPlayerRegistry::Local<QuveloStateController>()->currState(),
              QUVELO_STATE::ACTION);
}

// --- A room that means harm --------------------------------------------------------------------------

/// Fills events with what no honest server says, the same each time.
class Malice {
public:
    // The same seed gives the same events, so a failure can be repeated. This holds as long as the
    // order of the draws and the lists below stay as they are.
    explicit Malice(uint64_t seed) : random_(seed) {}

    qwpb::DivisionEvent Event(qwpb::EventType kind) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender(Text());
        event.set_ts(Number());
        int payload = EventKinds::Payload(kind);
        // The kind decides which field of the event carries its data; 0 stands for a kind without
        // any. The depth starts at 0 here.
        if (payload != 0) Fill(event, *event.GetDescriptor()->FindFieldByNumber(payload), 0);
        return event;
    }

private:
    using Message = google::protobuf::Message;
    using Field = google::protobuf::FieldDescriptor;

    template <typename T, size_t Count>
    const T& Any(const T (&values)[Count]) {
        // The upper end of Range has to be exclusive, since Count lies one past the last index:
        // for 8 values the index runs from 0 to 7.
        return values[random_.Range(0, int(Count))];
    }
    std::string Text() {
        // Some entries stand here twice, which makes them twice as likely: "me" is drawn in 2 of
        // 26 cases. Any() returns a reference into the list, so it has to be static.
        static const std::string texts[] = {"",
                                            "me",
                                            "me",
                                            "ann",
                                            "ann",
                                            "nobody",
                                            "owner",
                                            "1",
                                            "2",
                                            "-1",
                                            "v",
                                            "v",
                                            "cart",
                                            "scooter",
                                            "submarine",
                                            "{}",
                                            "{\"Name\":7}",
                                            "a:b",
                                            "ExtraItem:x",
                                            "|",
                                            "nan|inf|1",
                                            "CAKE_1",
                                            "playground",
                                            "../../etc",
                                            "%s{0}",
                                            std::string(10'000, 'x')};
        return Any(texts);
    }
    double Number() {
        static constexpr double numbers[] = {0, 1, -1, 90, NAN, INFINITY, -INFINITY, 1e300, 1e-300};
        return Any(numbers);
    }
    int Whole() {
        static constexpr int numbers[] = {0, 1, 2, 3, -1, 1'000'000, INT32_MAX, INT32_MIN};
        return Any(numbers);
    }
    // A repeated field gets 0 to 3 entries, so the empty list occurs as well; a single field is
    // filled once.
    void Fill(Message& message, const Field& field, int depth) {
        int count = field.is_repeated() ? random_.Range(0, 4) : 1;
        for (int i = 0; i < count; ++i) FillOne(message, field, depth);
    }
    void FillOne(Message& message, const Field& field, int depth) {
        const auto& access = *message.GetReflection();
        bool many = field.is_repeated();
        // Takes both setters of a type, the one for a single field and the one that appends to a
        // list, and calls the fitting one.
        auto set = [&](auto one, auto add, auto value) {
            many ? (access.*add)(&message, &field, value) : (access.*one)(&message, &field, value);
        };
        using Access = google::protobuf::Reflection;
        switch (field.cpp_type()) {
            case Field::CPPTYPE_STRING: return set(&Access::SetString, &Access::AddString, Text());
            case Field::CPPTYPE_DOUBLE:
                return set(&Access::SetDouble, &Access::AddDouble, Number());
            case Field::CPPTYPE_FLOAT:
                return set(&Access::SetFloat, &Access::AddFloat, float(Number()));
            case Field::CPPTYPE_INT32: return set(&Access::SetInt32, &Access::AddInt32, Whole());
            case Field::CPPTYPE_INT64:
                return set(&Access::SetInt64, &Access::AddInt64, int64_t(Whole()));
            case Field::CPPTYPE_UINT32:
                // Negative numbers wrap around here: -1 becomes 4294967295, so very large values
                // come up too.
                return set(&Access::SetUInt32, &Access::AddUInt32, uint32_t(Whole()));
            case Field::CPPTYPE_UINT64:
                return set(&Access::SetUInt64, &Access::AddUInt64, uint64_t(Whole()));
            // True for 5 of the 8 numbers; 0 and the two negative ones give false.
            case Field::CPPTYPE_BOOL: return set(&Access::SetBool, &Access::AddBool, Whole() > 0);
            case Field::CPPTYPE_ENUM:
                // These setters take a plain number, so values that the enum has no name for can
                // be tried.
                return set(&Access::SetEnumValue, &Access::AddEnumValue, Whole());
            case Field::CPPTYPE_MESSAGE: break;
        }
        constexpr int deepest = 5;
        // Messages may contain themselves, and without a limit the filling might not end. Depths 0
        // to 5 get an inner message; at 6 the field stays unset. Plain values have returned above
        // and aren't affected.
        if (depth > deepest) return;
        Message& inner =
            many ? *access.AddMessage(&message, &field) : *access.MutableMessage(&message, &field);
        for (int i = 0; i < inner.GetDescriptor()->field_count(); ++i) {
            // Leaves out about one field in 8, so that missing fields are met as well as odd ones.
            if (Whole() != 0) Fill(inner, *inner.GetDescriptor()->field(i), depth + 1);
        }
    }

    // Shared by all draws, so each event depends on those made before it, and the second round
    // differs from the first.
    engine::SeededRandom random_;
};

TEST(Visit, ARoomThatMeansHarmNeitherBreaksNorKeepsAnybody) {
    Visit visit;
    // The map has a button whose picture isn't to be had here.
    visit.world.Expect("Item/park_trophy");
    Malice malice(1);
    const auto* kinds = qwpb::EventType_descriptor();
    for (int round = 0; round < 2; ++round) {
        // It may have led the user into another one.
        visit.server->Stream(QCommon::Enter).Open();
        visit.TellOfRoom("playground");
        visit.Appear();
        visit.world.Run(0.5);
        // Goes through the kinds as the protocol declares them, so a new kind is tried without a
        // change here. The index isn't the number of a kind, hence number().
        for (int i = 0; i < kinds->value_count(); ++i) {
            auto kind = qwpb::EventType(kinds->value(i)->number());
            // These two are left out, so that the way home is taken by the link below.
            if (kind != qwpb::ET_Exit && kind != qwpb::ET_Self_Exit) {
                visit.Push(malice.Event(kind));
            }
        }
        visit.world.Run(1);
    }
    // The events may have changed the scene, so the one that is active now is what has to be left.
    engine::Scene room = engine::Scenes::Active();
    Links::OpenWithUrl("quvelo://home", true);
    ASSERT_TRUE(visit.Until([&] { return engine::Scenes::Active() != room; }));
    ASSERT_TRUE(visit.avatar);
    EXPECT_EQ(visit.avatar->Object().Parent(), visit.home.Get());
}

}  // namespace
}  // namespace QuveloWorld
