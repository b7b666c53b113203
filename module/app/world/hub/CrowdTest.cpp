/*
 * Fills a simulated room with many guests and checks that they are shown while there and leave
 * nothing behind afterwards. Crowd plays the server: it pushes events into the visit and keeps its
 * own record of who is in and who rides, so that what it sends stays consistent. Mingle mixes
 * these events at random from a fixed seed, while the tests compare the registry and the scene
 * objects with what the crowd believes. The user must be in the room before a crowd starts.
 */
#include "engine/base/Random.h"
#include "module/QUVELO/description/QuveloMetadata.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {
namespace {

/// Forty others who come, ride, dress and leave in any order, the same each time.
class Crowd {
public:
    explicit Crowd(Visit& visit) : visit_(visit) {}

    static std::string Name(int number) { return "guest" + std::to_string(number); }

    void Come(int number) {
        auto event = Event(qwpb::ET_Enter, number);
        *event.mutable_newplayer() = Member();
        visit_.Push(event);
        guests.insert(number);
    }
    // The vehicle goes first, while its owner is still in the room. The number is taken by value,
    // which matters when a caller passes *guests.begin(): the erase destroys that very element.
    void Leave(int number) {
        GetOff(number);
        visit_.Push(Event(qwpb::ET_Exit, number));
        guests.erase(number);
    }
    // Global and local position are the same point on the ground, up to 8 away from the origin
    // along x and z.
    void Move(int number) {
        auto event = Event(qwpb::ET_Move, number);
        auto& move = *event.mutable_movedata();
        float x = random_.Range(-8.0F, 8.0F), z = random_.Range(-8.0F, 8.0F);
        *move.mutable_global() = StreamEvent::FromVector3({x, 0, z});
        *move.mutable_local() = move.global();
        move.set_angle(random_.Range(0.0F, 360.0F));
        move.set_period(0.2F);
        visit_.server->Stream(QCommon::Enter).Push(event);
    }
    void Gesture(int number) {
        auto event = Event(qwpb::ET_Action, number);
        event.mutable_actiondata()->set_key("ACTION:QW_POSE_01");
        visit_.server->Stream(QCommon::Enter).Push(event);
    }
    // The time of the item equals that of the event, so a later change of hair also carries a
    // later time.
    void Dress(int number) {
        auto event = Event(qwpb::ET_Decorate, number);
        event.mutable_decoration()->set_category("Hair");
        event.mutable_decoration()->set_item(random_.Range(0, 2) ? "@HAR_01" : "@HAR_00");
        event.mutable_decoration()->set_itemtime(event.ts());
        visit_.server->Stream(QCommon::Enter).Push(event);
    }
    // Works as a switch: a guest who already rides gets off instead, so nobody owns two vehicles
    // at once. The id is derived from the number, as in \"vehicle7\" for guest 7, and GetOff
    // builds the same one.
    void Ride(int number) {
        if (rides_.contains(number)) return GetOff(number);
        auto event = Event(qwpb::ET_CreateVehicle, number);
        event.mutable_vehiclecreate()->set_vehicleid("vehicle" + std::to_string(number));
        event.mutable_vehiclecreate()->set_vehicle(random_.Range(0, 2) ? "cart" : "scooter");
        event.mutable_vehiclecreate()->set_ownerid(Name(number));
        visit_.server->Stream(QCommon::Enter).Push(event);
        rides_.insert(number);
    }
    /// For so many seconds.
    void Mingle(int seconds) {
        constexpr int most = 40;
        // Ten steps of 0.1 make a second, and every other step brings one deed: Mingle(20) takes
        // 200 steps and 100 deeds.
        for (int step = 0; step < seconds * 10; ++step) {
            if (step % 2 == 0) Act(random_.Range(0, most));
            visit_.world.Step(0.1);
        }
    }

    // Those who have come and not left again. Come and Leave keep it in step with the events;
    // tests read it to know whom to expect.
    std::set<int> guests;

    // The looks are built once and shared by all guests. Their hair is set explicitly, and Dress
    // later switches between this one and another.
    static qwpb::NewRoomPlayer Member() {
        static const std::string avatar = [] {
            auto description = Quvelo::QuveloMetadata::CreateDefault();
            description.Set(QuveloPropertyFlag::Hair, "@HAR_01");
            return description.ToJSON();
        }();
        qwpb::NewRoomPlayer player;
        player.set_quvelometa(avatar);
        *player.mutable_spawnpos() = StreamEvent::FromVector3({2, 0, 2});
        return player;
    }

private:
    // A number that isn't in the room can only come in; the other deeds need a guest who is there.
    // Move stands in the table twice and so gets two chances in six. The index relies on Range
    // leaving out its upper bound.
    void Act(int number) {
        if (!guests.contains(number)) return Come(number);
        using Deed = void (Crowd::*)(int);
        static constexpr Deed deeds[] = {&Crowd::Leave,   &Crowd::Ride, &Crowd::Dress,
                                         &Crowd::Gesture, &Crowd::Move, &Crowd::Move};
        (this->*deeds[random_.Range(0, std::size(deeds))])(number);
    }
    qwpb::DivisionEvent Event(qwpb::EventType kind, int number) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender(Name(number));
        event.set_ts(engine::Time::Now());
        return event;
    }
    void GetOff(int number) {
        // Guests on foot send nothing, which lets Leave call this for everybody.
        if (rides_.erase(number) == 0) return;
        auto event = Event(qwpb::ET_DestroyVehicle, number);
        event.set_vehicledestroy("vehicle" + std::to_string(number));
        visit_.server->Stream(QCommon::Enter).Push(event);
    }

    Visit& visit_;
    // The fixed seed makes a failure repeatable. Any additional draw shifts all the deeds that
    // follow.
    engine::SeededRandom random_{1};
    std::set<int> rides_;
};

// Adds an object and everything below it to the counts, so objects with equal names are summed
// wherever they hang.
void Count(const engine::SceneObject& object, std::map<std::string, int>& counts) {
    ++counts[object.name];
    for (const auto& child : object.Children()) Count(*child, counts);
}
/// All objects there are, by name, those in the pools too.
std::map<std::string, int> Objects() {
    std::map<std::string, int> counts;
    for (engine::Scene scene : engine::Scenes::Loaded()) {
        for (const auto& root : scene.Roots()) Count(*root, counts);
    }
    return counts;
}
/// Whether the user's avatar stands in the map or sits in something, as far as there should be one.
bool IsSeen(const std::string& user) {
    constexpr float mapSize = 60;
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    auto* container = player ? player->Get<AvatarContainer>() : nullptr;
    if (!container) return false;
    // Where no avatar is meant to be shown at this level of detail, its absence is right and
    // counts as seen.
    if (container->detail() == DETAIL::NONE) return true;
    engine::SceneObject* avatar = container->quvelo();
    // Guests are sent no farther than about 11.3 from the origin, the corner of 8 by 8, so a
    // distance of 60 or more means the avatar has been put somewhere outside the map.
    return avatar && avatar->InScene() && glm::length(avatar->Position()) < mapSize;
}

TEST(Crowd, OfAFullRoomWearsItsOwnLooks) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    Crowd crowd(visit);
    constexpr int places = 30;
    // Numbers 1 to 29 come, and together with the user that makes the 30 places.
    for (int guest = 1; guest < places; ++guest) crowd.Come(guest);
    EXPECT_TRUE(visit.Until([&] {
        return std::ranges::all_of(crowd.guests, [](int guest) {
            auto* player = WorldPlayerRegistry::Get<AvatarContainer>(Crowd::Name(guest));
            return player && player->context();
        });
    }));
}

TEST(Crowd, ComesAndGoesWithoutATrace) {
    Visit visit;
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    Crowd crowd(visit);
    // The first rounds fill the pools; what is left of each guest would be dozens.
    std::map<std::string, int> before;
    // The same crowd goes through all rounds, so the random sequence continues and each round
    // differs from the last.
    for (int round = 0; round < 3; ++round) {
        crowd.Mingle(20);
        for (int guest : crowd.guests) {
            std::string name = Crowd::Name(guest);
            // Checked before anybody leaves: guests who were never shown would also leave no
            // trace.
            EXPECT_TRUE(visit.Until([&] { return IsSeen(name); })) << name;
        }
        while (!crowd.guests.empty()) crowd.Leave(*crowd.guests.begin());
        // Five seconds for departures to run their course, before Settle and the count.
        for (int i = 0; i < 50; ++i) visit.world.Step(0.1);
        visit.world.Settle();
        EXPECT_EQ(WorldPlayerRegistry::Ids(), std::vector<std::string>{"me"});
        std::map<std::string, int> after = Objects();
        // Only the last round is judged, against the one before it. Up to 4 more of a name are
        // tolerated: 10 may become 14, but not 15. A name that was absent before counts as 0.
        for (const auto& [name, count] : after) {
            if (round > 1) EXPECT_LE(count, before[name] + 4) << name;
        }
        before = after;
    }
}

}  // namespace
}  // namespace QuveloWorld
