/*
 * Checks the order in which a room tells and ends its features, and, in the same test world, the
 * helpers for single calls, elapsed time and failed requests. The features write each hook they
 * hear into one shared list, which the tests compare as a whole, so a missing, doubled or
 * misplaced call shows at once.
 */
#include "module/app/room-common/RoomController.h"

#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"
#include "module/app/room-common/ElapsedTime.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/OneCall.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world-protocol/qw.pb.h"

namespace {

using namespace VezeZurozu::Net;

// Shared by all tests; the fixture's constructor empties it, so nothing is left over from the test
// before.
std::vector<std::string> told;

class Recorded : public RoomFeature {
public:
    void Init() override { Note("Init"); }
    void Begin() override { Note("Begin"); }
    void Term() override { Note("Term"); }
    void OnDestroy() override { Note("end"); }

private:
    void Note(const std::string& hook) const { told.push_back(Object().name + " " + hook); }
};
class Earliest : public Recorded {};
class Usual : public Recorded {};
// Throws instead of noting, so its Init is missing from the list while its other hooks still
// appear.
class Broken : public Recorded {
    void Init() override { throw std::runtime_error("no table"); }
};
class Closing : public Recorded {};

class TestRoom : public RoomController {
protected:
    std::span<const std::string_view> FeatureOrder() const override {
        // Usual and Broken aren't named here and share the place of the star.
        static constexpr std::string_view order[] = {"Earliest", "*", "Closing"};
        return order;
    }
};

class RoomControllerTest : public testing::Test {
protected:
    RoomControllerTest() { told.clear(); }
    template <typename T>
    void AddFeature(const std::string& name) {
        engine::SceneObject::Create(name, room).Add<T>();
    }
    engine::TestWorld world;
    engine::SceneObject& room = world.Create("Room");
};

// Hears errors as one feature among others, found by its interface, and notes code, detail and
// user in one line.
class Complaints : public RoomFeature, public IRoomErrors {
    void OnRpcException(const engine::RpcStatus& status, const std::string& /*rpc*/,
                        const std::string& user) override {
        told.push_back(std::to_string(status.code) + " " + status.detail + " " + user);
    }
};

}  // namespace

// The order goes by registered short names, so the two classes it names have to be registered. The
// others have no name to be found by and fall to the star all the same.
ENGINE_COMPONENT(Earliest, "Test.Earliest")
ENGINE_COMPONENT(Closing, "Test.Closing")

TEST_F(RoomControllerTest, FeaturesBeginAndEndInTheirOrderWhateverOneOfThemThrows) {
    // Added in the reverse of the expected order, so that only sorting can put them right. Broken
    // comes before Usual because it was added first and both have the same place.
    AddFeature<Closing>("last");
    AddFeature<Broken>("broken");
    AddFeature<Usual>("usual");
    AddFeature<Earliest>("first");
    auto& controller = room.Add<TestRoom>();
    // Announces the error that the room logs for the throwing Init.
    world.Expect("no table");
    world.Step();
    EXPECT_EQ(told,
              (std::vector<std::string>{"first Init", "usual Init", "last Init", "first Begin",
                                        "broken Begin", "usual Begin", "last Begin"}));
    EXPECT_EQ(&RoomController::Find<Usual>()->Object(), room.Child("usual"));

    told.clear();
    controller.Destroy();
    // The second call must add nothing to the list.
    controller.Destroy();
    EXPECT_EQ(told,
              (std::vector<std::string>{"first Term", "broken Term", "usual Term", "last Term",
                                        "first end", "broken end", "usual end", "last end"}));
    EXPECT_EQ(RoomController::Find<Usual>(), nullptr);
}

TEST_F(RoomControllerTest, AnEndedSceneLeavesTheRoomWhileItsFeaturesStillStand) {
    AddFeature<Usual>("usual");
    room.Add<TestRoom>();
    world.Step();
    told.clear();
    // Only the object is destroyed here; the room is left through OnDisable, and Term has to be
    // heard before the feature ends.
    engine::DestroyNow(room);
    EXPECT_EQ(told, (std::vector<std::string>{"usual Term", "usual end"}));
}

TEST_F(RoomControllerTest, ASecondTapWaitsForTheAnswerOfTheFirst) {
    OneCall buying;
    // Stays unanswered until Give, so the first call is still running at the second tap.
    engine::Promise<engine::RpcReply> reply;
    int asked = 0;
    int answered = 0;
    auto send = [&] {
        ++asked;
        return UnaryResult<qwpb::ResServerToken>(reply.Answer());
    };
    // The second round must not reach send, which leaves asked at 1.
    for (int tap = 0; tap < 2; ++tap) buying.Ask(send, [&](const auto&) { ++answered; });
    EXPECT_TRUE(buying.Running());
    reply.Give(engine::RpcReply{});
    world.Step();
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(answered, 1);
    EXPECT_FALSE(buying.Running());
}

TEST_F(RoomControllerTest, ElapsedTimeStandsStillOnlyWhileItIsStopped) {
    ElapsedTime time;
    time.Start();
    world.Run(2);
    time.Stop();
    world.Run(1);
    // Two seconds ran and one passed while stopped, which leaves 2; another second after the
    // restart makes 3, so Start goes on from the old value and only Reset goes back to 0.
    EXPECT_NEAR(time.Seconds(), 2, 0.02);
    time.Start();
    world.Run(1);
    EXPECT_NEAR(time.Seconds(), 3, 0.03);
    time.Reset();
    EXPECT_EQ(time.Seconds(), 0);
}

TEST_F(RoomControllerTest, AFailedRequestToTheServiceIsLookedUpLikeAFailedCall) {
    AddFeature<Complaints>("errors");
    room.Add<TestRoom>();
    // The request itself is answered; it is the body that says it has failed, and its error code
    // has to arrive as the detail of the status.
    world.http.Answer("https://api/follow", R"({"isSuccess":false,"errorCode":"10401"})");
    auto request = QuveloServiceRequestBase::Send({.url = "https://api/follow"}, {});
    ASSERT_TRUE(world.RunUntil([&] { return !request.Waiting(); }));
    OnRequestFailed(request, "ann");
    EXPECT_EQ(told, std::vector<std::string>{"2 10401 ann"});
}
