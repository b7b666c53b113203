/*
 * Builds avatars from descriptions in a test world and checks what they wear, how their bodies and
 * clothes deform, and how they look in pictures. A typical test makes an avatar, waits until its
 * content has loaded, changes its description or samples a clip onto it, steps the world and then
 * measures. Measuring goes three ways: by objects and slots, by mesh corners after posing, and by
 * counting pixels of certain colours. The step between a change and its measurement matters,
 * because descriptions and poses take effect while the world runs.
 */
#include "module/QUVELO/context/QuveloContext.h"

#include <gtest/gtest.h>

#include <array>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"

namespace {

using namespace Quvelo;
using engine::SceneObject;
using enum QuveloPropertyFlag;

class QuveloContextTest : public testing::Test {
protected:
    // The change is made to the description before the avatar exists, so it starts out with it and
    // doesn't pass through a default look first. The reference returned is to an avatar that has
    // finished loading, or the expectation in Follow has already failed.
    QuveloContext& Make(const std::function<void(QuveloMetadata&)>& change = [](auto&) {}) {
        QuveloMetadata description;
        change(description);
        QuveloContext& avatar =
            QuveloContext::Create(nullptr, description, QuveloContext::TextureQuality::Fast);
        Follow(avatar);
        return avatar;
    }
    // Steps the world until nothing is loading any more, with a limit of 60. Running into the
    // limit marks the test as failed but lets it go on.
    void Follow(QuveloContext& avatar) {
        EXPECT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
    }
    static bool Wears(QuveloContext& avatar, const char* name) {
        bool found = false;
        // The name alone isn't enough: an object that is there but not in the scene doesn't count
        // as worn.
        avatar.Object().Walk(
            [&](SceneObject& object) { found |= object.name == name && object.InScene(); });
        return found;
    }
    /// From the front, at that height.
    void Look(float height, float far, float angle, engine::Color background) {
        auto& eye = world.Create("Camera");
        eye.tag = "MainCamera";
        auto& camera = eye.Add<engine::Camera>();
        camera.background = background;
        camera.angle = angle;
        eye.SetPosition({0, height, far});
        eye.LookAt({0, height, 0});
    }
    engine::TestWorld world;
};

TEST_F(QuveloContextTest, WearsWhatItsDescriptionSays) {
    QuveloContext& avatar = Make([](QuveloMetadata& made) { made.Set(Hair, "@HAR_00"); });
    EXPECT_TRUE(Wears(avatar, "HAR_00"));
    EXPECT_TRUE(Wears(avatar, "TOP_00"));
    EXPECT_TRUE(avatar.Renderer()->Enabled());
    avatar.Metadata.Set(Hair, "");
    avatar.Metadata.Set(ClothesShoes, "@SHO_00");
    // Until the shoes are there the hair stays.
    world.Step();
    // Hair off and shoes on must happen in the same frame. After a single step either the old look
    // or the new one may be there, but not both and not neither.
    EXPECT_EQ(Wears(avatar, "HAR_00"), !Wears(avatar, "SHO_00"));
    Follow(avatar);
    world.Step();
    EXPECT_FALSE(Wears(avatar, "HAR_00"));
    EXPECT_TRUE(Wears(avatar, "SHO_00"));
    // Something that can't be had leaves the rest as it was.
    avatar.Metadata.Set(ClothesTop, "@NOTHING");
    Follow(avatar);
    EXPECT_TRUE(Wears(avatar, "TOP_00"));
}

TEST_F(QuveloContextTest, IsDressedInEachFrameWhateverHappens) {
    QuveloContext& avatar = Make();
    // A fixed seed gives the same choices in each run, so a frame number that is printed on
    // failure can be reached again.
    engine::SeededRandom random(7);
    for (int frame = 0; frame < 600; ++frame) {
        // Nothing at all, a top, a name that can't be had, a malformed one and a pair of glasses:
        // they are put into slots regardless of whether they fit.
        constexpr const char* tops[] = {"", "@TOP_00", "@NOTHING", "#../../secret", "@GLS_00"};
        constexpr QuveloPropertyFlag slots[] = {ClothesTop, ClothesBottom, ClothesDress, Hair,
                                                ClothesGlasses};
        // Range leaves out its upper end, as the five entries below need. So about one frame in
        // four changes a slot, often while an earlier change is still loading.
        if (random.Range(0, 4) == 0) {
            avatar.Metadata.Set(slots[random.Range(0, 5)], tops[random.Range(0, 5)]);
        }
        // Now and then the whole description is replaced at once, also in the middle of loading.
        if (random.Range(0, 9) == 0) avatar.Metadata = QuveloMetadata::CreateDefault();
        world.Step();
        bool hasBoth = avatar.GetWearable(ClothesTop) && avatar.GetWearable(ClothesBottom);
        // Dressed means a top and a bottom together, or a dress. It is asked after every single
        // step without waiting for the loading, so there is no frame in which old clothes are gone
        // and new ones aren't there yet.
        ASSERT_TRUE(hasBoth || avatar.GetWearable(ClothesDress)) << frame;
    }
}

TEST_F(QuveloContextTest, WhatIsForbiddenLeavesNoGap) {
    auto& coat = world.Create("COAT");
    // A child of this name is what makes the coat forbid the top. It has to hang on the coat
    // before the template is made from it.
    SceneObject::Create("EXCLUDE_ClothesTop", coat);
    QuveloAssetCache::Set("coat", engine::Make<engine::Template>(coat));
    QuveloContext& avatar = Make([](QuveloMetadata& made) { made.Set(ClothesTop, "@TOP_00"); });
    avatar.Metadata.Set(ClothesCape, "$coat");
    Follow(avatar);
    EXPECT_TRUE(avatar.GetWearable(ClothesCape));
    // The forbidden top is struck from the description, yet the slot is still filled: something
    // else takes its place, so that the body isn't left bare if the coat doesn't cover it.
    EXPECT_EQ(avatar.Metadata.Get(ClothesTop), "");
    EXPECT_TRUE(avatar.GetWearable(ClothesTop));
}

TEST_F(QuveloContextTest, AChangeThatFailsIsToldOnceAndLeavesItWhereItStands) {
    QuveloContext& avatar = Make();
    avatar.Object().SetPosition({1, 2, 3});
    const engine::Quaternion turned = engine::FromAngles({0, 30, 0});
    avatar.Bone("head")->SetLocalRotation(turned);
    // The avatar gets a copy of its mesh that lacks the shapes, so the shape value set below can't
    // be applied and the change fails.
    avatar.Renderer()->mesh = avatar.Renderer()->mesh->Copy(false);
    engine::Scope listener;
    int errors = 0;
    engine::Log::Listen(listener, [&errors](const engine::LogLine& line) {
        errors += line.level == engine::LogLevel::Error;
    });
    world.Expect("has no shape");
    avatar.Metadata.BlendShapes[0].value = 1;
    for (int frame = 0; frame < 5; ++frame) {
        world.Step();
        // Place and head rotation were set by hand before the failure. A change that breaks off
        // halfway must not leave the avatar moved or its bones reset.
        EXPECT_EQ(avatar.Object().Position(), engine::Vector3(1, 2, 3));
        EXPECT_EQ(avatar.Bone("head")->LocalRotation(), turned);
    }
    // Five frames but one error: the failed change is not tried and reported again in each frame,
    // and it doesn't leave the avatar loading for ever either.
    EXPECT_EQ(errors, 1);
    EXPECT_FALSE(avatar.IsContentLoading());
}

TEST_F(QuveloContextTest, ClothesThatShowNothingAreReplaced) {
    QuveloAssetCache::Set("nothing", engine::Make<engine::Template>(world.Create("NOTHING")));
    // The template exists and loads, but holds an empty object. Unlike a name that can't be had,
    // this is noticed only by what it shows. For the dress as well, both a top and a bottom must
    // come instead.
    for (auto flag : {ClothesTop, ClothesDress}) {
        QuveloContext& avatar = Make([&](auto& made) { made.Set(flag, "$nothing"); });
        EXPECT_TRUE(Wears(avatar, "TOP_00"));
        EXPECT_TRUE(Wears(avatar, "BTM_00"));
    }
}

TEST_F(QuveloContextTest, BonesMoveOnce) {
    QuveloContext& avatar = Make();
    SceneObject& head = *avatar.Bone("head");
    engine::Vector3 scale = head.LocalScale();
    avatar.Metadata.SetDeformations({{.name = "head", .scaleX = 2}});
    for (int i = 0; i < 5; ++i) world.Step();
    // The factor is applied to the original scale and not to that of the last frame. Otherwise
    // five steps would make it 2 * 2 * 2 * 2 * 2 = 32 times as wide.
    EXPECT_EQ(head.LocalScale().x, scale.x * 2);
    avatar.Metadata.SetDeformations({});
    world.Step();
    world.Step();
    // Compared exactly: the original scale has to be kept somewhere, as dividing it back out could
    // leave a rounding error.
    EXPECT_EQ(head.LocalScale(), scale);
}

TEST_F(QuveloContextTest, TakesAPoseWhateverItsForm) {
    QuveloContext& avatar = Make();
    const SceneObject& hips = *avatar.Bone("hips");
    const float upright = hips.Position().y;
    avatar.Metadata.SetDeformations({{.name = "hips", .positionY = 0.1F}});
    world.Step();
    avatar.SetPose({.bodyPosition = {0, 0.5F, 0}});
    world.Step();
    // The pose gives the height of the hips as a share of the upright one, and the deformation is
    // added after that. With hips at 0.9 this makes 0.45 + 0.1 = 0.55; halving the raised height
    // would give 0.5.
    EXPECT_NEAR(hips.Position().y, upright / 2 + 0.1F, 1e-3F);
}

TEST_F(QuveloContextTest, StandsWhereItIsPutWhateverItsForm) {
    QuveloContext& avatar = Make();
    // The height of one corner of the body mesh at the foot, taken before any deformation, serves
    // as the measure of where the figure stands.
    const float foot = avatar.Renderer()->Vertex(4883).y;
    for (float raised : {0.1F, 0.2F}) {
        avatar.Metadata.SetDeformations({{.name = "@", .positionY = raised, .scaleX = 2}});
        world.Step();
        // The place differs in each round, at heights of 1 and 2, so a position left over from the
        // first round would show in the second.
        const engine::Vector3 place{1, 10 * raised, 3};
        avatar.Object().SetLocalPosition(place);
        for (int i = 0; i < 3; ++i) world.Step();
        EXPECT_EQ(avatar.Object().LocalPosition(), place);
        EXPECT_EQ(avatar.Object().LocalScale(), engine::Vector3(1));
        // The deformation raises by 0.1 or 0.2, but the foot stays as far above the avatar's place
        // as before. The object's own position and scale must not be used to carry the
        // deformation, since they belong to whoever places the avatar.
        EXPECT_NEAR(avatar.Renderer()->Vertex(4883).y, place.y + foot, 1e-4F);
    }
}

TEST_F(QuveloContextTest, WhoTriesThingsOnWithoutHairKeepsTheOldOnesUntilTheNewOnesCome) {
    QuveloContext& avatar = Make([](QuveloMetadata& made) { made.Set(ClothesTop, "@TOP_01"); });
    avatar.editMode = true;
    world.Step();
    Follow(avatar);
    QuveloService::hosts().Asset = "https://assets.test";
    // With answers held back the coat can't arrive, so the world runs on while the change is
    // pending. The old top has to be still there at the end of that.
    world.http.Hold();
    avatar.Metadata.Set(ClothesTop, "coat#");
    world.Run(3);
    EXPECT_TRUE(Wears(avatar, "TOP_01"));
}

TEST_F(QuveloContextTest, AnExpressionStaysWhateverIsPlayed) {
    QuveloContext& avatar = Make();
    avatar.ClipPlayer()->clips = {engine::Resources::Load<engine::Clip>("figures/idle")};
    avatar.ClipPlayer()->Play();
    auto left = size_t(avatar.Renderer()->mesh->FindShape("quvelo.eyeBlinkLeft"));
    // Applies the expression, lets the clip play on for a while and then asks for the full weight.
    // A value of 1 in an expression is a weight of 100 on the mesh.
    auto isClosed = [&](const std::vector<QuveloMetadata::BlendShapeItem>& expression) {
        avatar.ApplyFacialExpressions(expression);
        world.Run(0.2);
        return avatar.Renderer()->ShapeWeight(left) == 100;
    };
    EXPECT_TRUE(isClosed({{"eyeblinkleft", 1}}));
    {
        // While the scope lives the blink is off although it was applied before. Its end gives the
        // expression back without another call, which the check after the next run shows.
        QuveloCaptureScope scope(avatar, nullptr, true);
        EXPECT_EQ(avatar.Renderer()->ShapeWeight(left), 0);
    }
    world.Run(0.2);
    EXPECT_EQ(avatar.Renderer()->ShapeWeight(left), 100);
    // An empty list takes the earlier expression off; it doesn't mean that nothing changes.
    EXPECT_FALSE(isClosed({}));
}

/// By how much the same byte of two pictures differs at most: sums in another order round otherwise.
int FarthestApart(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b) {
    // Pictures of different sizes count as the greatest difference a byte can have, which fails
    // the checks for likeness.
    if (a.size() != b.size()) return 255;
    int most = 0;
    for (size_t i = 0; i < a.size(); ++i) most = std::max(most, std::abs(a[i] - b[i]));
    return most;
}

TEST_F(QuveloContextTest, LooksTheSameWhateverItWoreBefore) {
    engine::SeededRandom random(3);
    // True about once in so many times: chance(2) for half the rounds, chance(5) for a fifth of
    // the shapes.
    auto chance = [&random](int of) { return random.Range(0, of) == 0; };
    QuveloContext& veteran = Make();
    std::vector<uint8_t> before;
    for (int round = 0; round < 4; ++round) {
        QuveloMetadata description;
        constexpr const char* hairs[] = {"", "@HAR_00", "@HAR_01", "@HAR_04"};
        description.Set(Hair, hairs[random.Range(0, 4)]);
        if (chance(2)) description.Set(ClothesGlasses, "@GLS_00");
        if (chance(2)) description.Set(ClothesShoes, "@SHO_00");
        // A name that can't be had is part of the game: the veteran must not keep lips of an
        // earlier round in its place.
        if (chance(2)) description.Set(Lips, "@NOTHING");
        description.SetColor(Hair, engine::Color{random.Range(0.0F, 1.0F), 0.5F, 0.2F, 1});
        description.SetColor(Eye, engine::Color{0.2F, random.Range(0.0F, 1.0F), 0.5F, 1});
        for (auto& shape : description.BlendShapes) shape.value = chance(5) ? 0.7F : 0;
        if (chance(2)) description.SetDeformations({{.name = "head", .scaleY = 1.2F}});
        // The fresh avatar has never worn anything else, so it shows what the description alone
        // gives. The veteran gets the same description on top of all earlier rounds; whatever
        // remains of those appears as a difference between the two pictures.
        QuveloContext& fresh = Make([&](QuveloMetadata& made) { made = description; });
        veteran.ApplyMetadata(description);
        Follow(veteran);
        world.Run(0.5);
        AvatarPicture portrait{.middle = 0.9F, .metres = 0.5F};
        auto pixels = portrait.Take(veteran).pixels;
        EXPECT_LE(FarthestApart(portrait.Take(fresh).pixels, pixels), 2) << round;
        // Stores this round's picture and compares it with the last one. Two empty or unchanging
        // pictures would pass the check for likeness, so successive rounds must look different. In
        // the first round the stored one is empty and differs anyway.
        EXPECT_NE(std::exchange(before, pixels), pixels) << round;
        // Gone at once, so it doesn't stand in the world of the next round.
        engine::DestroyNow(fresh.Object());
    }
}

TEST_F(QuveloContextTest, WhatForbidsABeardLeavesTheRestOfTheFace) {
    auto& mask = world.Create("MASK");
    SceneObject::Create("EXCLUDE_FaceHair", mask);
    QuveloAssetCache::Set("mask", engine::Make<engine::Template>(mask));
    const AvatarPicture portrait{.middle = 0.9F, .metres = 0.16F};
    const auto shaven = portrait.Take(Make()).pixels;
    QuveloContext& avatar = Make([](auto& made) { made.Set(FaceHair, "@FACEHAIR_01"); });
    // First the beard has to be clearly visible. Only then does it mean something that the picture
    // with the mask matches the shaven one.
    EXPECT_GT(FarthestApart(portrait.Take(avatar).pixels, shaven), 50);
    avatar.Metadata.Set(AccessoryMask, "$mask");
    Follow(avatar);
    EXPECT_LE(FarthestApart(portrait.Take(avatar).pixels, shaven), 2);
    // All make-up is loaded anew then, which is no beard.
    avatar.Metadata.SetColor(Lips, "FF0000");
    Follow(avatar);
    EXPECT_EQ(avatar.Metadata.Get(AccessoryMask), "$mask");
}

/// How far a point is from the thighs' bones.
float FromThighs(QuveloContext& avatar, engine::Vector3 p) {
    // Starts at 1, so anything farther than a metre is reported as 1.
    float least = 1;
    for (auto [upper, lower] :
         {std::pair("upperLeg_L", "lowerLeg_L"), {"upperReg_R", "lowerReg_R"}}) {
        engine::Vector3 hip = avatar.Bone(upper)->Position();
        engine::Vector3 along = avatar.Bone(lower)->Position() - hip;
        // Finds the nearest point on the bone between hip and knee, not on the endless line
        // through them. A point beyond the knee, with a share of 1.25, is clamped to 1 and
        // measured from the knee itself.
        float share = std::clamp(glm::dot(p - hip, along) / glm::dot(along, along), 0.0F, 1.0F);
        least = std::min(least, glm::distance(p, hip + along * share));
    }
    return least;
}

TEST_F(QuveloContextTest, SkirtsLieOnTheThighsOfWhoSits) {
    auto sit = engine::Resources::Load<engine::Clip>("figures/sit");
    for (auto [flag, name] : {std::pair(ClothesDress, "@DRS_00"),
                              {ClothesDress, "@DRS_01"},
                              {ClothesBottom, "@BTM_01"}}) {
        QuveloContext& avatar = Make([=](QuveloMetadata& made) { made.Set(flag, name); });
        // The clip is sampled on the parent of the body's object, and the step after it lets the
        // clothes follow the new pose. Measuring before that step would still find them in the old
        // one.
        sit->Sample(*avatar.Renderer()->Object().Parent(), 0);
        world.Step();
        engine::SkinnedModel* skirt = avatar.GetWearable(flag)->WearableRenderer();
        ASSERT_TRUE(skirt) << name;
        const auto& rest = skirt->mesh->Read().positions;
        // Corners after posing, in the same order as the mesh's positions: rest[i] and corners[i]
        // are the same point of the cloth.
        const auto corners = QuveloModifierContext::CornersOf(*skirt);
        float hem = 1;
        // The hem is picked in the resting mesh, where it is simply the lowest edge. When sitting,
        // height no longer tells which corners belong to it. With a hem at 0.45, all corners below
        // 0.462 count.
        for (const auto& corner : rest) hem = std::min(hem, corner.y);
        float farthest = 0;
        for (size_t i = 0; i < rest.size(); ++i) {
            if (rest[i].y < hem + 0.012F)
                farthest = std::max(farthest, FromThighs(avatar, corners[i]));
        }
        // Thighs are 4 cm thick there: all around, nobody looks into the hem.
        EXPECT_LT(farthest, 0.068F) << name;
        engine::DestroyNow(avatar.Object());
    }
}

TEST_F(QuveloContextTest, SkirtsSpanFromThighToThighOfWhoRuns) {
    auto run = engine::Resources::Load<engine::Clip>("figures/sprint");
    for (const char* name : {"@DRS_00", "@DRS_01"}) {
        QuveloContext& avatar = Make([=](QuveloMetadata& made) { made.Set(ClothesDress, name); });
        engine::SkinnedModel* skirt = avatar.GetWearable(ClothesDress)->WearableRenderer();
        ASSERT_TRUE(skirt) << name;
        const auto& rest = skirt->mesh->Read().positions;
        const float hem = std::ranges::min(rest, {}, &engine::Vector3::y).y;
        // With the one thigh far ahead, and with the other one.
        for (float at : {0.35F, 0.86F}) {
            run->Sample(*avatar.Renderer()->Object().Parent(), run->length * at);
            world.Step();
            const auto corners = QuveloModifierContext::CornersOf(*skirt);
            float steepest = 0;
            for (size_t i = 0; i < rest.size(); ++i) {
                // Just the front part of the hem, again chosen in the resting mesh: within 8 mm of
                // the lowest corner and at least 5 cm ahead of the middle.
                if (rest[i].y > hem + 0.008F || rest[i].z < 0.05F) continue;
                for (size_t k = 0; k < i; ++k) {
                    const float far = glm::distance(rest[i], rest[k]);
                    // Pairs that lie 1.5 to 2.5 cm apart at rest are neighbours along the hem.
                    // Nearer ones would turn tiny height differences into steep slopes, farther
                    // ones would smooth a step away.
                    if (rest[k].y > hem + 0.008F || far < 0.015F || far > 0.025F) continue;
                    // Height difference in the pose over distance at rest. Neighbours 2 cm apart
                    // that end up 3 cm apart in height give 1.5, a step; 1 cm gives 0.5, a gentle
                    // rise.
                    steepest = std::max(steepest, std::abs(corners[i].y - corners[k].y) / far);
                }
            }
            // In front its hem rises to the knee in one calm line, without a step.
            EXPECT_LT(steepest, 1.1F) << name << " " << at;
        }
        engine::DestroyNow(avatar.Object());
    }
}

TEST_F(QuveloContextTest, TopsKeepTheirHemBehindARaisedThigh) {
    auto run = engine::Resources::Load<engine::Clip>("figures/sprint");
    for (const char* name : {"@TOP_00", "@TOP_05"}) {
        QuveloContext& avatar = Make([=](QuveloMetadata& made) {
            made.Set(ClothesTop, name);
            made.Set(ClothesBottom, "@BTM_00");
        });
        engine::SkinnedModel* top = avatar.GetWearable(ClothesTop)->WearableRenderer();
        ASSERT_TRUE(top) << name;
        const auto& rest = top->mesh->Read().positions;
        const float hem = std::ranges::min(rest, {}, &engine::Vector3::y).y;
        for (float at : {0.35F, 0.86F}) {
            run->Sample(*avatar.Renderer()->Object().Parent(), run->length * at);
            world.Step();
            const auto corners = QuveloModifierContext::CornersOf(*top);
            float lowest = 1;
            float highest = 0;
            for (size_t i = 0; i < rest.size(); ++i) {
                // The back of the hem: within 4 mm of the lowest corner and at least 2 cm behind
                // the middle. The raised thigh in front must not pull these up.
                if (rest[i].y > hem + 0.004F || rest[i].z > -0.02F) continue;
                lowest = std::min(lowest, corners[i].y);
                highest = std::max(highest, corners[i].y);
            }
            // The spread from the lowest to the highest corner tells whether the back hem is still
            // level. From 0.50 to 0.52 is fine, from 0.50 to 0.54 is a hem dragged along.
            EXPECT_LT(highest - lowest, 0.030F) << name << " " << at;
        }
        engine::DestroyNow(avatar.Object());
    }
}

/// How many pixels between two heights show green skin in a small picture, but not around there in a large one; from
/// before a place.
int SkinFromAfar(QuveloContext& avatar, SceneObject& place, float from, float to) {
    constexpr int side = 256;
    constexpr int finer = 4;
    // The picture spans 1.28 m from height 0 up, so one small pixel covers 5 mm and one large
    // pixel 1.25 mm. Both are taken from the same place; they differ in resolution alone.
    AvatarPicture picture{.width = side, .height = side, .middle = 0.64F, .metres = 1.28F};
    const engine::Image small = picture.Take(std::array{&avatar}, place)->Read();
    picture.width = picture.height = side * finer;
    const engine::Image large = picture.Take(std::array{&avatar}, place)->Read();
    auto isSkin = [](const engine::Image& image, int x, int y) {
        const uint8_t* pixel = &image.pixels[size_t(y * image.width + x) * 4];
        // Green has to exceed both other channels by more than 50, so pale or grayish cloth isn't
        // taken for skin.
        return pixel[1] > std::max(pixel[0], pixel[2]) + 50;
    };
    auto isNear = [&](int x, int y) {
        // Looks through the 4 x 4 large pixels that make up the small one and a border of 4 around
        // them, 12 x 12 in all. Skin found there is rightly visible, for instance at the edge of a
        // sleeve, and is not counted.
        for (int down = -finer; down < 2 * finer; ++down) {
            for (int along = -finer; along < 2 * finer; ++along) {
                if (isSkin(large, x * finer + along, y * finer + down)) return true;
            }
        }
        return false;
    };
    int found = 0;
    // Heights become rows without an offset, because the picture begins at height 0: 0.56 to 0.80
    // m are about rows 112 to 160.
    for (int y = int(from * side / picture.metres); y < int(to * side / picture.metres); ++y) {
        // The outermost columns are left out since isNear reaches one small pixel to either side.
        // For x = 1 it starts at large column 0, for x = 254 it ends at 1023.
        for (int x = 1; x < side - 1; ++x) found += int(isSkin(small, x, y) && !isNear(x, y));
    }
    return found;
}

TEST_F(QuveloContextTest, ABentElbowStaysInItsSleeveAlsoFromAfar) {
    auto clip = engine::Resources::Load<engine::Clip>("figures/pose_victory");
    SceneObject& place = world.Create();
    for (const char* top : {"@TOP_01", "@TOP_06"}) {
        QuveloContext& avatar = Make([top](QuveloMetadata& made) {
            made.Set(ClothesTop, top);
            // Pure green is what SkinFromAfar looks for; a natural skin colour couldn't be told
            // from cloth so simply.
            made.SetColor(Skin, "00FF00");
        });
        clip->Sample(*avatar.Renderer()->Object().Parent(), clip->length * 0.39F);
        world.Step();
        for (float turn : {0, 75, 180}) {
            // Turning the place moves the view around the avatar, which keeps its pose: from the
            // front, from the side and from behind.
            place.SetAngles({0, turn, 0});
            EXPECT_EQ(SkinFromAfar(avatar, place, 0.56F, 0.80F), 0) << top << " from " << turn;
        }
        engine::DestroyNow(avatar.Object());
    }
}

TEST_F(QuveloContextTest, TheShadeOfWhoSitsReachesFromTheSeatToTheFeet) {
    QuveloContext& avatar = Make();
    engine::SkinnedModel& body = *avatar.Renderer();
    auto reach = [&](const char* name) {
        auto clip = engine::Resources::Load<engine::Clip>(std::string("figures/") + name);
        clip->Sample(*body.Object().Parent(), 0);
        world.Step();
        const auto corners = QuveloModifierContext::CornersOf(body);
        // The least and the greatest z, started at values beyond the figure on the wrong side so
        // that the first corner replaces them.
        std::pair<float, float> found{1, -1};
        // The last part of the body mesh holds the triangles of the shade.
        for (uint32_t corner : body.mesh->Read().parts.back()) {
            found.first = std::min(found.first, corners[corner].z);
            found.second = std::max(found.second, corners[corner].z);
        }
        // Measured from the hips and from the left foot, not from the origin. Sitting moves both,
        // and the question is whether the shade goes along with them.
        return std::pair(found.first - avatar.Bone("hips")->Position().z,
                         found.second - avatar.Bone("foot_L")->Position().z);
    };
    const auto [behindHips, aheadOfFeet] = reach("idle");
    const auto [behindSeat, aheadOfSeated] = reach("sit");
    // The standing figure sets the measure: seated, the back edge may shift by 5 cm against the
    // hips and the front edge by 3 cm against the foot.
    EXPECT_NEAR(behindSeat, behindHips, 0.05F);
    EXPECT_NEAR(aheadOfSeated, aheadOfFeet, 0.03F);
}

/// How many pixels show the blue skirt: all, or those with a white top further down.
std::pair<int, int> BlueIn(const engine::Image& picture) {
    std::pair<int, int> found;
    // Goes column by column from the bottom up. Once white has been met in a column, any blue
    // above it shows through the top. A column of blue, white, blue adds 2 to the first count and
    // 1 to the second.
    for (int x = 0; x < picture.width; ++x) {
        bool isTop = false;
        for (int y = 0; y < picture.height; ++y) {
            const uint8_t* pixel = &picture.pixels[size_t(y * picture.width + x) * 4];
            // The limit on green keeps pale, bluish white of the top from passing for the skirt.
            const bool isBlue = pixel[2] > pixel[0] + 25 && pixel[1] < 160;
            isTop |= std::min({pixel[0], pixel[1], pixel[2]}) > 190;
            found.first += int(isBlue);
            found.second += int(isBlue && isTop);
        }
    }
    return found;
}

TEST_F(QuveloContextTest, SkirtsDontComeThroughWhatIsWornOverThem) {
    // The green background is neither blue nor white by the rules of BlueIn, so it adds to neither
    // count.
    const AvatarPicture hips{
        .width = 512, .height = 512, .middle = 0.48F, .metres = 0.40F, .background = {0, 1, 0, 1}};
    for (const std::string top : {"@TOP_07", "@TOP_00"}) {
        QuveloContext& avatar = Make([&top](QuveloMetadata& made) {
            made.Set(ClothesTop, top);
            made.Set(ClothesBottom, "@BTM_01");
        });
        for (const char* name : {"sit", "leap", "run"}) {
            auto clip = engine::Resources::Load<engine::Clip>(std::string("figures/") + name);
            clip->Sample(*avatar.Renderer()->Object().Parent(), clip->length * 0.3F);
            world.Step();
            // Both counts are needed: under the shorter top some skirt has to be visible, or
            // finding none above its hem would prove nothing.
            const auto [all, through] = BlueIn(hips.Take(avatar));
            EXPECT_EQ(through, 0) << top << " " << name;
            // Below a coat one sees none at all.
            EXPECT_EQ(all > 0, top != "@TOP_07") << top << " " << name << ": " << all;
        }
        engine::DestroyNow(avatar.Object());
    }
}

TEST_F(QuveloContextTest, SkirtsKeepTheirFormOnTheThighsAlsoFromAfar) {
    auto sit = engine::Resources::Load<engine::Clip>("figures/sit");
    QuveloContext& avatar = Make([](QuveloMetadata& made) { made.Set(ClothesDress, "@DRS_00"); });
    sit->Sample(*avatar.Renderer()->Object().Parent(), 0);
    world.Step();
    // Looks for the first thing worn whose mesh has the lap shape and checks that one. Coming to
    // the end of the list without it is a failure, not a pass.
    for (QuveloWearable* worn : avatar.Wearables()) {
        engine::SkinnedModel* dress = worn->WearableRenderer();
        if (!dress || dress->mesh->FindShape("lap") < 0) continue;
        const auto& rest = dress->mesh->Read().positions;
        const auto corners = QuveloModifierContext::CornersOf(*dress);
        float farthest = 0;
        // The triangles for drawing from farther away. They use the same corners as the full mesh
        // but fewer of them, so a triangle may cut straight across a bend that the full mesh
        // follows.
        for (const auto& triangles : dress->mesh->Read().coarser.at(1)) {
            for (size_t i = 0; i < triangles.size(); i += 3) {
                const uint32_t* corner = &triangles[i];
                // Decided by the triangle's first corner at rest: what lies above 0.5 is not part
                // of the skirt.
                if (rest[*corner].y > 0.5F) continue;
                const engine::Vector3 middle =
                    (corners[corner[0]] + corners[corner[1]] + corners[corner[2]]) / 3.0F;
                // How far the triangle's middle is from the nearest corner of the full mesh. On a
                // flat fold there is one close by; a triangle that bridges the bend at the hip has
                // its middle in the empty space between.
                float nearest = 1;
                for (const engine::Vector3& each : corners)
                    nearest = std::min(nearest, glm::distance(each, middle));
                farthest = std::max(farthest, nearest);
            }
        }
        // No triangle cuts off the corner at the hip, where the slip lies below.
        EXPECT_LT(farthest, 0.015F);
        return;
    }
    FAIL() << "no skirt";
}

TEST_F(QuveloContextTest, KneesDontComeThroughWhatLiesOnThem) {
    auto drive = engine::Resources::Load<engine::Clip>("figures/Vehicle_Idle_Q");
    // From the belly to just above the hem: cloth from side to side.
    const AvatarPicture lap{.width = 512, .height = 300, .middle = 0.335F, .metres = 0.10F};
    for (auto [flag, worn] : {std::pair(ClothesDress, "@DRS_01"), {ClothesTop, "@TOP_07"}}) {
        QuveloContext& avatar = Make([&](QuveloMetadata& made) { made.Set(flag, worn); });
        drive->Sample(*avatar.Renderer()->Object().Parent(), 0);
        world.Step();
        const engine::Image picture = lap.Take(avatar);
        // Skin on the green one, jeans below the brown one.
        const bool isDress = flag == ClothesDress;
        int through = 0;
        for (size_t i = 0; i < picture.pixels.size(); i += 4) {
            const uint8_t* pixel = &picture.pixels[i];
            // Skin is redder than the green dress, and jeans are bluer than the brown top. Each is
            // judged by a margin of 15, so shading of the cloth itself doesn't count.
            through += isDress ? pixel[0] > pixel[1] + 15 : pixel[2] > pixel[0] + 15;
        }
        EXPECT_EQ(through, 0) << worn;
        engine::DestroyNow(avatar.Object());
    }
}

TEST_F(QuveloContextTest, ClosedLashesLieOnTheCheek) {
    QuveloContext& avatar = Make();
    // Both eyes are shut, which moves the lashes down to the cheek. The step is needed before the
    // corners are read.
    avatar.ApplyFacialExpressions({{"eyeblinkleft", 1}, {"eyeblinkright", 1}});
    world.Step();
    engine::SkinnedModel& body = *avatar.Renderer();
    const auto corners = QuveloModifierContext::CornersOf(body);
    const auto& parts = body.mesh->Read().parts;
    float farthest = 0;
    // The third part of the body mesh has the lashes and the first one the skin; both are lists of
    // corner indices into the same positions.
    for (uint32_t lash : parts.at(2)) {
        // Beside the eye: farther off, it is a thorn on a face that is turned.
        if (std::abs(corners[lash].x) < 0.059F) continue;
        float nearest = 1;
        for (uint32_t skin : parts[0])
            nearest = std::min(nearest, glm::distance(corners[skin], corners[lash]));
        farthest = std::max(farthest, nearest);
    }
    // Above zero means that at least one lash corner passed the filter, so the upper limit is not
    // met by measuring nothing.
    EXPECT_GT(farthest, 0);
    EXPECT_LT(farthest, 0.0042F);
}

/// How many pixels are much darker than those beside them, on the pinafore's green skirt.
int SpecksIn(const engine::Image& picture) {
    int specks = 0;
    for (int y = 0; y < picture.height; ++y) {
        // Two columns are left out on either side because each pixel is compared with those two
        // steps away.
        for (int x = 2; x < picture.width - 2; ++x) {
            // The green value of a pixel that is greenish, or 0 for any other, such as skin or
            // background.
            auto green = [&](int way) {
                const uint8_t* pixel = &picture.pixels[size_t(y * picture.width + x + way) * 4];
                return pixel[1] > pixel[0] + 10 ? int(pixel[1]) : 0;
            };
            // A speck is dark green between two bright ones: 130, 80, 125 counts. A centre of 0
            // isn't green at all and doesn't, and neither does the edge of a broad fold, where one
            // side is dark as well.
            specks += green(-2) > 115 && green(2) > 115 && green(0) > 0 && green(0) < 100;
        }
    }
    return specks;
}

TEST_F(QuveloContextTest, NothingComesThroughTheSkirtOfWhoRunsFarAway) {
    auto run = engine::Resources::Load<engine::Clip>("figures/sprint");
    QuveloContext& avatar = Make([](QuveloMetadata& made) { made.Set(ClothesDress, "@DRS_01"); });
    // From the hips to just above the hem.
    const AvatarPicture skirt{.width = 160, .height = 40, .middle = 0.49F, .metres = 0.17F};
    for (float at : {0.35F, 0.82F, 0.86F, 0.90F}) {
        run->Sample(*avatar.Renderer()->Object().Parent(), run->length * at);
        world.Step();
        EXPECT_EQ(SpecksIn(skirt.Take(avatar)), 0) << at;
    }
}

TEST_F(QuveloContextTest, LongHairFallsBeforeTheShouldersOrBehindThem) {
    for (const char* name : {"quvelo/HAR_01", "quvelo/HAR_07"}) {
        auto hair = engine::Resources::Load<engine::Mesh>(name);
        ASSERT_TRUE(hair) << name;
        const auto& shape = hair->Read();
        // Stays 0 if no triangle reaches below 0.8, which then fails the lower limit further down.
        float longest = 0;
        for (const auto& part : shape.parts) {
            for (size_t i = 0; i + 2 < part.size(); i += 3) {
                const engine::Vector3& a = shape.positions[part[i]];
                const engine::Vector3& b = shape.positions[part[i + 1]];
                // One edge of each triangle stands for its size. Only those starting below 0.8,
                // where the hair passes the shoulders, are looked at; a lock stretched across them
                // would have edges far longer than its neighbours.
                if (a.y < 0.8F) longest = std::max(longest, glm::distance(a, b));
            }
        }
        // No lock is drawn out across a shoulder.
        EXPECT_GT(longest, 0.005F) << name;
        EXPECT_LT(longest, 0.060F) << name;
    }
}

/// How much lighter the lightest spot of a part of the picture is than the darkest one, from 0 to 255.
int ContrastIn(const engine::Image& picture, float left, float right, float low, float high) {
    int least = 255;
    int most = 0;
    // The bounds are shares of the picture, with rows counted from the bottom. Of 300 rows, 0.30
    // to 0.50 are rows 90 to 149; the upper bound itself is left out.
    for (int y = int(low * float(picture.height)); y < int(high * float(picture.height)); ++y) {
        for (int x = int(left * float(picture.width)); x < int(right * float(picture.width)); ++x) {
            const uint8_t* pixel = &picture.pixels[size_t(y * picture.width + x) * 4];
            // Brightness as the eye weighs it, in whole numbers: 200, 100, 50 gives (600 + 600 +
            // 50) / 10 = 125. The weights add up to 10, so the result stays within 0 to 255.
            int light = (pixel[0] * 3 + pixel[1] * 6 + pixel[2]) / 10;
            least = std::min(least, light);
            most = std::max(most, light);
        }
    }
    return most - least;
}

TEST_F(QuveloContextTest, EverySkinShowsItsFace) {
    for (const char* skin : {"F9DCC8", "C68642", "8D5524", "5C3824", "3B2318"}) {
        QuveloContext& avatar = Make([skin](QuveloMetadata& made) {
            made.SetColor(Skin, skin);
            // Brows in the colour of the skin can be seen only by their shading, which is the
            // least contrast a description can ask for.
            made.SetColor(Eyebrow, skin);
        });
        // With the eyes shut there is no white and no iris, so any contrast found at the eyes
        // comes from lids and lashes.
        avatar.ApplyFacialExpressions({{"eyeblinkleft", 1}, {"eyeblinkright", 1}});
        world.Step();
        const engine::Image face = AvatarPicture{.middle = 0.9F, .metres = 0.16F}.Take(avatar);
        EXPECT_GT(ContrastIn(face, 0.40F, 0.60F, 0.30F, 0.50F), 12) << skin << " has no nose";
        EXPECT_GT(ContrastIn(face, 0.15F, 0.40F, 0.50F, 0.72F), 24) << skin << " has no lids";
        // Even those of the skin's own colour.
        const int brow = ContrastIn(face, 0.12F, 0.35F, 0.87F, 0.95F);
        EXPECT_GT(brow, 30) << skin << " has no brows";
        // Also in a picture of the whole figure.
        const engine::Image all = AvatarPicture{.width = 300, .height = 300}.Take(avatar);
        // In the picture of the whole figure this is a patch of 9 x 12 pixels around one eye:
        // columns 136 to 144, rows 232 to 243.
        EXPECT_GT(ContrastIn(all, 0.455F, 0.485F, 0.775F, 0.815F), 65)
            << skin << " has no lids from afar";
        engine::DestroyNow(avatar.Object());
    }
}

TEST_F(QuveloContextTest, LooksLikeItsDescription) {
    engine::Screen::SetSize(900, 600);
    world.Step();
    Look(0.87F, 3, 11, {0.89F, 0.92F, 0.98F, 1});
    auto& sun = world.Create("Sun");
    sun.Add<engine::Light>();
    sun.LookAt({-0.4F, -0.7F, -1});
    struct Case {
        const char* skin;
        const char* hair;
        // Index into BlendShapes and the value to set there; the index has to be within the list.
        std::vector<std::pair<int, float>> shapes;
    };
    const Case cases[] = {{"F0A186", "675347FF", {}},
                          {"8D5A3C", "1E1A1AFF", {{2, 1}, {36, 1}}},
                          {"FAD7C0", "D9A441FF", {{3, 1}, {67, 1}}}};
    // The three stand side by side at -0.27, 0 and 0.27, so the middle one is straight before the
    // camera.
    float x = -0.27F;
    for (const Case& each : cases) {
        QuveloContext& avatar = Make([&each](QuveloMetadata& made) {
            made.Set(Hair, "@HAR_00");
            made.Set(ClothesShoes, "@SHO_00");
            made.SetColor(Skin, each.skin);
            made.SetColor(Hair, each.hair);
            for (const auto& [slot, value] : each.shapes)
                made.BlendShapes[size_t(slot)].value = value;
        });
        avatar.Object().SetPosition({x, 0, 0});
        avatar.ApplyFacialExpressions({{"mouthsmileleft", 0.6F}, {"mouthsmileright", 0.6F}});
        x += 0.27F;
    }
    world.Step();
    // The whole picture is held against a stored one. A wanted change of the look needs that file
    // renewed.
    engine::ExpectPicture(world.Picture(), "module/QUVELO/context/pictures/Avatars.png");
}

TEST_F(QuveloContextTest, OnlyWhoCriesHasTears) {
    engine::Screen::SetSize(300, 300);
    world.Step();
    // Brown: nothing but tears is blue.
    Look(0.89F, 1.5F, 8, {0.20F, 0.12F, 0.05F, 1});
    QuveloContext& avatar = Make([](QuveloMetadata& made) {
        made.SetColor(Eye, "6B4632");
        // Tears don't take its colour.
        made.Set(FaceHair, "@FACEHAIR_01");
        made.SetColor(FaceHair, "E8C07A");
    });
    // One avatar goes through all of them in this order. As cry is followed by five others, tears
    // must also disappear again.
    for (const char* name : {"smile", "laugh", "wink", "surprise", "sad", "cry", "angry", "kiss",
                             "tongue", "sleepy", "puff"}) {
        auto file = engine::Files::ReadText(
            engine::Resources::File("streaming/expressions/" + std::string(name) + ".json"));
        ASSERT_TRUE(file) << name;
        auto shapes = engine::Json::Parse(*file);
        ASSERT_TRUE(shapes) << name;
        std::vector<QuveloMetadata::BlendShapeItem> face;
        for (const auto& [shape, percent] : shapes->Members()) {
            // The files name shapes as the mesh does, while expressions use the short form in
            // lower case: "quvelo.eyeBlinkLeft" becomes "eyeblinkleft". A key shorter than the
            // prefix would make substr throw.
            std::string lower(shape.substr(std::string_view("quvelo.").size()));
            std::ranges::transform(lower, lower.begin(), [](char c) { return std::tolower(c); });
            // Files count in percent and expressions from 0 to 1, so 60 becomes 0.6.
            face.push_back({lower, percent.AsFloat() / 100});
        }
        avatar.ApplyFacialExpressions(face);
        world.Step();
        const engine::Image picture = world.Picture();
        int wet = 0;
        for (size_t i = 0; i < picture.pixels.size(); i += 4) {
            // Blue and green must both exceed red. 120, 135, 150 is a tear, with 30 and 15 more;
            // 200, 202, 205 is the white of an eye and isn't.
            const uint8_t* pixel = &picture.pixels[i];
            // The white of an eye is nearly gray.
            wet += pixel[2] > pixel[0] + 24 && pixel[1] > pixel[0] + 8;
        }
        if (std::string_view(name) == "cry") {
            EXPECT_GT(wet, 200) << name;
        } else {
            // A few stray pixels, as at the rim of an eye, are let pass; real tears cover more
            // than 200.
            EXPECT_LE(wet, 8) << name;
        }
    }
}

}  // namespace
