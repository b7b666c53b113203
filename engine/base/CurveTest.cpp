/*
 * Checks curve values worked out by hand, on smooth stretches, steps and both ends, and a curve
 * read from JSON.
 */
#include "engine/base/Curve.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/base/Record.h"

namespace engine {
namespace {

TEST(Curve, GoesSmoothlyOrInStepsAndHoldsItsEnds) {
    constexpr float step = std::numeric_limits<float>::infinity();
    Curve curve{{{1, 10, 5, 0}, {3, 20, 0, step}, {4, 0, 0, 1}, {6, 2, 1, 9}}};
    struct Case {
        float time;
        float value;
    };
    // At 1.5 t is 0.25, so 0.84375 * 10 + 0.15625 * 20 = 11.5625; the infinite slope holds 20
    // until just before 4.
    const Case cases[] = {{-9, 10}, {1, 10}, {1.5F, 11.5625F}, {2, 15}, {3, 20}, {3.99F, 20},
                          {4, 0},   {5, 1},  {5.5F, 1.5F},     {6, 2},  {99, 2}};
    for (const Case& each : cases) EXPECT_FLOAT_EQ(curve.At(each.time), each.value) << each.time;
    EXPECT_EQ(Curve().At(1), 0);
}

TEST(Curve, StandsInJson) {
    auto curve =
        FromJson<Curve>(*Json::Parse(R"({"keys":[{"value":1},{"time":2,"value":3,"in":1}]})"));
    ASSERT_EQ(curve.keys.size(), 2U);
    EXPECT_EQ(curve.At(2), 3);
    // Halfway, 0.5 * 1 + 0.5 * 3 - 0.125 * 2 * 1; fields left out of the text keep their defaults.
    EXPECT_EQ(curve.At(1), 1.75F);
}

}  // namespace
}  // namespace engine
