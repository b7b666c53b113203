/*
 * Draws stickers and phone-shaped backgrounds from distance functions, which are below 0 inside a
 * shape and grow outwards. A sticker is a stack of layers, made by Cut from a shape, its paper
 * edge and details on top. A backdrop repeats one shape in staggered rows over a colour gradient.
 * Several shapes serve both, so changing Heart, Star, Cloud or Petals changes a background as
 * well. The layers of the heart are built once and used for the still sticker and for both sheets
 * of the beating one.
 */
#include "tools/make-content/stickers/Stickers.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"

using engine::Color;
using engine::Vector2;
using namespace drawing;

namespace {

// For literals that are known to parse, since the result is dereferenced at once.
Color Hex(const char* text) { return *Color::Parse(text); }

/// A white edge around the shape, as cut from paper.
template <float (*shape)(Vector2)>
float Paper(Vector2 p) {
    // Taking a constant from the distance moves the outline outwards by that much: the face with
    // radius 0.82 gets paper of radius 0.91.
    return shape(p) - 0.09F;
}
template <float (*shape)(Vector2)>
std::vector<Layer> Cut(const char* top, const char* bottom, std::vector<Layer> more = {}) {
    // The order is from back to front. The paper is larger than the shape and would hide it if it
    // came later; the details come last.
    std::vector<Layer> layers{{Paper<shape>, Hex("#FFFFFF"), Hex("#FFFFFF")},
                              {shape, Hex(top), Hex(bottom)}};
    layers.insert(layers.end(), more.begin(), more.end());
    return layers;
}

// --- Shapes

float Heart(Vector2 p) {
    // Folding the left half onto the right lets one disc make both lobes. The smallest of several
    // distances is their union. The polygon takes the unfolded point because its corners already
    // span both sides.
    Vector2 q(std::abs(p.x), p.y);
    return std::min(Disc(q, {0.33F, 0.2F}, 0.41F),
                    Polygon(p, {{-0.6F, 0}, {0, 0.4F}, {0.6F, 0}, {0, -0.64F}}, 0.06F));
}
// Not folded, so the gleam is on the left lobe only.
float HeartShine(Vector2 p) { return Arc(p, {-0.33F, 0.2F}, 0.26F, 100, 170, 0.045F); }
float Star(Vector2 p) { return StarAt(p, {0, -0.04F}, 0.88F); }
float Face(Vector2 p) { return Disc(p, {}, 0.82F); }
float Eyes(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    return Line(q, {0.28F, 0.1F}, {0.28F, 0.28F}, 0.09F);
}
// Degrees, with 270 straight down, so the arc hangs below its middle and its ends point up.
float Smile(Vector2 p) { return Arc(p, {0, -0.02F}, 0.44F, 205, 335, 0.07F); }
float Cheeks(Vector2 p) { return Disc({std::abs(p.x), p.y}, {0.56F, -0.06F}, 0.13F); }
float Sunglasses(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    // The larger of two distances is their intersection. Here it cuts the rounded box, which would
    // reach up to 0.28, flat at 0.2, where the bar runs across.
    float glass = std::max(Box(q, {0.41F, 0.02F}, {0.34F, 0.26F}, 0.16F), q.y - 0.2F);
    return std::min({glass, Line(p, {-0.82F, 0.2F}, {0.82F, 0.2F}, 0.07F)});
}
float GlassShine(Vector2 p) {
    // Written out twice rather than mirrored, so that both gleams lean the same way.
    return std::min(Line(p, {-0.56F, -0.06F}, {-0.42F, 0.1F}, 0.035F),
                    Line(p, {0.26F, -0.06F}, {0.40F, 0.1F}, 0.035F));
}
float Cloud(Vector2 p) {
    return std::min({Disc(p, {-0.42F, -0.1F}, 0.34F), Disc(p, {0.02F, 0.16F}, 0.46F),
                     Disc(p, {0.48F, -0.08F}, 0.32F),
                     Box(p, {0.02F, -0.26F}, {0.68F, 0.18F}, 0.17F)});
}
float Drops(Vector2 p) {
    return std::min({Line(p, {-0.4F, -0.62F}, {-0.46F, -0.78F}, 0.055F),
                     Line(p, {0.02F, -0.62F}, {-0.04F, -0.78F}, 0.055F),
                     Line(p, {0.44F, -0.62F}, {0.38F, -0.78F}, 0.055F)});
}
float Speech(Vector2 p) {
    return std::min(Box(p, {0, 0.12F}, {0.84F, 0.54F}, 0.32F),
                    Polygon(p, {{-0.44F, -0.3F}, {-0.5F, -0.76F}, {-0.06F, -0.36F}}, 0.05F));
}
float Exclamation(Vector2 p) {
    return std::min({Line(p, {-0.2F, 0.42F}, {-0.2F, 0.06F}, 0.09F), Disc(p, {-0.2F, -0.16F}, 0.1F),
                     Line(p, {0.2F, 0.42F}, {0.2F, 0.06F}, 0.09F), Disc(p, {0.2F, -0.16F}, 0.1F)});
}
float Crown(Vector2 p) {
    return std::min(Polygon(p,
                            {{-0.66F, -0.4F},
                             {-0.74F, 0.36F},
                             {-0.34F, 0},
                             {0, 0.54F},
                             {0.34F, 0},
                             {0.74F, 0.36F},
                             {0.66F, -0.4F}},
                            0.06F),
                    Disc(p, {0, 0.6F}, 0.1F));
}
float Jewels(Vector2 p) {
    return std::min(Disc(p, {0, -0.2F}, 0.1F), Disc({std::abs(p.x), p.y}, {0.38F, -0.22F}, 0.08F));
}
// The second disc bites off the upper right and leaves a crescent. The namespace must be named,
// because the Cut for layers above hides the one for distances.
float Moon(Vector2 p) { return drawing::Cut(Disc(p, {}, 0.78F), Disc(p, {0.36F, 0.2F}, 0.66F)); }
float Petals(Vector2 p) {
    // Starts at a distance that counts as outside; a petal replaces it where it is nearer.
    float nearest = 1;
    for (int i = 0; i < 6; ++i)
        nearest = std::min(nearest, Disc(Turned(p, float(i) * 60), {0, 0.5F}, 0.31F));
    return nearest;
}
float Pollen(Vector2 p) { return Disc(p, {}, 0.27F); }
float Bolt(Vector2 p) {
    return Polygon(p,
                   {{0.14F, 0.78F},
                    {-0.46F, -0.08F},
                    {-0.06F, -0.08F},
                    {-0.16F, -0.78F},
                    {0.46F, 0.14F},
                    {0.06F, 0.14F}},
                   0.05F);
}

struct Sticker {
    const char* name;
    std::vector<Layer> layers;
};

/// So large that it fills a third of the picture's width.
constexpr int stickerSide = 320;

/// It beats twice, in as many rows as columns.
engine::Image BeatingHeart(const std::vector<Layer>& layers, int tiles) {
    // Pixels for one frame. Four tiles give a sheet of 1024 pixels with 16 frames, two tiles one
    // of 512 with 4.
    constexpr int side = 256;
    engine::Image sheet(side * tiles, side * tiles);
    for (int frame = 0; frame < tiles * tiles; ++frame) {
        // Runs from 0 to just below 1 within twice as many frames as there are columns. Sixteen
        // frames therefore hold two beats of eight, and four frames hold a single beat.
        float phase = float(frame % (tiles * 2)) / float(tiles * 2);
        // A swing that dies away: 0 at the start, about 0.53 at phase 0.125, then slightly below 0
        // at 0.25.
        float beat = std::exp(-phase * 5) * std::sin(phase * 14);
        // Rounded down to an even number, so that the margins are equal and the heart does not
        // jitter. Phase 0 gives 209, made 208; phase 0.125 gives 231, made 230. The beat stays
        // below 1, so the heart always fits its tile.
        int size = int(float(side) * (0.82F + 0.16F * beat)) / 2 * 2;
        engine::Image heart = Draw(size, layers);
        int left = frame % tiles * side + (side - size) / 2;
        // Frames are counted from the top row down, but rows of pixels from the bottom up. With
        // four tiles, frame 0 starts at row 3 * 256 + 24 = 792.
        int bottom = (tiles - 1 - frame / tiles) * side + (side - size) / 2;
        for (int y = 0; y < size; ++y) {
            // Copies a row at a time, four bytes to a pixel. Tiles do not overlap, so nothing
            // needs blending.
            std::copy_n(&heart.pixels[size_t(y * size) * 4], size_t(size) * 4,
                        &sheet.pixels[size_t((bottom + y) * side * tiles + left) * 4]);
        }
    }
    return sheet;
}

// --- Backgrounds

struct Backdrop {
    const char* name;
    Color top;
    Color bottom;
    /// Lies on it in rows; below 0 inside.
    float (*shape)(Vector2 p);
    // How far the shape is lightened towards white: 0 leaves the gradient as it is, 1 would be
    // pure white.
    float strength;
};

float Dot(Vector2 p) { return Disc(p, {}, 0.42F); }
// Outside everywhere, for a backdrop that is only a gradient.
float Nothing(Vector2) { return 1; }

engine::Image Draw(const Backdrop& backdrop) {
    constexpr int width = 540;
    constexpr int height = 960;
    constexpr float tile = 90;
    engine::Image image(width, height);
    for (int y = 0; y < height; ++y) {
        // Row 0 is the bottom; dividing by the height less one lets the last row reach the top
        // colour exactly.
        float share = float(y) / float(height - 1);
        auto mix = [share](float bottom, float top) { return bottom + (top - bottom) * share; };
        for (int x = 0; x < width; ++x) {
            float row = std::floor(float(y) / tile);
            // Counted in tiles. Odd rows are shifted by half a tile, so that the shapes stand in
            // the gaps of the row below.
            Vector2 at(float(x) / tile + (int(row) % 2 == 0 ? 0 : 0.5F), float(y) / tile);
            // The fraction within the tile, stretched from 0..1 to -1..1, as the shapes expect.
            // Pixel (45, 45) lands on the middle, (0, 0).
            Vector2 p = (at - glm::floor(at)) * 2.0F - 1.0F;
            // Half a tile is one unit of distance, so the product is in pixels. This gives an edge
            // one pixel wide: half covered on the outline, fully half a pixel inside.
            float light =
                std::clamp(0.5F - backdrop.shape(p) * tile / 2, 0.0F, 1.0F) * backdrop.strength;
            uint8_t* pixel = &image.pixels[size_t(y * width + x) * 4];
            const float color[] = {mix(backdrop.bottom.r, backdrop.top.r),
                                   mix(backdrop.bottom.g, backdrop.top.g),
                                   mix(backdrop.bottom.b, backdrop.top.b)};
            // Moves each channel towards white and rounds: 0.6 with a light of 0.5 becomes 0.8,
            // stored as 204.
            for (int i = 0; i < 3; ++i)
                pixel[i] = uint8_t((color[i] + (1 - color[i]) * light) * 255 + 0.5F);
            pixel[3] = 255;
        }
    }
    return image;
}

}  // namespace

void MakeStickers() {
    Color white = Hex("#FFFFFF");
    Color dark = Hex("#3A2A3E");
    std::vector<Layer> heart =
        Cut<Heart>("#FF8A9E", "#F2385F", {{HeartShine, Hex("#FFFFFFCC"), Hex("#FFFFFFCC")}});
    const Sticker stickers[] = {
        {"HEART", heart},
        {"STAR", Cut<Star>("#FFE36E", "#FFB52E")},
        {"SMILE", Cut<Face>("#FFE27A", "#FFC23C",
                            {{Cheeks, Hex("#FF8A7A99"), Hex("#FF8A7A99")},
                             {Eyes, dark, dark},
                             {Smile, dark, dark}})},
        {"SUNGLASSES", Cut<Sunglasses>("#3B3F58", "#1B1D2B", {{GlassShine, white, white}})},
        {"CLOUD", Cut<Cloud>("#DDF1FF", "#9CCBF2", {{Drops, Hex("#5AA9E6"), Hex("#5AA9E6")}})},
        {"WOW", Cut<Speech>("#FF7A9A", "#F4537A", {{Exclamation, white, white}})},
        {"CROWN", Cut<Crown>("#FFE08A", "#F2A93B", {{Jewels, Hex("#F4537A"), Hex("#7B61FF")}})},
        {"MOON", Cut<Moon>("#FFF1B8", "#F7CF5E")},
        {"FLOWER", Cut<Petals>("#FFFFFF", "#F3D4FF", {{Pollen, Hex("#FFD34E"), Hex("#F2A93B")}})},
        {"BOLT", Cut<Bolt>("#FFE95C", "#FF9F2E")},
    };
    for (const Sticker& sticker : stickers) {
        SavePicture(std::string("editor/stickers/") + sticker.name + ".png",
                    OnWhite(drawing::Draw(stickerSide, sticker.layers)));
    }
    SavePicture("editor/stickers/HEARTBEAT.png", OnWhite(BeatingHeart(heart, 4)));
    // The same heart with four frames, one beat, on a quarter of the area.
    SavePicture("editor/stickers/HEARTBEAT_SMALL.png", OnWhite(BeatingHeart(heart, 2)));

    const Backdrop backdrops[] = {
        {"SUNSET", Hex("#6B5BD6"), Hex("#FFB27A"), Nothing, 0},
        {"SKY", Hex("#5EB6F2"), Hex("#E4F6FF"), Cloud, 0.55F},
        {"HEARTS", Hex("#FF9DB5"), Hex("#FFD3DC"), Heart, 0.4F},
        {"STARS", Hex("#232a63"), Hex("#6a4ea8"), Star, 0.25F},
        {"DOTS", Hex("#8ED8C8"), Hex("#C9F0E4"), Dot, 0.45F},
        {"FLOWERS", Hex("#F7CE68"), Hex("#FBE6B3"), Petals, 0.5F},
    };
    for (const Backdrop& backdrop : backdrops) {
        SavePicture(std::string("editor/backgrounds/") + backdrop.name + ".png", Draw(backdrop));
    }
}
