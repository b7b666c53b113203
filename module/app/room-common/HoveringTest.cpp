/*
 * Runs Hovering in a small test world with a camera, one thing and labels over it. Most checks
 * step the world, so that the late frame places the labels, and then read position, rotation or
 * whether the canvas is enabled. One test reads the place right after Add, before any step.
 */
#include "module/app/room-common/Hovering.h"

#include <gtest/gtest.h>

#include "engine/graphics/Camera.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"

namespace VezeZurozu::Net {

namespace {

// The world is declared before the thing because members are built in that order and the thing is
// created in it.
class HoveringTest : public testing::Test {
protected:
    HoveringTest() {
        auto& eye = world.Create("Eye");
        eye.tag = "MainCamera";
        eye.Add<engine::Camera>();
        // Five metres in front of the origin, looking along z.
        eye.SetPosition({0, 1, -5});
    }
    Hovering& Above(engine::SceneObject& over, HoverKind kind = HoverKind::Name) {
        auto& object = world.Create("Tag");
        object.Add<engine::Canvas>().mode = engine::Canvas::Mode::World;
        // The owner is set in the callback because a label without one destroys itself as soon as
        // it is placed.
        return object.Add<Hovering>([&](Hovering& added) {
            added.over = over;
            added.kind = kind;
            added.offset = {0, 2, 1};
        });
    }
    static bool IsSeen(const Hovering& hovering) {
        return hovering.Object().Get<engine::Canvas>()->Enabled();
    }

    engine::TestWorld world;
    engine::SceneObject& thing = world.Create("Thing");
};

TEST_F(HoveringTest, GoesWithTheThingAndItsHeadingButFacesTheCamera) {
    Hovering& tag = Above(thing);
    thing.SetPosition({3, 0, 0});
    thing.SetAngles({0, 90, 0});
    world.Step();
    // The heading of 90 degrees turns the offset {0, 2, 1} into {1, 2, 0}, which is added to {3,
    // 0, 0}.
    EXPECT_LT(glm::distance(tag.Object().Position(), {4, 2, 0}), 0.001F);
    EXPECT_LT(glm::distance(tag.Object().Forward(), {0, 0, 1}), 0.001F);
    // Turns false once the label has ended along with its thing.
    engine::Ref<Hovering> kept(tag);
    DestroyNow(thing);
    world.Step();
    world.Step();
    EXPECT_FALSE(kept);
}

TEST_F(HoveringTest, StandsInItsPlaceFromTheFirstPicture) {
    world.Step();
    thing.SetPosition({3, 0, 0});
    const auto* icon = Hovering::Add("world/over/State", thing, HoverKind::State, {0, 2, 0});
    ASSERT_TRUE(icon);
    EXPECT_LT(glm::distance(icon->Object().Position(), {3, 2, 0}), 0.001F);
    // No step has run since Add, so position and scale come from the Place call in Copy. Without
    // it the scale would still be 1.
    EXPECT_LT(icon->Object().LocalScale().x, 0.1F);
}

TEST_F(HoveringTest, AKindIsHiddenAsLongAsSomebodyWantsItSo) {
    Hovering& name = Above(thing);
    Hovering& bubble = Above(thing, HoverKind::Bubble);
    auto& first = world.Create("First");
    auto& second = world.Create("Second");
    Hovering::HideAll(HoverKind::Name, first);
    Hovering::HideAll(HoverKind::Name, second);
    // One of two owners gives up its wish; the other's still holds, so the name stays hidden.
    Hovering::HideAll(HoverKind::Name, first, false);
    world.Step();
    EXPECT_FALSE(IsSeen(name));
    EXPECT_TRUE(IsSeen(bubble));
    // The second never releases the kind; its end does that.
    DestroyNow(second);
    world.Step();
    EXPECT_TRUE(IsSeen(name));
    // The label is an object of its own and stays active, but it isn't shown while its owner is
    // out of the scene.
    thing.SetActive(false);
    world.Step();
    EXPECT_FALSE(IsSeen(name));
}

}  // namespace

}  // namespace VezeZurozu::Net
