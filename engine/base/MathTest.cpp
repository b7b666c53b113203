/*
 * Checks the conventions of Math.h on known directions and values: the order and sense of turns,
 * looking along a direction, blends, rounding and colour texts. ExpectNear compares vectors by
 * distance, as rotations leave rounding errors. Rotations are compared by the angle between them,
 * since one rotation can have several sets of angles.
 */
#include "engine/base/Math.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_LT(glm::length(a - b), 1e-5F) << a.x << " " << a.y << " " << a.z;
}

TEST(Math, AnglesTurnAboutZThenXThenY) {
    ExpectNear(FromAngles({0, 90, 0}) * Vector3(0, 0, 1), {1, 0, 0});
    ExpectNear(FromAngles({90, 0, 0}) * Vector3(0, 0, 1), {0, -1, 0});
    ExpectNear(FromAngles({0, 0, 90}) * Vector3(1, 0, 0), {0, 1, 0});
    ExpectNear(FromAngles({90, 90, 0}) * Vector3(0, 1, 0), {1, 0, 0});
    ExpectNear(FromAngles({0, 90, 90}) * Vector3(1, 0, 0), {0, 1, 0});
}

TEST(Math, AnglesReadBackAsTheSameRotation) {
    // 90 and 270 about x point straight down and up, where ToAngles folds z into y; 89.9 is near
    // enough to take that branch too.
    for (Vector3 angles : {Vector3(10, 20, 30), Vector3(350, 200, 100), Vector3(90, 40, 0),
                           Vector3(270, 40, 0), Vector3(89.9F, 10, 5), Vector3(0, 180, 0)}) {
        Quaternion rotation = FromAngles(angles);
        EXPECT_LT(AngleBetween(FromAngles(ToAngles(rotation)), rotation), 0.1F) << angles.x;
    }
    ExpectNear(ToAngles(FromAngles({10, 20, 30})), {10, 20, 30});
}

TEST(Math, LooksWhereItIsTold) {
    // Straight up and down are parallel to the default up, and {0, 0, -2} is half a turn from +Z,
    // so the special branches run as well.
    for (Vector3 direction : {Vector3(1, 0, 0), Vector3(0, 0, -2), Vector3(1, 2, 3),
                              Vector3(0, 1, 0), Vector3(0, -1, 0)}) {
        ExpectNear(LookRotation(direction) * Vector3(0, 0, 1), glm::normalize(direction));
        ExpectNear(FromTo({0, 0, 1}, direction) * Vector3(0, 0, 1), glm::normalize(direction));
    }
    ExpectNear(LookRotation({1, 0, 1}) * Vector3(1, 0, 0), glm::normalize(Vector3(1, 0, -1)));
}

TEST(Math, BlendsClampAndTurnTheShortWay) {
    EXPECT_EQ(Blend(2.0F, 4.0F, 1.5F), 4);
    EXPECT_EQ(DeltaAngle(350, 10), 20);
    EXPECT_EQ(DeltaAngle(10, 190), 180);
    EXPECT_EQ(DeltaAngle(10, 191), -179);
    Quaternion a = FromAngles({0, 350, 0});
    Quaternion b = FromAngles({0, 10, 0});
    // The w of a is cos 175°, about -0.996, so -b is the one of b's two quaternions that lies near
    // a. The middle has w = -1, which AngleBetween takes for no turn.
    EXPECT_LT(AngleBetween(Blend(a, -b, 0.5F), Quaternion()), 0.1F);
}

TEST(Math, RoundsInTwoWays) {
    struct Case {
        double value;
        int digits;
        double even;
        double away;
    };
    // The fractions here are exact in binary, so 0.125 * 100 is truly the tie 12.5.
    const Case cases[] = {{0.5, 0, 0, 1},          {1.5, 0, 2, 2},         {2.5, 0, 2, 3},
                          {-2.5, 0, -2, -3},       {0.125, 2, 0.12, 0.13}, {0.375, 2, 0.38, 0.38},
                          {1e300, 2, 1e300, 1e300}};
    for (const Case& each : cases) {
        EXPECT_EQ(RoundEven(each.value, each.digits), each.even) << each.value;
        EXPECT_EQ(RoundAway(each.value, each.digits), each.away) << each.value;
    }
}

TEST(Color, ReadsHexAndNames) {
    struct Case {
        std::string_view text;
        std::string_view hex;  // "" when it is none
    };
    // Without "#" a text is looked up as a name, so "0A141E" is none.
    const Case cases[] = {{"#f80", "FF8800FF"},    {"#F808", "FF880088"},
                          {"#0a141e", "0A141EFF"}, {"#0A141E28", "0A141E28"},
                          {"red", "FF0000FF"},     {"gray", "808080FF"},
                          {"clear", "00000000"},   {"#12", ""},
                          {"#12345g", ""},         {"", ""},
                          {"0A141E", ""}};
    for (const Case& each : cases) {
        auto color = Color::Parse(each.text);
        EXPECT_EQ(color ? color->Hex() : "", each.hex) << each.text;
    }
}

}  // namespace
}  // namespace engine
