/*
 * Draws the backgrounds and decorations that stickers are put together from, saves them, and then
 * builds finished stickers out of them. The shape functions give a distance that is negative
 * inside, so std::min joins parts into one shape. Layers made of these shapes become pictures,
 * which are kept in a map by name so that the table of ready stickers can look them up again.
 * Poses and expressions are read back from the content folder, so they have to be there before
 * this runs.
 */
#include "tools/make-content/icons/AvatarStickers.h"

#include <array>

#include "engine/animation/Humanoid.h"
#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/graphics/Resize.h"
#include "module/QUVELO/wardrobe/QuveloSticker.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"

using engine::Color;
using engine::Image;
using engine::Vector2;
using namespace drawing;

namespace {

// --- Shapes

float Heart(Vector2 p) {
    // Folding x onto the right half lets one disc and one polygon draw both sides. The side leaves
    // the tip at (0, -0.62) and meets the disc at (0.641, 0.084), 0.38 from its middle and square
    // to its radius, so the outline has no kink.
    p = {std::abs(p.x), p.y + 0.12F};
    // The sides touch the round lobes.
    float sides = Polygon(p, {{0, -0.62F}, {0.641F, 0.084F}, {0.36F, 0.4F}, {-0.3F, 0.3F}}, 0);
    return std::min(Disc(p, {0.36F, 0.34F}, 0.38F), sides);
}
float Star(Vector2 p) { return StarAt(p, {0, -0.04F}, 0.95F); }
float Cloud(Vector2 p) {
    float puffs = std::min({Disc(p, {-0.42F, -0.12F}, 0.32F), Disc(p, {0.02F, 0.14F}, 0.42F),
                            Disc(p, {0.46F, -0.1F}, 0.34F)});
    return std::min(puffs, Box(p, {0.02F, -0.26F}, {0.62F, 0.18F}, 0.18F));
}
float Flower(Vector2 p) {
    constexpr float petal = 72;
    float turn = glm::degrees(std::atan2(p.x, p.y));
    // One petal at the top stands for all five, as the point is turned by whole steps of 72
    // degrees first. A point at 100 degrees gives round(1.39) = 1, so it is turned by one step.
    Vector2 q = Turned(p, -std::round(turn / petal) * petal);
    return Disc(q, {0, 0.46F}, 0.36F);
}
float FlowerMiddle(Vector2 p) { return Disc(p, {}, 0.26F); }
float Crown(Vector2 p) {
    return Polygon(p,
                   {{-0.6F, -0.45F},
                    {0.6F, -0.45F},
                    {0.74F, 0.4F},
                    {0.32F, 0.02F},
                    {0, 0.58F},
                    {-0.32F, 0.02F},
                    {-0.74F, 0.4F}},
                   0.07F);
}
float Note(Vector2 p) {
    float heads = std::min(Disc(p, {-0.42F, -0.52F}, 0.24F), Disc(p, {0.44F, -0.38F}, 0.24F));
    float stems = std::min(Line(p, {-0.24F, -0.5F}, {-0.24F, 0.5F}, 0.06F),
                           Line(p, {0.62F, -0.36F}, {0.62F, 0.64F}, 0.06F));
    return std::min({heads, stems, Line(p, {-0.24F, 0.46F}, {0.62F, 0.6F}, 0.12F)});
}
float Round(Vector2 p) { return Disc(p, {}, 0.96F); }

/// A white edge lifts them off whatever lies behind.
template <float (*Shape)(Vector2)>
float Edge(Vector2 p) {
    // Scaling the point up makes the shape smaller, and dividing the distance again keeps the 0.07
    // in units of the picture. A side 0.84 from the middle ends up at 0.75, and its white edge at
    // 0.82.
    return Shape(p * 1.12F) / 1.12F - 0.07F;
}
template <float (*Shape)(Vector2)>
float Inner(Vector2 p) {
    return Shape(p * 1.12F) / 1.12F;
}

Color Hex(const char* text) { return *Color::Parse(text); }

template <float (*Shape)(Vector2)>
std::array<Layer, 2> Edged(const char* top, const char* bottom) {
    // White comes first because later layers cover earlier ones.
    return {Layer{Edge<Shape>, Hex("#FFFFFF"), Hex("#FFFFFF")},
            Layer{Inner<Shape>, Hex(top), Hex(bottom)}};
}

constexpr int side = 512;

/// A disc of one colour with something small scattered over it.
Image Backdrop(const char* top, const char* bottom, float (*pattern)(Vector2)) {
    const Layer ground[] = {{Round, Hex(top), Hex(bottom)}};
    Image picture = Draw(side, ground);
    constexpr int small = 44;
    const Layer spot[] = {{pattern, Color{1, 1, 1, 0.55F}, Color{1, 1, 1, 0.55F}}};
    Image one = Draw(small, spot);
    constexpr int step = 92;
    for (int row = 0; row * step < side; ++row) {
        for (int column = 0; column * step < side; ++column) {
            // Odd rows move right by half a step, 46 pixels. Their last spot then starts at 506,
            // so the check against `side` keeps just 6 of its 44 columns and stops the rest from
            // running into the next row.
            int left = column * step + (row % 2) * step / 2;
            for (int y = 0; y < small && row * step + y < side; ++y) {
                for (int x = 0; x < small && left + x < side; ++x) {
                    auto* to = &picture.pixels[size_t(4 * ((row * step + y) * side + left + x))];
                    const auto* from = &one.pixels[size_t(4 * (y * small + x))];
                    // The spot counts only as far as the ground is there, so nothing shows outside
                    // the disc, and the ground's own alpha stays as it is. With a spot alpha of
                    // 140 on solid ground, white over a value of 100 gives 185.
                    int share = from[3] * to[3] / 255;
                    for (int part = 0; part < 3; ++part)
                        to[part] = uint8_t((from[part] * share + to[part] * (255 - share)) / 255);
                }
            }
        }
    }
    return picture;
}

// --- Ready ones

struct Ready {
    const char* name;
    const char* pose;
    const char* expression;
    // This and the decoration are keys of the map in MakeAvatarStickers. A name that is not in it
    // would quietly add an empty picture there instead of failing.
    const char* background;
    const char* decoration;
};
constexpr Ready ready[] = {
    {"hello", "wave", "smile", "mint", "star"},
    {"victory", "pose_victory", "wink", "sky", "crown"},
    {"love", "pose_nail", "kiss", "rose", "heart"},
    {"cheer", "cheer", "laugh", "sun", "note"},
    {"tired", "pose_relaxed", "sleepy", "sky", "cloud"},
};

// Neither the reading nor the parsing is checked, so the file must exist under Target() and hold
// valid JSON.
engine::Json ReadBack(const std::string& path) {
    auto bytes = engine::Files::Read(Target() / path);
    return *engine::Json::Parse(std::string(bytes->begin(), bytes->end()));
}

/// The background in the left half, two decorations in the right one.
Image Artwork(const Image& background, const Image& decoration) {
    Image artwork(2 * side, side);
    // Copies whole rows without blending or clipping, so a part has to fit where it is laid. Row 0
    // is the bottom one.
    auto lay = [&artwork](const Image& part, int left, int bottom) {
        for (int y = 0; y < part.height; ++y) {
            auto from = part.pixels.begin() + ptrdiff_t(4 * y * part.width);
            std::copy_n(from, 4 * part.width,
                        artwork.pixels.begin() + ptrdiff_t(4 * ((bottom + y) * 2 * side + left)));
        }
    };
    lay(background, 0, 0);
    // Since `lay` overwrites what is there, the decoration is put on white beforehand. At 128
    // pixels the upper one spans 862 to 990 across and 330 to 458 up, within the 1024 by 512
    // artwork.
    Image small = engine::Resize(OnWhite(decoration), 128, 128);
    lay(small, side + 350, 330);
    lay(small, side + 30, 60);
    return artwork;
}

}  // namespace

void MakeAvatarStickers() {
    const std::string home = "streaming/stickers/";
    std::map<std::string, Image> pictures;
    pictures["rose"] = Backdrop("#FFB3C4", "#FF7E9C", Heart);
    pictures["sky"] = Backdrop("#B9DFFF", "#7FB5F5", Cloud);
    pictures["mint"] = Backdrop("#BFF0DC", "#7FD6B4", Flower);
    pictures["sun"] = Backdrop("#FFE7A3", "#FFC25E", Star);
    pictures["heart"] = Draw(256, Edged<Heart>("#FF8A9E", "#FF4F74"));
    pictures["star"] = Draw(256, Edged<Star>("#FFE27A", "#FFB938"));
    pictures["cloud"] = Draw(256, Edged<Cloud>("#DCEBFF", "#A9C9F2"));
    pictures["crown"] = Draw(256, Edged<Crown>("#FFE27A", "#F5A623"));
    pictures["note"] = Draw(256, Edged<Note>("#B79BFF", "#8A63F0"));
    std::array<Layer, 2> petals = Edged<Flower>("#FFD1E0", "#FF9DBD");
    // The middle goes last to cover the gap that the petals leave around the centre, and it has no
    // white edge of its own.
    const Layer flower[] = {petals[0], petals[1], {FlowerMiddle, Hex("#FFD75E"), Hex("#FFC233")}};
    pictures["flower"] = Draw(256, flower);
    for (const auto& [name, picture] : pictures) SavePicture(home + name + ".png", picture);

    for (const Ready& each : ready) {
        Quvelo::QuveloSticker sticker;
        auto pose = engine::FromJson<engine::HumanPose>(
            ReadBack(std::string("streaming/poses/") + each.pose + ".json"));
        sticker.muscles = pose.muscles;
        sticker.bodyPosition = pose.bodyPosition;
        sticker.bodyRotation = pose.bodyRotation;
        sticker.blendShapes = Quvelo::QuveloMetadata::BlendShapeItem::ParseItems(
            ReadBack(std::string("streaming/expressions/") + each.expression + ".json").Write());
        // Names the same picture that was saved above under `home`, so the two paths must change
        // together.
        sticker.background = std::string("#stickers/") + each.background + ".png";
        std::vector<uint8_t> file = Quvelo::QuveloSticker::EncodeWithQVLSChunk(
            Artwork(pictures[each.background], pictures[each.decoration]),
            engine::ToJson(sticker).Write());
        Write(home + "ready_" + each.name + ".png", file);
    }
}
