/*
 * Puts the application's own clothes, hair and hats on a default avatar and checks that they load,
 * that hats hide hair, and that hats fit the hair below them. Each test sets entries of the
 * metadata and runs the world until loading is over; renderers are fetched after that, since a
 * change may replace them. The fit is measured on the corners of the meshes: sideways from hair to
 * hat, and backwards along the hat's lower edge.
 */
#include <gtest/gtest.h>

// For glm/gtx.
#define GLM_ENABLE_EXPERIMENTAL
#include <array>
#include <glm/gtx/intersect.hpp>

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace {

using namespace Quvelo;
using engine::Json;
using engine::SkinnedModel;
using engine::Vector3;
using enum QuveloPropertyFlag;

TEST(Wardrobe, EverythingThatComesWithTheApplicationCanBeWorn) {
    engine::TestWorld world;
    QuveloContext& avatar = QuveloContext::Create(nullptr, QuveloMetadata::CreateDefault(),
                                                  QuveloContext::TextureQuality::VeryFast);
    // So that it keeps its make-up.
    avatar.editMode = true;
    // The path is relative, so the test has to run in the folder that contains "host".
    const Json catalogue = *Json::Parse(*engine::Files::ReadText("host/catalogue.json"));
    int count = 0;
    for (const Json& thing : catalogue["contents"]) {
        const auto flag = QuveloPropertyFlag(thing["property"].AsInt());
        const auto* attribute = QuveloPropertyFlags::Attribute(flag);
        // Left out are properties without an attribute, things for rooms, and one entry by its id;
        // they don't count below either.
        if (!attribute || attribute->group == QuveloPropertyGroupFlag::Room ||
            thing["id"].Text() == "TRANSPARENT_1")
            continue;
        ++count;
        // Things stay on while the loop goes on, so each is tried together with what was put on
        // before it.
        avatar.Metadata.Set(flag, thing["path"].Text());
        ASSERT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
        EXPECT_TRUE(avatar.Metadata.loadedAssets[flag]) << thing["id"].Text();
        // Tops and bottoms that can't be had are replaced by others.
        if (const QuveloWearable* worn = avatar.GetWearable(flag))
            EXPECT_EQ("@" + worn->Owner()->name, thing["path"].Text());
    }
    // Guards against a catalogue that is nearly empty or skipped almost whole, with which the loop
    // would succeed without testing much.
    EXPECT_GT(count, 40);
    // The same in a bundle, as a service sends it.
    avatar.Metadata.Set(ClothesTop, "#wardrobe/TOP_02");
    ASSERT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
    ASSERT_TRUE(avatar.GetWearable(ClothesTop));
    EXPECT_EQ(avatar.GetWearable(ClothesTop)->Owner()->name, "TOP_02");
    EXPECT_TRUE(avatar.GetWearable(ClothesTop)->WearableRenderer()->materials[0]->Texture());
    // Long hair swings on bones of its own, and all else hangs on the body's.
    avatar.Metadata.Set(Hair, "@HAR_01");
    ASSERT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
    // The hair's own bones hang below the body's "hairAll", and the path leads through one of them
    // to its end.
    EXPECT_TRUE(avatar.Bone("hairAll")->Child("hair1_physics_4_25_12_26/hair1_end"));
}

TEST(Wardrobe, HairUnderAHatIsNotDrawn) {
    engine::TestWorld world;
    QuveloContext& avatar = QuveloContext::Create(nullptr, QuveloMetadata::CreateDefault(),
                                                  QuveloContext::TextureQuality::VeryFast);
    // Both entries are set before a single wait, so hat and hair arrive in the same loading. An
    // empty text takes the hat off, and a "_Hat" above zero on the hair's material means that hair
    // is left out.
    auto hides = [&](const char* hat, const char* hair) {
        avatar.Metadata.Set(AccessoryHeadwear, hat);
        avatar.Metadata.Set(Hair, hair);
        EXPECT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
        return avatar.GetWearable(Hair)->WearableRenderer()->materials[0]->Number("_Hat") > 0;
    };
    EXPECT_FALSE(hides("", "@HAR_03"));
    EXPECT_TRUE(hides("@HAT_00", "@HAR_03"));
    // Whatever is chosen first.
    EXPECT_TRUE(hides("@HAT_00", "@HAR_01"));
    // Without the hat the number has to go back to zero, although the same hair was hidden a
    // moment ago.
    EXPECT_FALSE(hides("", "@HAR_01"));
}

/// From hair, the way outwards to the hat that hides it, in metres; 1 where none is. Each of twelve sides around the head
/// keeps the shortest one.
void MeasureRoom(SkinnedModel& hat, SkinnedModel& hair, std::array<float, 12>& room) {
    const auto locks = QuveloModifierContext::CornersOf(hair);
    const auto& tints = hair.mesh->Read().colors;
    // A corner's alpha, as a share of 255, is compared with this line. If the line is 0.5 and the
    // alpha 102, the corner is at 0.4 and thus 0.1 above the edge: a smaller alpha lies higher.
    const float line = hair.materials[0]->Number("_Hat");
    std::array<Vector3, 12> outermost{};
    for (size_t i = 0; i < locks.size(); ++i) {
        const Vector3& p = locks[i];
        // Within 15 mm above the hat's edge.
        const float above = line - float(tints[i].a) / 255;
        if (above < 0.01F || above > 0.15F) continue;
        // A twelfth of a turn each, from the back; 6 begins in front.
        Vector3& most = outermost[size_t(std::atan2(p.x, p.z) * 1.909F + 6) % 12];
        if (std::hypot(p.x, p.z) > std::hypot(most.x, most.z)) most = p;
    }
    const auto wall = QuveloModifierContext::CornersOf(hat);
    for (size_t side = 0; side < room.size(); ++side) {
        const Vector3& p = outermost[side];
        // No hair was found on this side, so its room keeps the value it had; a zero vector
        // couldn't be normalized either.
        if (p == Vector3()) continue;
        // Level and of length 1, so that the distance found along it is in metres.
        const Vector3 outwards = glm::normalize(Vector3(p.x, 0, p.z));
        for (const auto& part : hat.mesh->Read().parts) {
            for (size_t i = 0; i < part.size(); i += 3) {
                engine::Vector2 at;
                float far = 0;
                // A triangle behind the starting point can be hit as well, with a negative
                // distance; only hits further out count.
                if (glm::intersectRayTriangle(p, outwards, wall[part[i]], wall[part[i + 1]],
                                              wall[part[i + 2]], at, far) &&
                    far > 0)
                    room[side] = std::min(room[side], far);
            }
        }
    }
}

TEST(Wardrobe, HatsAreAsWideAsFullHair) {
    engine::TestWorld world;
    QuveloContext& avatar = QuveloContext::Create(nullptr, QuveloMetadata::CreateDefault(),
                                                  QuveloContext::TextureQuality::VeryFast);
    for (const char* hat : {"@HAT_00", "@HAT_01", "@HAT_02"}) {
        std::array<float, 12> room;
        // Filled once for each hat and not for each hair, so that the shortest way over all three
        // hairs is what remains.
        room.fill(1);
        avatar.Metadata.Set(AccessoryHeadwear, hat);
        for (const char* hair : {"@HAR_00", "@HAR_01", "@HAR_03"}) {
            avatar.Metadata.Set(Hair, hair);
            ASSERT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
            SkinnedModel& worn = *avatar.GetWearable(AccessoryHeadwear)->WearableRenderer();
            MeasureRoom(worn, *avatar.GetWearable(Hair)->WearableRenderer(), room);
        }
        float most = 0;
        for (size_t side = 0; side < room.size(); ++side) {
            // Foreheads have no hair, and what stands out is hidden.
            const bool isFront = side >= 4 && side < 8;
            if (!isFront && room[side] < 1) most = std::max(most, room[side]);
        }
        // A centimetre, and 3 mm of cloth.
        EXPECT_LT(most, 0.013F) << hat;
        // It stays 0 if no side had both hair and hat, in which case the limit above would be met
        // without any measurement.
        EXPECT_GT(most, 0) << hat << " hides nothing";
    }
}

/// How far behind the middle a hat's lower edge reaches.
float ReachBehind(SkinnedModel& hat) {
    // The hat needs at least one corner, as the smallest of none is undefined. Its edge is taken
    // to be all corners within 2 cm of the lowest, and since +z is in front, the largest -z is the
    // furthest back.
    const auto corners = QuveloModifierContext::CornersOf(hat);
    const float lowest = std::ranges::min(corners, {}, &Vector3::y).y;
    float reach = 0;
    for (const Vector3& p : corners) {
        if (p.y < lowest + 0.02F) reach = std::max(reach, -p.z);
    }
    return reach;
}

TEST(Wardrobe, HatsAreCloserOnShortHair) {
    engine::TestWorld world;
    QuveloContext& avatar = QuveloContext::Create(nullptr, QuveloMetadata::CreateDefault(),
                                                  QuveloContext::TextureQuality::VeryFast);
    // The hat is only set by the caller; this wait covers it together with the hair.
    auto reachOn = [&](const char* hair) {
        avatar.Metadata.Set(Hair, hair);
        EXPECT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
        return ReachBehind(*avatar.GetWearable(AccessoryHeadwear)->WearableRenderer());
    };
    for (const char* hat : {"@HAT_00", "@HAT_01", "@HAT_02"}) {
        avatar.Metadata.Set(AccessoryHeadwear, hat);
        const float full = reachOn("@HAR_01");
        EXPECT_LT(reachOn("@HAR_05"), full - 0.01F) << hat;
        // Back on the first hair, the hat has to be just as wide as before: fitting starts from
        // its original shape each time and doesn't add up.
        EXPECT_FLOAT_EQ(reachOn("@HAR_01"), full) << hat;
    }
}

}  // namespace
