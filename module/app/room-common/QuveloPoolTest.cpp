/*
 * Lends avatars in a test world and checks both ends of the pool's work: a returned avatar comes
 * back in new clothes and isn't put to sleep by its earlier return, and one whose content never
 * arrives is still handed out. The fixture's Get makes the pool's callback look like a plain call
 * by running the world until the callback comes.
 */
#include "module/app/room-common/QuveloPool.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"

namespace {

using namespace VezeZurozu::Net;
using Quvelo::QuveloContext;

class QuveloPoolTest : public testing::Test {
protected:
    QuveloContext* Get(const Quvelo::QuveloMetadata& description, double seconds = 5) {
        // Compared with the count from before, so that an avatar left in got by an earlier call
        // isn't taken for the answer.
        int before = calls;
        auto loaded = [this](QuveloContext* avatar) {
            ++calls;
            got = avatar;
        };
        QuveloPool::instance().Get(description, loaded,
                                   {.parent = &parent,
                                    .eHard = QuveloPool::Option::DONT_DESTROY,
                                    .textureQuality = QuveloContext::TextureQuality::Fast});
        // Moved only after the request: an avatar put back at its old world position would miss
        // the parent's new place.
        parent.SetPosition({3, 0, 0});
        // The pool's patience counts the clock's seconds, which pass more quickly than a busy machine works.
        world.Settle();
        EXPECT_TRUE(world.RunUntil([&] { return calls > before; }, seconds));
        return got;
    }

    // Stands before parent, which is created in it; members are set up in the order of their
    // declaration.
    engine::TestWorld world;
    engine::SceneObject& parent = world.Create("Parent");
    QuveloContext* got = nullptr;
    int calls = 0;
};

TEST_F(QuveloPoolTest, DressesAReturnedAvatarForTheNext) {
    auto description = Quvelo::QuveloMetadata::CreateDefault();
    QuveloContext* first = Get(description);
    ASSERT_TRUE(first);
    EXPECT_FALSE(first->IsContentLoading());
    // Its place has moved while it was being dressed.
    EXPECT_EQ(first->Object().Position(), engine::Vector3(3, 0, 0));

    engine::SceneObject& object = first->Object();
    QuveloPool::instance().ReturnObject(object);
    EXPECT_NE(object.Parent(), &parent);
    description.Set(QuveloPropertyFlag::Hair, "@HAR_00");
    EXPECT_EQ(Get(description), first);
    EXPECT_TRUE(first->GetWearable(QuveloPropertyFlag::Hair));
    EXPECT_TRUE(object.Active());
    world.Settle();
    // Time enough for the undressing begun by the return to switch the avatar off, had the new
    // loan not stopped it.
    world.Run(2);
    EXPECT_TRUE(object.Active());

    QuveloPool::instance().ReturnObject(object);
    // This time nobody takes it, so the undressing runs to its end.
    EXPECT_TRUE(world.RunUntil([&object] { return !object.Active(); }));
    EXPECT_FALSE(first->GetWearable(QuveloPropertyFlag::Hair));
}

TEST_F(QuveloPoolTest, SomebodyWhoNeverLoadsIsGivenOutAllTheSame) {
    // No answer comes, so the top stays loading through both waits of five seconds; the callback
    // is due at 10, well within the 20 allowed below.
    world.http.Hold();
    QuveloService::hosts().Asset = "https://slow.test";
    auto description = Quvelo::QuveloMetadata::CreateDefault();
    description.Set(QuveloPropertyFlag::ClothesTop, "https://slow.test/top");
    double began = engine::Time::Now();
    QuveloContext* avatar = Get(description, 20);
    EXPECT_NEAR(engine::Time::Now() - began, 10, 0.5);
    EXPECT_TRUE(avatar->IsContentLoading());
    EXPECT_EQ(avatar->Object().Position(), engine::Vector3(3, 0, 0));
}

}  // namespace
