/*
 * Checks where a session's placement puts what is added to it: on a floor, before the camera where
 * there is none, and clear of other people, covered parts of the picture and faces. Each test
 * loads a session, adds objects and looks at their world positions or projects them through
 * ArCamera, where 0, 0 is the lower left of the picture and 1, 1 its upper right. Floor and screen
 * size are set outside the session, so a test can change them while it runs; the session takes
 * that up once the world is stepped.
 */
#include "engine/device/Sight.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/physics/Collider.h"
#include "module/KIVRA/session/SessionTest.h"

namespace KIVRA {
namespace {

using engine::SceneObject;
using engine::Vector3;

class PlacementTest : public SessionTest {
protected:
    // Bounds hold a middle and half sizes: this box reaches from y = 0 to 0.4, so the origin of
    // the object is where it touches the ground.
    SceneObject& Thing() {
        auto& thing = world.Create("Thing");
        thing.Add<engine::Model>([](auto& model) {
            model.mesh = engine::Make<engine::Mesh>();
            model.mesh->SetBox(engine::Bounds{{0, 0.2F, 0}, {0.2F, 0.2F, 0.2F}});
        });
        return thing;
    }
    // Sets the floor before Load, so that the session has it from its first frame on, then steps
    // until placement counts it as found. Tests that change the floor later do so through
    // Sight::Floor() and must step again.
    StickerManager& LoadFloor(std::optional<engine::Sight::Ground> floor) {
        engine::Sight::Floor() = floor;
        auto& session = *Load(app, {.useCamera = true, .useRear = true, .useSlam = true});
        EXPECT_FALSE(world.Picture().pixels.empty());
        Step(12);
        return session;
    }
    /// The first pictures of a floor still count as searching.
    void Step(int frames, double seconds = 0.01) {
        for (int i = 0; i < frames; ++i) world.Step(seconds);
    }

    // Opened anew for each test, before its body runs, since the fixture is built for each.
    ACApp& app = Open();
};

TEST_F(PlacementTest, ThingsStandOnTheFloorWhereTheScreenPointsAndFaceTheCamera) {
    auto& session = LoadFloor(engine::Sight::Ground{.height = -1, .angles = {40, 90, 0}});
    auto& placement = session.PlacementManager();
    EXPECT_TRUE(placement.GetSlamTrackingStatus());
    auto& thing = Thing();
    // True tells that it stands on a floor; without one AddObject returns false. Position and
    // scale are right as soon as it returns, with no frame in between.
    EXPECT_TRUE(placement.AddObject(thing, false));
    EXPECT_NEAR(thing.Position().y, -1, 1e-4);
    auto seen = session.ArCamera().ToViewport(thing.Position());
    EXPECT_NEAR(seen.x, 0.5, 0.01);
    EXPECT_NEAR(seen.y, 0.4, 0.01);
    // The camera is turned by 90 degrees and looks along x, so what faces it looks along -x.
    EXPECT_NEAR(thing.Forward().x, -1, 0.01);
    // Scale grows with the distance, so a thing looks equally large near and far: at a distance of
    // 2 it is 0.6, which makes the box 0.24 high.
    EXPECT_NEAR(thing.Scale().x, 0.3F * glm::length(thing.Position()), 1e-4);
    auto& tower = Thing();
    // This box is 4 high, and at a scale of 0.3 times the distance it would be 1.2 times as high
    // as it is far away. It is expected to be fitted instead, with its top at 0.9 of the picture's
    // height.
    tower.Get<engine::Model>()->mesh->SetBox(engine::Bounds{{0, 2, 0}, {1, 2, 1}});
    placement.AddObject(tower, false);
    EXPECT_NEAR(session.ArCamera().ToViewport(tower.PointToWorld({0, 4, 0})).y, 0.9, 0.001);
    // The shadow, unlike the position, is only looked for after a frame.
    world.Step();
    EXPECT_TRUE(thing.Child("ShadowPlane"));

    // Where the user moved it to counts for what comes next.
    placement.SetTrackableTargetingPosition(true, {1, 2, 3});
    EXPECT_EQ(placement.GetTrackableTargetPosition(), Vector3(1, 2, 3));
    // With false the position passed along is ignored, and the target is back on the floor at -1.
    placement.SetTrackableTargetingPosition(false, {4, 5, 6});
    EXPECT_NEAR(placement.GetTrackableTargetPosition().y, -1, 1e-4);
}

TEST_F(PlacementTest, WhatStoodOnALostFloorGoes) {
    std::vector<bool> told;
    // Keeps only what is said about ResetSlam, in order, so that the test sees both that the guide
    // comes and that it goes again.
    StickerManager::OnSetGuideType().Add(engine::Always(), [&](GuideType type, bool isOn) {
        if (type == GuideType::ResetSlam) told.push_back(isOn);
    });
    auto& session = LoadFloor(engine::Sight::Ground{.angles = {40, 0, 0}});
    engine::Ref thing(Thing());
    engine::Ref booth(Thing());
    session.PlacementManager().AddObject(*thing, false);
    // The second argument decides what happens when the floor is lost: the booth, added with true,
    // stays, while the thing goes for good.
    session.PlacementManager().AddObject(*booth, true);
    // Who looks at the sky sees nothing that stands on the floor.
    engine::Sight::Floor()->angles = {-40, 0, 0};
    Step(2);
    EXPECT_FALSE(thing->Active());
    engine::Ref late(Thing());
    session.PlacementManager().AddObject(*late, false);
    // What is added while the floor is out of sight is hidden at once and appears together with
    // the rest.
    EXPECT_FALSE(late->Active());
    engine::Sight::Floor()->angles = {40, 0, 0};
    Step(2);
    EXPECT_TRUE(thing->Active());
    EXPECT_TRUE(late->Active());
    // Looking away doesn't count as losing the floor: things are only hidden, and no guide asks
    // for anything.
    EXPECT_TRUE(told.empty());

    // A finger moves something.
    session.SetDetectedPlaneDisplay(true);
    Step(1);
    EXPECT_TRUE(session.SlamParent().Child("Plane"));
    engine::Sight::Floor() = std::nullopt;
    Step(2);
    // A Ref is false once its object is gone, so this asks for more than being hidden, as above.
    EXPECT_FALSE(thing);
    EXPECT_TRUE(booth);
    EXPECT_EQ(told, std::vector({true}));
    // 2.1 seconds in all, after which the guide must have gone by itself, though there is still no
    // floor.
    Step(7, 0.3);
    EXPECT_EQ(told, std::vector({true, false}));
    engine::Sight::Floor() = engine::Sight::Ground{.angles = {40, 0, 0}};
    Step(12);
    EXPECT_TRUE(session.PlacementManager().GetSlamTrackingStatus());
    // The plane was shown for the floor that was lost; the new one starts without it, though
    // nobody turned the display off.
    EXPECT_FALSE(session.SlamParent().Child("Plane"));
}

TEST_F(PlacementTest, WithoutAFloorTheyStandBeforeTheCamera) {
    auto& session = *Load(app, {.useCamera = true, .useFaceTracking = true});
    EXPECT_FALSE(world.Picture().pixels.empty());
    auto& thing = Thing();
    EXPECT_FALSE(session.PlacementManager().AddObject(thing, false));
    auto feet = session.ArCamera().ToViewport(thing.Position());
    EXPECT_NEAR(feet.x, 0.5, 0.01);
    EXPECT_NEAR(feet.y, 0.25, 0.01);
    // Four times as far as what lies on the screen.
    EXPECT_NEAR(feet.z, 4 * (session.ArCamera().near + 0.05), 0.01);
    EXPECT_NEAR(glm::dot(thing.Forward(), session.ArCamera().Object().Forward()), -1, 0.01);
    EXPECT_TRUE(session.PlacementManager().Reset());
    // Reset tells whether there was anything to take away, so the second call in a row returns
    // false.
    EXPECT_FALSE(session.PlacementManager().Reset());
}

TEST_F(PlacementTest, NobodyStandsInAnybodyAndEachFaceIsSeen) {
    constexpr float height = 1.1F;
    constexpr float radius = 0.15F;
    struct Way {
        int width;
        int high;
        bool isOnFloor;
    };
    for (auto [width, high, isOnFloor] :
         {Way{75, 162, false}, {162, 75, false}, {75, 162, true}, {162, 75, true}}) {
        SCOPED_TRACE(std::to_string(width) + (isOnFloor ? " wide, on a floor" : " wide"));
        engine::Screen::SetSize(width, high);
        auto& session = isOnFloor
                            ? LoadFloor(engine::Sight::Ground{.height = -1.4, .angles = {20, 0, 0}})
                            : *Load(app, {.useCamera = true, .useFaceTracking = true});
        world.Step();
        auto& placement = session.PlacementManager();
        // The upper right corner, from 0.8 to 1 across and from 0.7 to 1 upwards.
        placement.covered = {{0.8F, 0.7F, 0.2F, 0.3F}};
        std::vector<engine::Ref<SceneObject>> people;
        // They come one by one, so each has to find room among those already there, who may be
        // moved for it.
        for (int i = 0; i < 5; ++i) {
            auto& person = world.Create("Person");
            person.Add<engine::Collider>([](engine::Collider& body) {
                body.kind = engine::Collider::Kind::Capsule;
                body.center = {0, height / 2, 0};
                body.radius = radius;
                body.height = height;
                body.trigger = true;
            });
            placement.AddObject(person, false);
            people.emplace_back(person);
            auto seen = [&session](const SceneObject& one) {
                return session.ArCamera().ToViewport(one.Position());
            };
            // Whoever is alone stands in the middle, two beside each other.
            if (i == 0) EXPECT_NEAR(seen(person).x, 0.5, 0.02);
            // Equal depth within a tenth: the second may not simply be put behind the first.
            if (i == 1) EXPECT_NEAR(seen(person).z / seen(*people[0]).z, 1, 0.1);
        }
        // Of each head its place on the picture, in heights of that, and its size.
        const engine::Camera& camera = session.ArCamera();
        std::vector<Vector3> heads;
        for (const auto& person : people) {
            // The middle of the capsule's upper half sphere, 0.95 above the feet before scaling,
            // stands for the face.
            const Vector3 head = person->PointToWorld({0, height - radius, 0});
            const float size = radius * person->Scale().x;
            const Vector3 seen = camera.ToViewport(head);
            const Vector3 top = camera.ToViewport(head + camera.Object().Up() * size);
            EXPECT_FALSE(placement.covered[0].Contains(seen));
            EXPECT_TRUE(engine::Rect({0, 0, 1, 1}).Contains(seen));
            // Shares of the width times the aspect become shares of the height, so that distances
            // between heads mean the same in both directions.
            heads.emplace_back(seen.x * camera.Aspect(), seen.y, top.y - seen.y);
        }
        for (size_t i = 0; i < people.size(); ++i) {
            for (size_t other = 0; other < i; ++other) {
                const float size = radius * people[i]->Scale().x;
                // Two upright capsules of equal size touch at 2 radii; 1.9 leaves a little for
                // rounding.
                EXPECT_GT(glm::distance(people[i]->Position(), people[other]->Position()),
                          1.9F * size);
                // Heads may overlap in part, but not so far that the middle of one lies within the
                // smaller radius: with 0.05 and 0.04 they must be more than 0.04 apart.
                EXPECT_GT(glm::distance(engine::Vector2(heads[i]), engine::Vector2(heads[other])),
                          std::min(heads[i].z, heads[other].z));
            }
        }
        placement.Reset();
    }
}

/// As three friends on a photo: they fit neither beside whoever it shows, nor may they stand before a face.
TEST_F(PlacementTest, AGroupStandsBelowTheFacesThatThePictureShows) {
    engine::Screen::SetSize(75, 133);
    auto& session = *Load(app, {.useCamera = true, .useFaceTracking = true});
    world.Step();
    auto& placement = session.PlacementManager();
    // The first face is small, from 0.38 to 0.62 across and 0.62 to 0.75 upwards. The second takes
    // 0.2 to 0.8 across and begins at 0.35, which leaves only a strip below it.
    for (const engine::Rect& face :
         {engine::Rect(0.38F, 0.62F, 0.24F, 0.13F), engine::Rect(0.2F, 0.35F, 0.6F, 0.35F)}) {
        placement.faces = {face};
        auto& group = world.Create("Friends");
        std::vector<SceneObject*> friends;
        for (float x : {-0.45F, 0.0F, 0.45F}) {
            friends.push_back(&SceneObject::Create("Friend", group));
            friends.back()->SetLocalPosition({x, 0, 0});
            friends.back()->Add<engine::Collider>([](engine::Collider& body) {
                body.kind = engine::Collider::Kind::Capsule;
                body.center = {0, 0.55F, 0};
                body.radius = 0.15F;
                body.height = 1.1F;
                body.trigger = true;
            });
        }
        placement.AddObject(group, false);
        for (const SceneObject* each : friends) {
            // Near the feet, the waist, the middle of the head and its top. None may lie before
            // the face, but only the last two must be in the picture: legs may be cut off below.
            for (float height : {0.1F, 0.5F, 0.95F, 1.1F}) {
                const engine::Vector2 seen(
                    session.ArCamera().ToViewport(each->PointToWorld({0, height, 0})));
                EXPECT_FALSE(face.Contains(seen)) << seen.x << " " << seen.y;
                if (height > 0.9F) EXPECT_TRUE(engine::Rect(0, 0, 1, 1).Contains(seen)) << seen.y;
            }
        }
        // Both faces share one session, so the first group must not take up room when the second
        // looks for its place.
        placement.Reset();
    }
}

/// Between a large face and the picture's edge there is just enough room for them.
TEST_F(PlacementTest, NoHandIsCutBesideAFace) {
    engine::Screen::SetSize(133, 75);
    auto& session = *Load(app, {.useCamera = true, .useFaceTracking = true});
    world.Step();
    auto& placement = session.PlacementManager();
    // From 0.27 to 0.73 across and from 0.18 up to the upper edge, which leaves 0.27 of the width
    // on either side.
    placement.faces = {{0.27F, 0.18F, 0.46F, 0.82F}};
    auto& group = world.Create("Friends");
    auto& figure = group.Add<engine::SkinnedModel>();
    for (float x : {-0.45F, 0.0F, 0.45F}) {
        auto& person = SceneObject::Create("Friend", group);
        person.SetLocalPosition({x, 0, 0});
        person.Add<engine::Collider>([](engine::Collider& body) {
            body.kind = engine::Collider::Kind::Capsule;
            body.center = {0, 0.55F, 0};
            body.radius = 0.15F;
            body.height = 1.1F;
            body.trigger = true;
        });
        constexpr int handBones = 16;
        // Only the outer two get hands, each 0.27 further out than its owner: 0.45 + 0.27 = 0.72
        // from the middle of the group. The capsules end at 0.6, so a search that measured only
        // them would let the hands be cut.
        for (int i = 0; i < handBones && x != 0; ++i) {
            auto& bone = SceneObject::Create("Hand", person);
            bone.SetLocalPosition({x * 0.6F, 0.9F, 0});
            // The bones belong to the model of the whole group, not to the single person.
            figure.bones.emplace_back(bone);
        }
    }
    placement.AddObject(group, false);
    for (const auto& bone : figure.bones) {
        const engine::Vector2 seen(session.ArCamera().ToViewport(bone->Position()));
        EXPECT_TRUE(engine::Rect(0, 0, 1, 1).Contains(seen)) << seen.x << " " << seen.y;
        EXPECT_FALSE(placement.faces[0].Contains(seen)) << seen.x << " " << seen.y;
    }
}

TEST_F(PlacementTest, WhoeverStoodThereBeforeTheScreenWasTurnedIsAsLargeAsTheNextOne) {
    engine::Screen::SetSize(75, 162);
    auto& session = *Load(app, {.useCamera = true, .useFaceTracking = true});
    world.Step();
    auto& first = Thing();
    session.PlacementManager().AddObject(first, false);
    engine::Screen::SetSize(162, 75);
    // The turn is taken up in this frame: the first thing must have its new size and distance
    // before the next one is added.
    world.Step();
    auto& next = Thing();
    session.PlacementManager().AddObject(next, false);
    EXPECT_NEAR(first.Scale().y, next.Scale().y, 1e-4);
    EXPECT_NEAR(first.Position().z, next.Position().z, 1e-4);
}

TEST_F(PlacementTest, CanvasesCountInPixelsOfTheScreen) {
    auto& session = *Load(app, {.useCamera = true, .useFaceTracking = true});
    // The target is smaller than the canvas: 22.5 to the right of the middle is a quarter of 90,
    // and 80 upwards is half of 160, while the target has only 45 by 80 pixels.
    session.ArCamera().target = engine::Make<engine::RenderTarget>(45, 80);
    world.Step();
    for (SceneObject* space : {&session.Ui2DParent(), &session.Ui3DParent()}) {
        // A quarter of the screen to the right, its upper edge.
        auto seen = session.ArCamera().ToViewport(space->PointToWorld({22.5F, 80, 0}));
        EXPECT_NEAR(seen.x, 0.75, 0.001);
        EXPECT_NEAR(seen.y, 1, 0.001);
    }
    // Both sides are negated, so Ui2DParent must have the larger z.
    EXPECT_LT(session.Ui2DParent().PointToWorld({}).z * -1,
              session.Ui3DParent().PointToWorld({}).z * -1);
}

}  // namespace
}  // namespace KIVRA
