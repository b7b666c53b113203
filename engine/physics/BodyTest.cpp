/*
 * Builds small scenes in a `TestWorld`, steps them and checks where bodies end up and what they
 * are told. The helpers of `BodyTest` make named objects, and each gets a `Witness` that writes
 * down its notices: "+name " for an overlap begun, "-name " for one ended and "!name " for a
 * contact. `Told` returns this record and empties it, so a test may call it before the act it
 * looks at as well as after it. The first tests are about motion, the later ones about notices.
 */
#include "engine/physics/Body.h"

#include <gtest/gtest.h>

#include "engine/graphics/Mesh.h"
#include "engine/physics/Collider.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

/// Writes down what its object's shapes meet, and may do something about it.
class Witness : public Component, public OverlapListener, public ContactListener {
public:
    std::string record;
    std::function<void(Collider&)> act;

    void OnOverlapBegin(Collider& other) override { Note("+", other); }
    void OnOverlapEnd(Collider& other) override { Note("-", other); }
    void OnContactBegin(Collider& other) override { Note("!", other); }
    std::string Told() { return std::exchange(record, {}); }

private:
    void Note(const char* what, Collider& other) {
        record += what + other.Object().name + " ";
        if (act) act(other);
    }
};

class BodyTest : public testing::Test {
protected:
    Collider& Add(const std::string& name, Vector3 at,
                  const std::function<void(Collider&)>& setup = nullptr) {
        SceneObject& object = world.Create(name);
        object.SetPosition(at);
        object.Add<Witness>();
        return object.Add<Collider>(setup);
    }
    Collider& AddBox(const std::string& name, Vector3 middle, Vector3 size) {
        return Add(name, middle, [size](Collider& box) { box.size = size; });
    }
    Collider& AddArea(const std::string& name, Vector3 middle, float side) {
        return Add(name, middle, [side](Collider& area) {
            area.size = Vector3(side);
            area.trigger = true;
        });
    }
    Body& AddBall(const std::string& name, Vector3 middle, float bounce = 0) {
        Collider& ball = Add(name, middle, [bounce](Collider& collider) {
            collider.kind = Collider::Kind::Sphere;
            collider.bounce = bounce;
        });
        return ball.Object().Add<Body>();
    }
    /// Stands with its feet there, 1.8 metres high.
    Body& AddPlayer(const std::string& name, Vector3 feet, float radius = 0.3F) {
        Collider& capsule = Add(name, feet, [radius](Collider& collider) {
            collider.kind = Collider::Kind::Capsule;
            // Half of the height, so the capsule reaches from the object's position up to 1.8 m
            // and `Position().y` is where the feet are.
            collider.center = {0, 0.9F, 0};
            collider.height = 1.8F;
            collider.radius = radius;
        });
        return capsule.Object().Add<Body>([](Body& body) { body.frozen = Body::Rotation; });
    }
    /// As characters do it: in each frame, and y is the engine's.
    void Walk(Body& body, Vector3 velocity, double seconds,
              const std::function<void()>& look = nullptr) {
        for (int i = 0; i < int(seconds * 60); ++i) {
            // Handing back the engine's own y keeps the fall going; a 0 here would stop it anew in
            // each frame.
            body.SetVelocity({velocity.x, body.Velocity().y, velocity.z});
            world.Step();
            if (look) look();
        }
    }
    static std::string Told(Component& component) {
        return component.Object().Get<Witness>()->Told();
    }
    static Vector3 At(const Component& component) { return component.Object().Position(); }

    TestWorld world;
};

// At 300 m/s a fixed step of 0.02 s covers 6 m, sixty times the plate's thickness, so comparing
// places after each step would miss the plate.
TEST_F(BodyTest, FallsOntoAThinPlateHoweverFastAndStaysThere) {
    AddBox("plate", {0, -0.05F, 0}, {10, 0.1F, 10});
    for (float speed : {0.0F, 3.0F, 20.0F, 300.0F}) {
        SCOPED_TRACE(speed);
        Body& player = AddPlayer("player", {0, 1, 0});
        player.SetVelocity({0, -speed, 0});
        float lowest = 1;
        for (int i = 0; i < 120; ++i) {
            world.Step();
            // Looked at in each frame, as a body that sinks in and is pushed out again would pass
            // the checks at the end.
            lowest = std::min(lowest, At(player).y);
        }
        EXPECT_GT(lowest, -0.001F);
        EXPECT_NEAR(At(player).y, 0, 0.001F);
        EXPECT_NEAR(player.Velocity().y, 0, 0.001F);
        DestroyNow(player.Object());
    }
}

// Nothing is compared: it is enough that 150 boxes, nested ever deeper, get through a second
// without a failure.
TEST_F(BodyTest, ManyOnOneSpotComeApart) {
    SceneObject* parent = &world.Create("First");
    for (int i = 0; i < 150; i++) {
        parent = &SceneObject::Create("Next", *parent);
        SceneObject& box = SceneObject::Create("Box", *parent);
        box.Add<Collider>();
        box.Add<Body>();
    }
    world.Run(1);
}

TEST_F(BodyTest, EachStepAddsGravityAndPushesThenTakesDrag) {
    Body& body = AddBall("ball", {0, 100, 0});
    body.drag = 2;
    body.frozen = Body::PositionX;
    body.SetVelocity({5, 0, 3});
    body.Push({1, 0, 0.5F});
    body.Push({0, 0, 0.5F});
    EXPECT_EQ(body.Velocity(), Vector3(5, 0, 3));
    world.Step(Time::fixedStep);
    // Downwards it is 9.81 * 0.02 = 0.1962, of which drag 2 leaves 1 - 2 * 0.02 = 0.96. Along z it
    // is 3 + 0.5 + 0.5 = 4 before drag. Along x the frozen axis swallows both the written 5 and
    // the push.
    Vector3 after(0, -9.81F * 0.02F * 0.96F, 4 * 0.96F);
    EXPECT_TRUE(AboutEqual(body.Velocity(), after));
    // The place moves by the new velocity, not by the one before the step.
    EXPECT_TRUE(AboutEqual(At(body), Vector3(0, 100, 0) + after * 0.02F));
    Body::Gravity() = {0, 0, 0};
    body.drag = 0;
    world.Step(Time::fixedStep);
    EXPECT_TRUE(AboutEqual(body.Velocity(), after));
    body.SetVelocity(Vector3(NAN));
    world.Step(Time::fixedStep);
    EXPECT_EQ(body.Velocity(), Vector3());
}

TEST_F(BodyTest, WalksOverSeamsAndLowEdgesAndAlongWalls) {
    for (int i = 0; i < 20; ++i) AddBox("plate", {0, -0.05F, float(i)}, {10, 0.1F, 1});
    Body& player = AddPlayer("player", {0, 0, 0});
    Collider& shape = *player.Object().Get<Collider>();
    shape.friction = 0;
    shape.frictionRule = Combine::Minimum;
    world.Run(0.1);
    float highest = 0;
    Walk(player, {0, 0, 4}, 2, [&] { highest = std::max(highest, std::abs(At(player).y)); });
    EXPECT_LT(highest, 0.002F);  // no seam is felt
    EXPECT_NEAR(At(player).z, 8, 0.15F);

    AddBox("step", {0, 0.05F, 12}, {10, 0.1F, 4});
    Walk(player, {0, 0, 4}, 1);
    EXPECT_NEAR(At(player).y, 0.1F, 0.01F);
    AddBox("wall", {0, 1, 15}, {10, 2, 1});
    Walk(player, {1, 0, 4}, 2);
    // The wall's front is at 14.5, less the radius of 0.3.
    EXPECT_NEAR(At(player).z, 14.2F, 0.01F);
    EXPECT_NEAR(At(player).x, 2, 0.2F);
}

TEST_F(BodyTest, ClimbsEdgesLowerThanItsRadiusAndStopsAtHigherOnes) {
    AddBox("floor", {0, -0.5F, 0}, {10, 1, 60});
    // The radius is 0.3: an edge up to 0.25 m meets the round end of the capsule and lifts it, one
    // at 0.4 m meets its upright side.
    for (auto [height, climbs] :
         {std::pair(0.1F, true), {0.2F, true}, {0.25F, true}, {0.4F, false}}) {
        SCOPED_TRACE(height);
        Collider& step = AddBox("step", {0, height / 2, 3}, {10, height, 4});
        Body& player = AddPlayer("player", {0, 0, 0});
        Walk(player, {0, 0, 3.6F}, 0.8);
        EXPECT_NEAR(At(player).y, climbs ? height : 0, 0.05F);
        DestroyNow(player.Object());
        DestroyNow(step.Object());
    }
}

TEST_F(BodyTest, TheSlimStepOntoEdgesOfTwelveCentimetresAtAnyPace) {
    AddBox("floor", {0, -0.5F, 0}, {10, 1, 60});
    for (float speed : {0.3F, 1.5F, 4.5F, 9.0F}) {
        // The radius is 0.1 here, so an edge of 0.119 m is above the round end and can't be
        // climbed by sliding up on it alone.
        for (auto [height, climbs] : {std::pair(0.1F, true), {0.119F, true}, {0.15F, false}}) {
            SCOPED_TRACE(testing::Message() << speed << " m/s, " << height);
            Collider& step = AddBox("step", {0, height / 2, 5.3F}, {10, height, 10});
            Body& player = AddPlayer("player", {0, 0, 0}, 0.1F);
            Collider& shape = *player.Object().Get<Collider>();
            shape.friction = 0;
            shape.frictionRule = Combine::Minimum;
            float highest = 0;
            auto look = [&] { highest = std::max(highest, At(player).y); };
            // The same 0.9 m at each pace, which is well past the edge at z 0.3.
            Walk(player, {0, 0, speed}, 0.9 / speed, look);
            Walk(player, {0, 0, 0}, 0.3, look);
            EXPECT_NEAR(At(player).y, climbs ? height : 0, 0.01F);
            // Being flung up over the edge counts as a failure too: it may rise less than 3 cm
            // above it, and one that is refused may not hop.
            EXPECT_LT(highest, climbs ? height + 0.03F : 0.01F);
            EXPECT_GT(At(player).z, climbs ? 0.5F : 0.15F);
            DestroyNow(player.Object());
            DestroyNow(step.Object());
        }
    }
}

TEST_F(BodyTest, NobodyStepsOntoWhatTheyPushOrUpWalls) {
    AddBox("floor", {0, -0.5F, 0}, {10, 1, 10});
    // As low as a step that this player climbs, but with a body of its own, so it has to be pushed
    // away.
    Body& parcel = AddBox("parcel", {0, 0.05F, 0.5F}, {0.4F, 0.1F, 0.4F}).Object().Add<Body>();
    parcel.mass = 0.1F;
    Body& player = AddPlayer("player", {0, 0, 0}, 0.1F);
    Walk(player, {0, 0, 1}, 1);
    EXPECT_GT(At(parcel).z, 0.7F);
    EXPECT_LT(At(player).y, 0.01F);
    DestroyNow(parcel.Object());
    AddBox("wall", {0, 1, 3}, {10, 2, 1});
    Walk(player, {0, 0, 4}, 2);
    EXPECT_LT(At(player).y, 0.01F);
}

TEST_F(BodyTest, StandsOnASlopeThatFrictionHolds) {
    Collider& slope = AddBox("slope", {0, 0, 0}, {20, 1, 20});
    slope.Object().SetAngles({20, 0, 0});  // tan 20° is 0.36
    Body& player = AddPlayer("player", {0, 1, 0});
    world.Run(1);
    Vector3 before = At(player);
    world.Run(5);
    EXPECT_LT(glm::distance(At(player), before), 0.001F);
    // With 0.1 here and 0.35 on average the player's own friction is 0.6. The slope needs 0.36, so
    // the player slips, though just by some 6 cm in the second.
    slope.friction = 0.1F;  // on average 0.35
    world.Run(1);
    EXPECT_GT(glm::distance(At(player), before), 0.02F);
}

TEST_F(BodyTest, TheHigherRuleOfTwoShapesSaysHowTheyBounce) {
    struct Case {
        Combine rule;
        // The share of the drop that the ball rises again, which is the square of the bounce.
        // Average gives (0.8 + 0.4) / 2 = 0.6 and so 0.36, Minimum 0.4 and 0.16, Multiply 0.32 and
        // 0.1, Maximum 0.8 and 0.64.
        float height;
    };
    // The ball's bounce is 0.8, the floor's 0.4 and its rule Average; 0.5 m off the ground it lies.
    for (auto [rule, height] : {Case{Combine::Average, 0.36F},
                                {Combine::Minimum, 0.16F},
                                {Combine::Multiply, 0.1F},
                                {Combine::Maximum, 0.64F}}) {
        SCOPED_TRACE(int(rule));
        AddBox("floor", {0, -0.5F, 0}, {10, 1, 10}).bounce = 0.4F;
        Body& ball = AddBall("ball", {0, 2.5F, 0}, 0.8F);
        ball.Object().Get<Collider>()->bounceRule = rule;
        ASSERT_TRUE(world.RunUntil([&] { return ball.Velocity().y > 0; }));
        // Up and then down again: here the ball is at its highest, and it had dropped 2 m, from
        // 2.5 to 0.5.
        ASSERT_TRUE(world.RunUntil([&] { return ball.Velocity().y < 0; }));
        EXPECT_NEAR(At(ball).y - 0.5F, 2 * height, 0.15F);
        DestroyNow(*Scenes::Find("floor"));
        DestroyNow(ball.Object());
    }
}

TEST_F(BodyTest, PushesWhatIsLighterAndIsStoppedByWhatIsKinematic) {
    Body::Gravity() = {};
    Body& ball = AddBall("ball", {0, 0, 0});
    Body& light = AddBall("light", {0, 0, 2});
    light.mass = 0.1F;
    ball.SetVelocity({0, 0, 2});
    world.Run(1);
    EXPECT_GT(light.Velocity().z, 1.5F);
    EXPECT_EQ(Told(light), "!ball ");
    EXPECT_EQ(Told(ball), "!light ");
    light.kinematic = true;
    Vector3 place = At(light);
    world.Run(3);
    EXPECT_EQ(At(light), place);
    EXPECT_NEAR(At(ball).z, place.z - 1, 0.01F);
}

TEST_F(BodyTest, ABoxTumblesOntoOneOfItsSides) {
    AddBox("floor", {0, -0.5F, 0}, {20, 1, 20});
    Collider& box = AddBox("box", {0, 3, 0}, {1, 1, 1});
    box.Object().SetAngles({30, 0, 20});
    Body& body = box.Object().Add<Body>();
    world.Run(5);
    EXPECT_NEAR(At(body).y, 0.5F, 0.01F);
    EXPECT_LT(glm::length(body.Velocity()), 0.01F);
    // The world's up as the box sees it. On whichever side it lies, one component is then 1 and
    // the others 0.
    Vector3 up = glm::abs(glm::inverse(body.Object().Rotation()) * Vector3(0, 1, 0));
    EXPECT_NEAR(std::max({up.x, up.y, up.z}), 1, 0.001F);
}

TEST_F(BodyTest, OnlyTheFrontOfAMeshIsSolidAndItsSeamsAreNotFelt) {
    Geometry ground;
    std::vector<uint32_t> corners;
    for (uint32_t i = 0; i <= 30; ++i) {
        ground.positions.emplace_back(-5, 0, i * 0.5F);
        ground.positions.emplace_back(5, 0, i * 0.5F);
        if (i == 30) break;
        // Two triangles for each strip between two rows, 0 2 1 and 1 2 3, both wound so that their
        // front looks up.
        for (uint32_t k : {0, 2, 1, 1, 2, 3}) corners.push_back(i * 2 + k);
    }
    ground.parts = {corners};
    Add("ground", {}, [&](Collider& collider) {
        collider.kind = Collider::Kind::Mesh;
        collider.mesh = Make<Mesh>(ground);
    });
    Body& player = AddPlayer("player", {0, -3, 1});
    player.Object().Get<Collider>()->friction = 0;
    // Fast enough to rise from 3 m below: 12 m/s reach about 7.3 m. It has to pass the mesh from
    // behind and then land on it.
    player.SetVelocity({0, 12, 0});
    ASSERT_TRUE(world.RunUntil([&] { return At(player).y > 0.5F; }, 1));
    world.Run(2);
    EXPECT_NEAR(At(player).y, 0, 0.001F);
    float highest = 0;
    Walk(player, {0, 0, 4}, 2, [&] { highest = std::max(highest, std::abs(At(player).y)); });
    EXPECT_LT(highest, 0.002F);
    EXPECT_NEAR(At(player).z, 9, 0.3F);
}

// --- Who hears what --------------------------------------------------------------------------------

TEST_F(BodyTest, AreasHearWhoComesAndGoesHoweverItMoved) {
    Collider& area = AddArea("area", {0, 0, 0}, 2);
    Collider& other = AddArea("other", {0, 0, 0}, 3);
    AddBox("rock", {0, 0, 0}, {1, 1, 1}).friction = 0;
    SceneObject& train = world.Create("train");
    Body& player = AddPlayer("player", {5, 0, 0});
    player.kinematic = true;
    player.Object().SetParent(&train);
    // Each way starts and ends the same overlap by a different change, with the player waiting at
    // x 5. Grown to 12 the area reaches to 6; carried by -5 the player comes to 0.
    const std::pair<const char*, std::function<void(bool)>> ways[] = {
        {"written", [&](bool in) { player.Object().SetPosition({in ? 0 : 5, 0, 0}); }},
        {"carried", [&](bool in) { train.SetPosition({in ? -5 : 0, 0, 0}); }},
        {"area moved", [&](bool in) { area.Object().SetPosition({in ? 5 : 0, 0, 0}); }},
        {"area grown", [&](bool in) { area.size = Vector3(in ? 12 : 2); }},
        {"area on", [&](bool in) { area.SetEnabled(in); }},
        {"object shown", [&](bool in) { area.Object().SetActive(in); }},
    };
    for (const auto& [name, move] : ways) {
        SCOPED_TRACE(name);
        bool switches =
            std::string_view(name) == "area on" || std::string_view(name) == "object shown";
        // Switching on must be what brings the two together, so the area is moved onto the player
        // while it is off.
        if (switches) {
            move(false);
            area.Object().SetPosition({5, 0, 0});
        }
        world.Run(0.1);
        Told(player);
        move(true);
        world.Run(0.1);
        EXPECT_EQ(Told(area), "+player ");
        EXPECT_NE(Told(player).find("+area "), std::string::npos);
        move(false);
        world.Run(0.1);
        // What is switched off hears nothing of its own end.
        EXPECT_EQ(Told(area), switches ? "" : "-player ");
        EXPECT_NE(Told(player).find("-area "), std::string::npos);
        if (switches) move(true);
        area.Object().SetPosition({0, 0, 0});
        world.Run(0.1);
        Told(area);
    }
    // This area at the origin was reached just when the player itself came there, written and
    // carried.
    EXPECT_EQ(Told(other), "+player -player +player -player ");  // no area, no rock
}

TEST_F(BodyTest, WhoStandsBesideARoundOrTurnedAreaIsNotInIt) {
    Collider& box = AddArea("box", {}, 2);
    box.Object().SetRotation(AngleAxis(45, {0, 1, 0}));  // its corners are 1.41 m away
    Collider& ball = AddArea("ball", {}, 2);
    ball.kind = Collider::Kind::Sphere;
    ball.radius = 1;
    Body& player = AddPlayer("player", {});
    player.kinematic = true;
    struct Case {
        float x, z;
        const char* inBox;
        const char* inBall;
    };
    // The player's radius is 0.3. At 0.9 and 0.8 its axis is 0.20 from the turned box's side, at
    // 0.95 twice it is 0.34. At 1.6 it is 0.19 from the corner at 1.41, but too far from the ball,
    // which would need 1.3 or less.
    for (const auto& [x, z, inBox, inBall] :
         {Case{3, 3, "", ""}, Case{0.9F, 0.8F, "+player ", "+player "},
          Case{0.95F, 0.95F, "-player ", "-player "}, Case{1.6F, 0, "+player ", ""}}) {
        player.Object().SetPosition({x, 0, z});
        world.Run(0.1);
        EXPECT_EQ(Told(box), inBox) << x;
        EXPECT_EQ(Told(ball), inBall) << x;
    }
}

TEST_F(BodyTest, WhatIsSwitchedOffAndOnWithinAFrameIsMetAnew) {
    Collider& area = AddArea("area", {}, 2);
    Body& player = AddPlayer("player", {});
    world.Run(0.1);
    Told(area);
    Told(player);
    player.Object().Get<Collider>()->SetEnabled(false);
    player.Object().Get<Collider>()->SetEnabled(true);
    world.Run(0.1);
    // No step saw the shape switched off, yet the area is told of an end and a new beginning.
    EXPECT_EQ(Told(area), "-player +player ");
    area.Object().SetActive(false);
    area.Object().SetActive(true);
    world.Run(0.1);
    // The first + is from the player's own switching, whose end it didn't hear itself; the other
    // two are from the area's.
    EXPECT_EQ(Told(player), "+area -area +area ");
}

TEST_F(BodyTest, WhatWasDestroyedTellsNothing) {
    Collider& area = AddArea("area", {}, 2);
    Body& player = AddPlayer("player", {});
    Body& friendly = AddPlayer("friend", {});
    world.Run(0.1);
    EXPECT_EQ(Told(area), "+player +friend ");
    Destroy(player.Object());
    world.Run(0.1);
    EXPECT_EQ(Told(area), "");
    Told(friendly);
    DestroyNow(area);
    world.Run(0.1);
    EXPECT_EQ(Told(friendly), "");
}

TEST_F(BodyTest, AWrittenPositionCountsAtOnceAndKeepsTheVelocity) {
    Body::Gravity() = {};
    SceneObject& lift = world.Create("lift");
    Body& player = AddPlayer("player", {});
    player.Object().SetParent(&lift);
    player.SetVelocity({1, 0, 0});
    world.Step(Time::fixedStep);
    player.Object().SetPosition({0, 50, 0});
    // Before any further step: the ray goes through the capsule's middle, 50 + 0.9.
    EXPECT_TRUE(Physics::Ray({{0, 50.9F, -5}, {0, 0, 1}}));
    world.Step(Time::fixedStep);
    EXPECT_TRUE(AboutEqual(At(player), Vector3(0.02F, 50, 0)));
    lift.SetPosition({0, 7, 0});
    world.Step(Time::fixedStep);
    // The lift carries the player along from 50 to 57, while the two steps since its place was
    // written have moved it by 0.02 each.
    EXPECT_TRUE(AboutEqual(At(player), Vector3(0.04F, 57, 0)));
    EXPECT_EQ(player.Velocity(), Vector3(1, 0, 0));
}

TEST_F(BodyTest, InsideANoticeAnythingMayEndAndTheOthersAreStillTold) {
    Collider& first = AddArea("first", {}, 2);
    Collider& second = AddArea("second", {}, 2);
    Collider& third = AddArea("third", {}, 2);
    Body& player = AddPlayer("player", {});
    first.Object().Get<Witness>()->act = [&](Collider& other) {
        DestroyNow(first);  // itself
        DestroyNow(second.Object());
        other.Object().SetPosition({50, 0, 0});
        throw std::runtime_error("no entry");
    };
    world.Expect("no entry");
    world.Step(Time::fixedStep);
    // The first two areas had ended before the player's turn to hear of them. The third is still
    // told although the player is already away, as the step had found their overlap before the
    // notices.
    EXPECT_EQ(Told(player), "+third ");
    EXPECT_EQ(Told(third), "+player ");
    world.Step(Time::fixedStep);
    EXPECT_EQ(Told(third), "-player ");
    // It runs at the end of the overlap as well, when the body is gone, so it has to look first.
    third.Object().Get<Witness>()->act = [body = Ref(player)](Collider&) {
        if (body) DestroyNow(*body);
    };
    player.Object().SetPosition({});
    world.Run(0.1);
    EXPECT_EQ(Told(third), "+player -player ");  // no body, no overlap
}

}  // namespace
}  // namespace engine
