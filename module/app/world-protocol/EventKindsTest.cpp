/*
 * Checks the pairing of kinds and members in both directions, first by samples and then against
 * the protobuf descriptor, and after that how events without their member are told from whole
 * ones.
 */
#include "module/app/world-protocol/EventKinds.h"

#include <gtest/gtest.h>

#include "module/app/world-protocol/qw.pb.h"

TEST(EventKinds, PairKindAndMember) {
    using Event = qwpb::DivisionEvent;
    // The last three are numbers that no row lists; the negative one must not be used as an index.
    const std::pair<qwpb::EventType, int> cases[] = {
        {qwpb::ET_Players, Event::kRoomPlayerList},
        {qwpb::ET_Teleport, Event::kMoveData},
        {qwpb::ET_Honk, 0},
        {qwpb::ET_PortalIncoming, Event::kVehicleCreate},
        {qwpb::ET_PortalIncomingBroken, Event::kPortalIncoming},
        {qwpb::ET_ChangeAnimalRescueEquip, Event::kEquipAnimal},
        {qwpb::ET_LevelUpAnimalRescueAnimal, Event::kLevelUpEquipAnimal},
        {static_cast<qwpb::EventType>(22), 0},
        {static_cast<qwpb::EventType>(999), 0},
        {static_cast<qwpb::EventType>(-1), 0},
    };
    for (const auto& [kind, member] : cases) EXPECT_EQ(EventKinds::Payload(kind), member) << kind;

    // Every member but the one that no kind carries has its kind.
    std::set<int> paired;
    // Kinds without a payload put 0 into the set, which does no harm, since protobuf has no field
    // of that number.
    for (int kind = 0; kind < qwpb::EventType_ARRAYSIZE; ++kind) {
        paired.insert(EventKinds::Payload(static_cast<qwpb::EventType>(kind)));
    }
    const auto& members = *Event::descriptor()->FindOneofByName("Data");
    for (int i = 0; i < members.field_count(); ++i) {
        int number = members.field(i)->number();
        // A member added to Data without a row in the table fails here under its name; a row for
        // VehicleId would fail as well.
        EXPECT_EQ(paired.contains(number), number != Event::kVehicleId) << members.field(i)->name();
    }
}

TEST(EventKinds, TellEventsWithoutTheirMember) {
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Move);
    EXPECT_FALSE(EventKinds::IsWhole(event));
    event.mutable_movedata();
    EXPECT_TRUE(EventKinds::IsWhole(event));
    // A plain value of zero isn't sent.
    event.clear_Data();
    event.set_eventtype(qwpb::ET_Self_Exit);
    EXPECT_TRUE(EventKinds::IsWhole(event));
    event.mutable_movedata();
    event.set_eventtype(qwpb::ET_Honk);  // what it doesn't need does no harm
    EXPECT_TRUE(EventKinds::IsWhole(event));
}
