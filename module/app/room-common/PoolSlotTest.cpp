/*
 * Borrows from the pool for all kinds of objects and checks that a slot gives back what it no
 * longer wants, leaves alone what somebody else has borrowed since, and gets nothing for keys of
 * the application's own parts.
 */
#include "module/app/room-common/PoolSlot.h"

#include "module/QUVELO.Common/content/ContentTest.h"
#include "module/QUVELO.Common/content/ObjectPool.h"

using namespace VezeZurozu::Net;

TEST_F(ContentTest, ASlotGivesBackWhatItHeldAndWhatComesTooLate) {
    engine::BundleWriter writer;
    writer.Add("hat.template", Text(R"({"name": "hat"})"));
    Add("hats", writer, "hat", "hat", "");
    Begin();
    auto& player = world.Create("ann");
    auto& pool = CommonObjectPool::instance();
    PoolSlot slot;
    slot.Show("hat", player);
    slot.Clear();
    ASSERT_TRUE(world.RunUntil([&pool] { return pool.HasObject("hat"); }));
    EXPECT_FALSE(slot.Get());

    slot.Show("hat", player);
    ASSERT_TRUE(slot.Get());
    // The pool takes all back, and somebody else gets it.
    ObjectPool::ReturnAll();
    PoolSlot other;
    other.Show("hat", player);
    // The loan kept the hit count of its own lending. The object now has another, so clearing must
    // not take it from the second slot.
    slot.Clear();
    EXPECT_TRUE(other.Get());
    EXPECT_FALSE(pool.HasObject("hat"));
}

/// Maps by users name what their effects show.
TEST_F(ContentTest, WhatTheApplicationConsistsOfIsNoEffect) {
    Begin();
    auto& place = world.Create("place");
    PoolSlot slot;
    for (const char* key : {"FX_Jump_Landing", "world/features/Portals", "popup/MessageBox",
                            "world/screen", "Fishing/../home/Home"}) {
        slot.Show(key, place);
        // IsComing ends on refusal as well as on arrival, so the wait also ends for keys that
        // yield nothing.
        ASSERT_TRUE(world.RunUntil([&slot] { return !slot.IsComing(); })) << key;
        EXPECT_EQ(slot.Get() != nullptr, std::string_view(key).starts_with("FX_")) << key;
    }
}
