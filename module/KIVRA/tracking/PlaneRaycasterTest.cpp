/*
 * Checks hits inside, beside, behind and along a surface, and the choice among several planes,
 * with unit squares at a given height and rays that mostly point straight down.
 */
#include "module/KIVRA/tracking/PlaneRaycaster.h"

#include <gtest/gtest.h>

namespace KIVRA {
namespace {

using engine::Ray;
using engine::Vector3;

ACData::PlaneData Square(float height) {
    return {.corners = {{0, height, 0}, {1, height, 0}, {0, height, 1}, {1, height, 1}},
            .triangles = {0, 1, 2, 1, 3, 2}};
}

TEST(PlaneRaycaster, TellsWhereASurfaceIsHitAndHowFarBesideThePlane) {
    auto inside = Intersect(Square(0), {{0.5F, 1, 0.5F}, {0, -1, 0}});
    ASSERT_TRUE(inside);
    EXPECT_EQ(inside->point, Vector3(0.5F, 0, 0.5F));
    EXPECT_EQ(inside->miss, 0);
    // Hits at x = 2, while the square ends at x = 1. The first triangle gives a squared distance
    // of 1.25, the second 1, and the smaller counts.
    auto beside = Intersect(Square(0), {{2, 1, 0.5F}, {0, -1, 0}});
    ASSERT_TRUE(beside);
    EXPECT_FLOAT_EQ(beside->miss, 1);

    EXPECT_FALSE(Intersect(Square(0), {{0.5F, 1, 0.5F}, {0, 1, 0}}));
    EXPECT_FALSE(Intersect(Square(0), {{0.5F, 1, 0.5F}, {1, 0, 0}}));
    // Three equal corners span no surface, so the slope is 0.
    EXPECT_FALSE(Intersect({.corners = {{}, {}, {}}, .triangles = {0, 1, 2}}, {{}, {0, 0, 1}}));
    EXPECT_FALSE(Intersect({.corners = {{}}, .triangles = {0, 700, -5}}, {{}, {0, 0, 1}}));
    EXPECT_EQ(SquaredDistanceFromTriangle({3, 0, 0}, {0, 0, 0}, {1, 0, 0}, {2, 0, 0}), 1);
}

TEST(PlaneRaycaster, TheNearestCountsUnlessOneLiesBehind) {
    Ray down{{0.5F, 3, 0.5F}, {0, -1, 0}};
    EXPECT_EQ(Raycast({Square(1), Square(2)}, down)->point.y, 2);
    // The ray begins at height 3, so the square at 4 lies behind it and voids the two good hits.
    EXPECT_FALSE(Raycast({Square(1), Square(2), Square(4)}, down));
    EXPECT_FALSE(Raycast({}, down));
}

}  // namespace
}  // namespace KIVRA
