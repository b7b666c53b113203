/*
 * Checks the skin mixer by reading single pixels back from its targets. The fixture loads the body
 * model once per test and fills the description with plain one-coloured textures, so the expected
 * values can be worked out by hand. Make-up is compared with a mix made before it was put on; the
 * body mask is looked at in the middle of one triangle.
 */
#include "module/QUVELO/wardrobe/QuveloTextureCustomizer.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"

namespace {

using namespace Quvelo;
using engine::Image;
using engine::Vector2;
using enum QuveloPropertyFlag;

struct QuveloTextureCustomizerTest : testing::Test {
    QuveloTextureCustomizerTest() {
        auto loading = QuveloBaseModel::Load();
        EXPECT_TRUE(world.RunUntil([&] { return loading.Ready(); }));
        model = *loading.Get();
    }
    void Load(QuveloPropertyFlag flag, engine::Color32 color, std::optional<engine::Rect> rect) {
        Image plain(4, 4);
        for (size_t i = 0; i < plain.pixels.size(); i += 4) {
            // Four bytes a pixel, in the order red, green, blue, alpha, which is why Red() reads
            // the first.
            std::memcpy(&plain.pixels[i], &color, 4);
        }
        description.loadedAssets[flag] = {.asset = engine::Make<engine::Texture>(plain),
                                          .rect = rect};
    }
    static int Red(const Image& image, Vector2 uv) {
        // Row 0 is the bottom one, and both coordinates must stay below 1. In a picture of 256,
        // {0.5, 0.375} is column 128 of row 96.
        auto x = size_t(uv.x * float(image.width));
        auto y = size_t(uv.y * float(image.height));
        return image.pixels[(y * size_t(image.width) + x) * 4];
    }

    engine::TestWorld world;
    const QuveloBaseModel* model = nullptr;
    QuveloMetadata description;
};

TEST_F(QuveloTextureCustomizerTest, LaysMakeUpWhereItBelongs) {
    QuveloTextureCustomizer customizer(*model, 256);
    customizer.Update(description);
    Image before = customizer.MixedTexture()->Read();
    // Counted from the top this spans 0.5 to 0.75, which is 0.25 to 0.5 from the bottom: 0.375
    // lies inside and 0.6 above it.
    constexpr engine::Rect rect{0.25F, 0.5F, 0.5F, 0.25F};
    constexpr Vector2 inside{0.5F, 0.375F};
    constexpr Vector2 above{0.5F, 0.6F};

    Load(Blusher, {128, 128, 128, 255}, rect);
    description.SetColor(Blusher, "FFFFFFFF");
    customizer.Update(description);
    Image after = customizer.MixedTexture()->Read();
    // Multiplying by a grey of 128 about halves the skin: 200 becomes 100. The 2 allows for
    // rounding.
    EXPECT_NEAR(Red(after, inside), Red(before, inside) * 128 / 255, 2);
    EXPECT_EQ(Red(after, above), Red(before, above));

    Load(FaceHair, {0, 0, 0, 255}, std::nullopt);
    // The texture is black, and 80 is about half of FF, so half of the skin shows through. It is
    // measured above the blusher, which has darkened the rest.
    description.SetColor(FaceHair, "FFFFFF80");
    customizer.Update(description);
    EXPECT_NEAR(Red(customizer.MixedTexture()->Read(), above), Red(before, above) / 2, 2);
}

TEST_F(QuveloTextureCustomizerTest, HalfTransparentMakeUpHasNoDarkRim) {
    const engine::Geometry& lips = model->lipsLayout->Read();
    // Where the middle of a lips' picture comes to lie.
    size_t middle = 0;
    for (size_t i = 0; i < lips.uv.size(); ++i) {
        if (glm::distance(lips.uv[i], Vector2(0.5F)) <
            glm::distance(lips.uv[middle], Vector2(0.5F)))
            middle = i;
    }
    // The layout's positions run from -1 to 1: 0.2 becomes 0.6.
    Vector2 uv = Vector2(lips.positions[middle]) * 0.5F + 0.5F;
    QuveloTextureCustomizer customizer(*model, 512);
    description.SetColor(Lips, "FFFFFFFF");
    customizer.Update(description);
    int before = Red(customizer.MixedTexture()->Read(), uv);
    // Just short of the whole, so that DrawProperty() has to place the picture in a target of its
    // own first.
    Load(Lips, {255, 255, 255, 128}, engine::Rect{0, 0, 1, 0.999F});
    customizer.Update(description);
    // White at half strength over 200 gives about 227. Applying the alpha twice would give about
    // 164.
    EXPECT_NEAR(Red(customizer.MixedTexture()->Read(), uv), (before + 255) / 2, 3);
}

TEST_F(QuveloTextureCustomizerTest, MasksOnlyTrianglesThatAreAllHidden) {
    QuveloTextureCustomizer customizer(*model, 512);
    const engine::Geometry& body = model->mesh->Read();
    std::vector<bool> hidden(body.positions.size());
    customizer.UpdateBodyMaskTexture(hidden);
    EXPECT_FALSE(customizer.BodyMaskTexture());
    const auto& part = body.parts[0];
    auto size = [&](size_t i) {
        // Twice the triangle's area in the texture, by the cross product. The largest one is taken
        // so that its middle lies well away from the edges.
        Vector2 a = body.uv[part[i + 1]] - body.uv[part[i]];
        Vector2 b = body.uv[part[i + 2]] - body.uv[part[i]];
        return std::abs(a.x * b.y - a.y * b.x);
    };
    size_t largest = 0;
    for (size_t i = 0; i < part.size(); i += 3) {
        if (size(i) > size(largest)) largest = i;
    }
    const uint32_t* corners = &part[largest];
    Vector2 middle = (body.uv[corners[0]] + body.uv[corners[1]] + body.uv[corners[2]]) / 3.0F;
    hidden[corners[0]] = hidden[corners[1]] = hidden[corners[2]] = true;
    customizer.UpdateBodyMaskTexture(hidden);
    ASSERT_TRUE(customizer.BodyMaskTexture());
    EXPECT_EQ(customizer.BodyMaskTexture()->Width(), 256);
    EXPECT_EQ(Red(customizer.BodyMaskTexture()->Read(), middle), 0);
    // One visible corner brings the whole triangle back, in the same target.
    hidden[corners[2]] = false;
    customizer.UpdateBodyMaskTexture(hidden);
    EXPECT_EQ(Red(customizer.BodyMaskTexture()->Read(), middle), 255);
}

}  // namespace
