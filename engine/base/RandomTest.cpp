/*
 * Pins the first draws of one seed, checks the ranges with their edges and compares the form of an
 * id.
 */
#include "engine/base/Random.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/base/Pattern.h"

namespace engine {
namespace {

TEST(SeededRandom, DrawsTheSameForever) {
    SeededRandom random(42);
    for (uint32_t expected : {0xa15c02b7U, 0x7b47f409U, 0xba1d3330U, 0x83d2f293U, 0xbfa4784bU}) {
        EXPECT_EQ(random.Next(), expected);
    }
}

TEST(SeededRandom, StaysWithinItsRange) {
    SeededRandom random(1);
    int counts[3] = {};
    for (int i = 0; i < 3000; ++i) {
        // -1, 0 and 1 become the places 0, 1 and 2.
        ++counts[random.Range(-1, 2) + 1];
        float real = random.Range(2.0F, 3.0F);
        EXPECT_TRUE(real >= 2 && real <= 3);
        EXPECT_LT(random.Unit(), 1);
        Vector2 point = random.InDisc();
        EXPECT_LE(glm::dot(point, point), 1);
    }
    // Chance strays by about 26 here, so 150 is wide; the fixed seed gives the same counts on each
    // run.
    for (int count : counts) EXPECT_NEAR(count, 1000, 150);
    EXPECT_EQ(random.Range(5, 5), 5);
    EXPECT_EQ(random.Range(5, 1), 5);
    constexpr int least = std::numeric_limits<int>::min();
    // The distance is 2^32 - 1, more than an int holds.
    EXPECT_GE(random.Range(least, std::numeric_limits<int>::max()), least);
}

TEST(Random, GivesNewNames) {
    Pattern form("^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$");
    std::string id = Random::Id();
    EXPECT_TRUE(form.In(id)) << id;
    EXPECT_NE(id, Random::Id());
}

}  // namespace
}  // namespace engine
