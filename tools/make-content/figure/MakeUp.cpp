#include "tools/make-content/figure/MakeUp.h"

#include <cmath>
#include <functional>

#include "module/QUVELO.Assets/QuveloEye.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Field.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Face.h"
#include "tools/make-content/figure/Paint.h"

using engine::Vector2;
using engine::Vector3;
using field::Smooth;

namespace {

struct Shade {
    float light = 1;
    float alpha = 0;
};

/// A window on the face from the front, in metres.
void Draw(const std::string& name, Vector2 middle, Vector2 size,
          const std::function<Shade(Vector2)>& shadeAt) {
    engine::Image image(256, int(256 * size.y / size.x));
    uint8_t* pixel = image.pixels.data();
    for (int row = 0; row < image.height; ++row) {
        for (int column = 0; column < image.width; ++column, pixel += 4) {
            Vector2 share((float(column) + 0.5F) / float(image.width),
                          (float(row) + 0.5F) / float(image.height));
            Shade shade = shadeAt(middle + (share - 0.5F) * size);
            auto light = uint8_t(std::lround(255 * shade.light));
            pixel[0] = pixel[1] = pixel[2] = light;
            pixel[3] = uint8_t(std::lround(255 * std::clamp(shade.alpha, 0.0F, 1.0F)));
        }
    }
    SavePicture("quvelo/" + name + ".png", std::move(image));
}

/// How a brow runs, from its inner end to the temple.
struct BrowLine {
    float height;
    float arch;
    float thick;
};
/// Round at its inner end, where it begins softly, and thin at the temple; its hairs lean outwards.
Shade BrowAlong(Vector2 p, const BrowLine& brow) {
    constexpr float length = 0.0435F;
    Vector2 eye(EyeCenter(false));
    float t = (eye.x - p.x + 0.0185F) / length;
    if (t < 0 || t > 1) return {};
    float line = eye.y + brow.height + brow.arch * std::sin(t * 2.55F) - 0.0015F * t;
    float begin = std::max(1 - t / 0.22F, 0.0F);
    float half =
        brow.thick * std::sqrt(1 - begin * begin) * std::pow(1 - t, 0.55F) * (1 + 0.35F * t);
    float off = p.y - line;
    float hairs = 0.95F + 0.05F * std::sin((t * length + off * 0.8F) * 2600);
    float soft = 0.0008F + 0.0010F * Smooth(0.30F, 0, t);
    float edge = Smooth(soft, -soft * 0.7F, std::abs(off) - half);
    // Light from above: on skin of its own lightness one still sees both edges.
    const float light = glm::mix(0.58F, 1.0F, Smooth(-half, 0.7F * half, off));
    return {light, 0.94F * hairs * edge * (0.55F + 0.45F * Smooth(0, 0.30F, t))};
}
Shade Brow(Vector2 p) { return BrowAlong(p, {0.0395F, 0.0062F, 0.0029F}); }

Shade Lips(Vector2 p) {
    Vector2 mouth(MouthCenter());
    float x = (p.x - mouth.x) / 0.0170F;
    if (std::abs(x) >= 1) return {};
    float y = p.y - LipLineAt(p.x);
    float upper = 0.0042F * std::pow(1 - x * x, 0.75F) - 0.0010F * std::exp(-x * x * 40);
    float lower = -0.0052F * std::pow(1 - x * x, 0.8F);
    float alpha = 0.75F * Smooth(0.0009F, -0.0011F, std::max(y - upper, lower - y));
    // The lower lip catches the light; they are darker where they meet.
    float light = 1 - 0.13F * Smooth(-0.0005F, 0.0010F, y);
    return {light * (1 - 0.24F * Smooth(0.0030F, 0.0002F, std::abs(y))), alpha};
}

/// Along the upper lid, thicker towards the temple.
Shade Liner(Vector2 p) {
    Vector2 eye(EyeCenter(false));
    auto [x, upper, lower] = OpeningAt(eye.x - p.x);
    if (std::abs(x) > 1.06F) return {};
    float above = p.y - eye.y - upper;
    if (above < -0.004F) return {};
    float height = 0.0016F + 0.0010F * x;
    // Not in the corners, which stay when the eye closes.
    return {1, 0.75F * Smooth(height + 0.0008F, height - 0.0006F, above) *
                   Smooth(0.80F, 0.50F, std::abs(x))};
}

/// Straighter and fuller.
Shade FullBrow(Vector2 p) { return BrowAlong(p, {0.0415F, 0.0038F, 0.0038F}); }

/// Colour in the middle that fades outwards.
Shade SoftLips(Vector2 p) {
    Shade full = Lips(p);
    float x = (p.x - MouthCenter().x) / 0.0170F;
    return {full.light, full.alpha * Smooth(1.0F, 0.15F, std::abs(x))};
}

/// On the lid, stronger towards the temple.
Shade Shadow(Vector2 p) {
    Vector2 eye(EyeCenter(false));
    auto [x, upper, lower] = OpeningAt(eye.x - p.x);
    float above = p.y - eye.y - upper;
    if (std::abs(x) > 1.25F || above < -0.004F) return {};
    return {1, (0.40F + 0.20F * x) * Smooth(0.0120F, 0.0010F, above) *
                   Smooth(1.25F, 0.7F, std::abs(x))};
}

/// What lies on the whole skin's texture: how it looks at a point of the body.
void DrawOnSkin(const std::string& name, const engine::Geometry& skin,
                const std::function<Shade(Vector3)>& shadeAt, float front = 0.03F) {
    engine::Image image = Painted(skin, 512, [&](Vector3 p, Vector3) {
        Shade shade = p.z > front && p.y > 0.80F ? shadeAt(p) : Shade{};
        return engine::Color{shade.alpha, shade.light, 0, 1};
    });
    for (size_t i = 0; i < image.pixels.size(); i += 4) {
        image.pixels[i + 3] = image.pixels[i];
        std::fill_n(&image.pixels[i], 3, image.pixels[i + 1]);
    }
    // Teeth and tears aren't made up.
    ClearMouthPatches(image);
    SavePicture("quvelo/" + name + ".png", std::move(image));
}

Shade Cheeks(Vector3 p) {
    Vector3 eye = EyeCenter(p.x > 0);
    float out = (p.x > 0 ? 1.0F : -1.0F) * (p.x - eye.x);
    return {1, 0.34F * Smooth(1.1F, 0.0F,
                              glm::length(Vector2((out - 0.008F) / 0.030F,
                                                  (p.y - eye.y + 0.030F) / 0.016F)))};
}
/// Across the nose, from cheek to cheek.
Shade AcrossTheNose(Vector3 p) {
    return {
        1, 0.30F * Smooth(1.1F, 0.1F, glm::length(Vector2(p.x / 0.062F, (p.y - 0.894F) / 0.015F)))};
}
Shade Freckles(Vector3 p) {
    float all = 0;
    for (int i = 0; i < 26; ++i) {
        float x = 0.052F * std::sin(float(i) * 2.399F) * std::sqrt(float(i + 1) / 26);
        float y =
            0.893F + 0.009F * std::cos(float(i) * 2.399F) + 0.003F * std::sin(float(i) * 5.1F);
        float size = 0.0009F + 0.0004F * std::sin(float(i) * 1.3F);
        all = std::max(
            all, Smooth(size + 0.0005F, size - 0.0004F, glm::distance(Vector2(p), Vector2(x, y))));
    }
    return {1, 0.55F * all};
}

/// Where the darkest skin is drawn lighter than it is, so that what is dark on a face stands before something: brows
/// and lashes. Closed lids are light, with a dark line below them.
float GlowAt(Vector3 p) {
    // A little everywhere, so that hands and legs have a form from afar, too.
    constexpr float least = 0.20F;
    if (p.z < 0 || p.y < 0.80F) return least;
    const Vector3 eye = EyeCenter(p.x > 0);
    const auto [x, upper, lower] = OpeningAt((p.x > 0 ? 1.0F : -1.0F) * (p.x - eye.x));
    const float above = p.y - eye.y - upper;
    const float below = eye.y + lower - p.y;
    // Round, also when the lid is drawn down.
    const float lid = Smooth(-0.0010F, 0, above) *
                      Smooth(1.0F, 0.45F, glm::length(Vector2(x * x, above / 0.0160F)));
    const float edge = Smooth(-0.0010F, 0, below) *
                       Smooth(1.0F, 0.40F, glm::length(Vector2(x * x, below / 0.0060F)));
    // The face's front, most of all around the brows.
    const Vector2 bone(p.x / 0.0950F, (p.y - eye.y - 0.0420F) / 0.0420F);
    const float brow = Smooth(1.0F, 0.15F, glm::length(bone));
    const Vector2 front(p.x / 0.0800F, (p.y - 0.9050F) / 0.0750F);
    const float face = Smooth(1.0F, 0.2F, glm::length(front));
    return std::max({lid, 0.8F * edge, least + 0.40F * brow + 0.10F * face * (1 - brow)});
}
void MakeGlow(const engine::Geometry& skin) {
    engine::Image glow = Painted(skin, 512, [](Vector3 p, Vector3) {
        const float light = GlowAt(p);
        return engine::Color{light, light, light, 1};
    });
    ClearMouthPatches(glow);
    SavePicture("quvelo/QuveloBaseModel/glow.png", std::move(glow));
}

/// Where a beard grows: along the jaw up to the hair before the ears, the chin and over the lip. 1 in its middle.
float BeardAt(Vector3 p, float soft) {
    float x = std::abs(p.x);
    float line = 0.858F + 0.60F * std::max(x - 0.026F, 0.0F) + 0.050F * Smooth(0.040F, 0.018F, p.z);
    float jaw = Smooth(line + soft, line - soft, p.y) * Smooth(0.938F, 0.908F, p.y);
    // It ends before the ear, and below it fades out towards the neck.
    float behind = 0.006F + 0.30F * std::max(0.890F - p.y, 0.0F);
    jaw *= Smooth(behind - 0.010F, behind + 0.008F, p.z);
    // Over the lip it falls to both sides, into the beard.
    Vector2 over(x / 0.0300F, (p.y - 0.8630F + 8 * x * x) / 0.0062F);
    float lip = Smooth(1 + soft * 60, 1 - soft * 60, glm::length(over));
    Vector2 mouth(x / 0.0168F, (p.y - MouthCenter().y + 0.0006F) / 0.0053F);
    float free = Smooth(0.82F, 1.04F, glm::length(mouth));
    float ears = Smooth(0.092F, 0.086F, x);
    // Down to the neck, which begins higher below the ears.
    float neck = 0.811F + 0.70F * std::max(0.050F - p.z, 0.0F);
    return std::max(jaw, lip) * free * ears * Smooth(neck, neck + 0.012F, p.y);
}
/// Each hair of a beard is as long and light as it happens to be: lines would make rings.
float Wild(Vector3 p) {
    Vector3 spot = glm::floor(p / Vector3(0.0010F, 0.0026F, 0.0010F));
    float wild = std::sin(glm::dot(spot, Vector3(12.9898F, 78.233F, 37.719F))) * 43758.547F;
    return wild - std::floor(wild);
}
/// Short hairs lie in each other's shade, so a light beard is no powder on dark skin.
Shade Stubble(Vector3 p) { return {0.62F, (0.12F + 0.24F * Wild(p)) * BeardAt(p, 0.0085F)}; }
/// Towards its edge there are fewer hairs, not fainter ones.
Shade Beard(Vector3 p) {
    const float wild = Wild(p);
    const float dense = BeardAt(p, 0.0060F);
    return {0.83F + 0.17F * wild, 0.93F * Smooth(0.55F * wild, 0.45F + 0.55F * wild, dense)};
}

/// An eye's picture with colours of its own, and what its shader must know.
void MakeLens(const std::string& name, engine::Color dark, engine::Color bright) {
    engine::Image image = EyeTexture();
    const float from[] = {dark.r, dark.g, dark.b};
    const float to[] = {bright.r, bright.g, bright.b};
    for (size_t i = 0; i < image.pixels.size(); i += 4) {
        if (image.pixels[i + 3] == 0) continue;
        float light = float(image.pixels[i]) / 255;
        for (size_t k = 0; k < 3; ++k) {
            float color = light < 0.5F ? glm::mix(from[k] * 0.2F, from[k], light * 2)
                                       : glm::mix(from[k], to[k], light * 2 - 1);
            image.pixels[i + k] = uint8_t(std::clamp(color, 0.0F, 1.0F) * 255 + 0.5F);
        }
    }
    QuveloEye eye;
    eye.values = engine::Json::Object();
    eye.values.Set("_UseLens", 1);
    for (const char* color : {"_Color", "_IrisColorL", "_ScleraColor"}) {
        engine::Json white;
        for (const char* channel : {"r", "g", "b", "a"}) white.Set(channel, 1);
        eye.values.Set(color, std::move(white));
    }
    // Before the file's last part, which is 12 bytes long.
    std::vector<uint8_t> file = engine::EncodePng(image);
    std::vector<uint8_t> end(file.end() - 12, file.end());
    file.resize(file.size() - 12);
    eye.ToChunk().Write(file);
    file.insert(file.end(), end.begin(), end.end());
    Write("quvelo/" + name + ".png", std::span<const uint8_t>(file));
}

}  // namespace

void MakeMakeUp(const engine::Geometry& skin) {
    MakeGlow(skin);
    Draw("EYEBROW_00_2", {-0.040F, 0.963F}, {0.064F, 0.032F}, Brow);
    Draw("EYEBROW_01", {-0.040F, 0.963F}, {0.064F, 0.032F}, FullBrow);
    Draw("LIP_00", {0, 0.8513F}, {0.050F, 0.032F}, Lips);
    Draw("LIP_01", {0, 0.8513F}, {0.050F, 0.032F}, SoftLips);
    Draw("EYELINE_00", {-0.0375F, 0.921F}, {0.074F, 0.074F}, Liner);
    Draw("EYESHADOW_00", {-0.0375F, 0.921F}, {0.074F, 0.074F}, Shadow);
    DrawOnSkin("BLUSH_00", skin, Cheeks);
    DrawOnSkin("BLUSH_01", skin, AcrossTheNose);
    DrawOnSkin("FRECKLES_00", skin, Freckles);
    DrawOnSkin("FACEHAIR_00", skin, Stubble, -0.02F);
    DrawOnSkin("FACEHAIR_01", skin, Beard, -0.02F);
    MakeLens("LENS_00", {0.25F, 0.45F, 0.75F, 1}, {0.65F, 0.88F, 1, 1});
    MakeLens("LENS_01", {0.36F, 0.46F, 0.24F, 1}, {0.86F, 0.86F, 0.50F, 1});
    MakeLens("LENS_02", {0.46F, 0.36F, 0.62F, 1}, {0.90F, 0.78F, 0.98F, 1});
}
