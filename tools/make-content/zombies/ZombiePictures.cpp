/*
 * Draws the flat pictures of the zombie game and saves them as PNG files under minigame/UI. A
 * shape is a function from a point to a distance that is negative inside, with y upwards and the
 * picture reaching from about -1 to 1; min unites shapes and max cuts one by another. A Layer
 * joins such a shape with two colours, and layers are painted in order, so later ones cover
 * earlier ones. MakeZombiePictures runs it all, and only the zombie's view is filled pixel by
 * pixel instead.
 */
#include "tools/make-content/zombies/ZombiePictures.h"

#include <string>
#include <vector>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"

using engine::Color;
using namespace drawing;

namespace {

// The text must be one that Parse accepts, as the result is taken without asking whether there is
// one.
Color Hex(const char* text) { return *Color::Parse(text); }

void Save(const std::string& path, int side, const std::vector<Layer>& layers) {
    SavePicture("minigame/UI/" + path + ".png", Draw(side, layers));
}

// --- Things that help ------------------------------------------------------------------------------

float Heart(Vector2 p) {
    // Mirrored at x = 0, so one lobe and half of the point make the whole heart. The polygon
    // begins at x = -0.1, past the mirror line, so the halves overlap and leave no seam.
    Vector2 q(std::abs(p.x), p.y);
    return std::min(Disc(q, {0.25F, 0.16F}, 0.29F),
                    Polygon(q, {{-0.1F, 0.2F}, {0.5F, 0.06F}, {0, -0.5F}}, 0.03F));
}
float Bolt(Vector2 p) {
    return Polygon(p,
                   {{0.16F, 0.62F},
                    {-0.36F, -0.06F},
                    {-0.04F, -0.04F},
                    {-0.16F, -0.62F},
                    {0.36F, 0.08F},
                    {0.04F, 0.06F}},
                   0.05F);
}
float Ghost(Vector2 p) {
    float body = std::min(Disc(p, {0, 0.12F}, 0.42F), Box(p, {0, -0.2F}, {0.42F, 0.34F}, 0.02F));
    // Cuts the body along a wave for the hem: at x = 0 only what is above -0.34 stays, at x = 0.21
    // the hem hangs down to about -0.54.
    return std::max(body, -0.44F + 0.1F * std::cos(p.x * 15) - p.y);
}
// Squeezing y before the test stretches the eye: a radius of 0.075 becomes 0.1 in height, and the
// centre moves from 0.1 to 0.13.
float GhostEyes(Vector2 p) { return Disc({std::abs(p.x), p.y * 0.75F}, {0.15F, 0.1F}, 0.075F); }
float Star(Vector2 p) { return StarAt(p, {0, -0.02F}, 0.68F); }
float Fence(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    float posts =
        std::min(Box(q, {0.32F, 0}, {0.07F, 0.5F}, 0.05F), Box(q, {0, 0}, {0.07F, 0.5F}, 0.05F));
    return std::min({posts, Box(p, {0, 0.2F}, {0.54F, 0.075F}, 0.05F),
                     Box(p, {0, -0.2F}, {0.54F, 0.075F}, 0.05F)});
}
float Cloud(Vector2 p) {
    return std::min({Disc(p, {-0.26F, -0.06F}, 0.24F), Disc(p, {0.04F, 0.12F}, 0.32F),
                     Disc(p, {0.32F, -0.06F}, 0.22F),
                     Box(p, {0.03F, -0.17F}, {0.5F, 0.13F}, 0.13F)});
}
float Drop(Vector2 p) {
    return std::min(Disc(p, {0, -0.16F}, 0.34F),
                    Polygon(p, {{0, 0.52F}, {-0.25F, -0.02F}, {0.25F, -0.02F}}, 0.04F));
}

float Plate(Vector2 p) { return Disc(p, {0, 0}, 0.95F); }
float Shine(Vector2 p) { return Ring(p, {0, 0}, 0.86F, 0.05F); }
float Glow(Vector2 p) { return Ring(p, {0, 0}, 0.9F, 0.07F); }

// Colours stay text because Hex works at run time, while the table of these is constexpr. The name
// becomes part of three file names.
struct Help {
    const char* name;
    float (*shape)(Vector2 p);
    const char* light;
    const char* dark;
};
constexpr Help helps[] = {
    {"heal", Heart, "#FF9AB8", "#F25C85"},    {"speed", Bolt, "#7CCBFF", "#3F8FE0"},
    {"cloak", Ghost, "#C9B4FF", "#8A5CF0"},   {"star", Star, "#FFD970", "#FF9A4A"},
    {"barrier", Fence, "#E8B184", "#B9764C"}, {"fog", Cloud, "#A9B4D9", "#6C78AE"},
    {"slow", Drop, "#B5EC86", "#5FB04A"}};

// --- Faces -----------------------------------------------------------------------------------------

float Head(Vector2 p) { return Disc(p, {0, 0}, 0.88F); }
float Eyes(Vector2 p) { return Disc({std::abs(p.x), p.y * 0.8F}, {0.32F, 0.16F}, 0.11F); }
float Smile(Vector2 p) { return Arc(p, {0, 0.02F}, 0.46F, 210, 330, 0.06F); }
// Half a disc, open at the top: the cut keeps only what lies below y = -0.1.
float Laugh(Vector2 p) { return std::max(Disc(p, {0, -0.06F}, 0.5F), p.y + 0.1F); }
float HappyEyes(Vector2 p) {
    return Arc({std::abs(p.x), p.y}, {0.34F, 0.16F}, 0.16F, 20, 160, 0.055F);
}
// The top of a circle whose centre is far below, so the mouth bends down at its ends; Smile takes
// the bottom of its circle instead.
float Sad(Vector2 p) { return Arc(p, {0, -0.72F}, 0.42F, 50, 130, 0.06F); }
float Tear(Vector2 p) { return Disc({p.x, p.y * 0.75F}, {0.4F, -0.12F}, 0.11F); }
// The inner ends are lower than the outer ones, 0.34 against 0.52, which makes the face look
// angry.
float Brows(Vector2 p) { return Line({std::abs(p.x), p.y}, {0.14F, 0.34F}, {0.5F, 0.52F}, 0.055F); }
float Round(Vector2 p) { return Disc({p.x, p.y * 0.8F}, {0, -0.3F}, 0.18F); }
float WideEyes(Vector2 p) { return Disc({std::abs(p.x), p.y}, {0.34F, 0.2F}, 0.2F); }
// Shares its centres with WideEyes, so move both together, and paint this one later or the white
// covers it.
float Pupils(Vector2 p) { return Disc({std::abs(p.x), p.y}, {0.34F, 0.2F}, 0.08F); }
float HeartEyes(Vector2 p) {
    // Multiplying the point by 2.2 shrinks the heart by as much; dividing the result brings the
    // distance back to the picture's scale, so that edges stay as sharp as elsewhere.
    return Heart((Vector2(std::abs(p.x), p.y) - Vector2(0.36F, 0.2F)) * 2.2F) / 2.2F;
}
float Glasses(Vector2 p) {
    return std::min(Box({std::abs(p.x), p.y}, {0.36F, 0.18F}, {0.26F, 0.16F}, 0.08F),
                    Box(p, {0, 0.28F}, {0.7F, 0.04F}, 0.03F));
}
float Tongue(Vector2 p) {
    // The straight cut at y = -0.24 lets the tongue hang from the mouth line of Flat, which runs
    // at -0.26.
    return std::max(Box(p, {0.06F, -0.42F}, {0.15F, 0.2F}, 0.14F), p.y + 0.24F);
}
float Flat(Vector2 p) { return Line(p, {-0.3F, -0.26F}, {0.3F, -0.26F}, 0.055F); }
float Teeth(Vector2 p) {
    // Cuts a gap 0.06 wide at every multiple of 0.2, such as x = 0 and x = 0.2. The box is a
    // little smaller than that of Mouth, which shows through the gaps and around the teeth.
    return std::max(Box(p, {0, -0.32F}, {0.4F, 0.16F}, 0.06F),
                    0.03F - std::abs(std::remainder(p.x, 0.2F)));
}
float Mouth(Vector2 p) { return Box(p, {0, -0.32F}, {0.42F, 0.18F}, 0.08F); }
float Hair(Vector2 p) {
    // Slightly wider than Head, 0.9 against 0.88, so no skin shows above the hair. The fringe is a
    // wave between y = 0.34 and 0.5.
    return std::max(Disc(p, {0, 0.02F}, 0.9F), 0.42F + 0.08F * std::cos(p.x * 14) - p.y);
}

const Color ink = Hex("#4A3358");
const Color white = Hex("#FFFFFF");

// The same colour twice gives an even fill.
Layer Inked(float (*shape)(Vector2 p)) { return {shape, ink, ink}; }

void SaveFaces() {
    const Layer yellow{Head, Hex("#FFE588"), Hex("#FFBE4D")};
    const Layer red{Head, Hex("#FF9C7A"), Hex("#F2604F")};
    const Layer blue{Head, Hex("#B8DCFF"), Hex("#7FA8EE")};
    const Color rose = Hex("#FF5C86");
    const std::vector<Layer> faces[] = {
        {yellow, Inked(Eyes), Inked(Smile)},
        {yellow, Inked(HappyEyes), Inked(Laugh)},
        {yellow, {HeartEyes, rose, rose}, Inked(Smile)},
        {yellow, Inked(Glasses), Inked(Smile)},
        {yellow, Inked(HappyEyes), Inked(Flat), {Tongue, rose, rose}},
        {blue, {WideEyes, white, white}, Inked(Pupils), Inked(Round)},
        {yellow, Inked(Eyes), Inked(Sad), {Tear, Hex("#7CCBFF"), Hex("#3F8FE0")}},
        {red, Inked(Eyes), Inked(Brows), Inked(Sad)}};
    // The place in the list is the file name, from Emoji/0 for the smile to Emoji/7 for the angry
    // red face. A face put in between renames all after it.
    for (size_t i = 0; i < std::size(faces); ++i) Save("Emoji/" + std::to_string(i), 128, faces[i]);
    // Both sides.
    const Layer green{Head, Hex("#B5EC86"), Hex("#6BB05A")};
    const Layer skin{Head, Hex("#FFE3CC"), Hex("#FFC4A3")};
    // Mouth has to come before Teeth, and WideEyes before Pupils, since each pair overlaps.
    Save("MainUI/zombie", 256,
         {green,
          {Hair, Hex("#4F7A52"), Hex("#3B5E4A")},
          {WideEyes, white, Hex("#F2F0C0")},
          {Pupils, Hex("#D9485C"), Hex("#D9485C")},
          Inked(Mouth),
          {Teeth, white, white}});
    Save("MainUI/human", 256,
         {skin, {Hair, Hex("#9A6248"), Hex("#7D4B38")}, Inked(Eyes), Inked(Smile)});
}

// --- How it ended, tips and the zombie's view --------------------------------------------------------

float Cup(Vector2 p) {
    float bowl = Box(p, {0, 0.2F}, {0.42F, 0.42F}, 0.2F);
    float ears = Ring({std::abs(p.x), p.y}, {0.44F, 0.3F}, 0.17F, 0.06F);
    return std::min({bowl, ears, Box(p, {0, -0.34F}, {0.09F, 0.2F}, 0.04F),
                     Box(p, {0, -0.58F}, {0.34F, 0.1F}, 0.06F)});
}
float CupStar(Vector2 p) { return StarAt(p, {0, 0.22F}, 0.3F); }
float Skull(Vector2 p) {
    return std::min(Disc(p, {0, 0.14F}, 0.56F), Box(p, {0, -0.42F}, {0.3F, 0.2F}, 0.1F));
}
float SkullHoles(Vector2 p) {
    // Mirrored as well, so this one stroke makes the two gaps between the teeth.
    float teeth = Line({std::abs(p.x), p.y}, {0.1F, -0.44F}, {0.1F, -0.6F}, 0.03F);
    return std::min({Disc({std::abs(p.x), p.y}, {0.24F, 0.08F}, 0.16F),
                     Polygon(p, {{0, -0.08F}, {-0.06F, -0.2F}, {0.06F, -0.2F}}, 0.03F), teeth});
}
float Runner(Vector2 p) {
    return std::min({Disc(p, {0.16F, 0.58F}, 0.17F),
                     Line(p, {0.08F, 0.28F}, {-0.06F, -0.1F}, 0.13F),
                     Path(p, {{-0.06F, -0.14F}, {0.2F, -0.36F}, {0.08F, -0.7F}}, 0.09F),
                     Path(p, {{-0.08F, -0.12F}, {-0.26F, -0.44F}, {-0.62F, -0.4F}}, 0.09F),
                     Path(p, {{0.1F, 0.26F}, {0.36F, 0.06F}, {0.56F, 0.24F}}, 0.075F),
                     Path(p, {{0.06F, 0.26F}, {-0.28F, 0.24F}, {-0.36F, -0.02F}}, 0.075F)});
}
float Wind(Vector2 p) {
    // Strokes left of the runner, who leans and reaches to the right, so they trail behind.
    return std::min({Line(p, {-0.86F, 0.46F}, {-0.46F, 0.46F}, 0.04F),
                     Line(p, {-0.94F, 0.16F}, {-0.6F, 0.16F}, 0.04F),
                     Line(p, {-0.88F, -0.14F}, {-0.62F, -0.14F}, 0.04F)});
}
float Gift(Vector2 p) {
    return std::min(Box(p, {0, -0.24F}, {0.5F, 0.4F}, 0.08F),
                    Box(p, {0, 0.24F}, {0.6F, 0.13F}, 0.06F));
}
float Ribbon(Vector2 p) {
    float bow = Ring({std::abs(p.x), p.y}, {0.2F, 0.52F}, 0.14F, 0.06F);
    // The band runs from -0.64 to 0.36, about from the bottom of Gift to the top of its lid, and
    // the two loops sit on top of that.
    return std::min({bow, Box(p, {0, -0.14F}, {0.09F, 0.5F}, 0.02F)});
}

/// Clear in the middle, green towards the edges.
void SaveView() {
    constexpr int side = 256;
    engine::Image image(side, side);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            Vector2 p(float(x) / side * 2 - 1, float(y) / side * 2 - 1);
            // The distance is 1 at the middle of a side and 1.41 in a corner. The corners thus lie
            // beyond 1.35, where the green is strongest.
            float edge = field::Smooth(0.65F, 1.35F, glm::length(p));
            // Four bytes for each pixel, row after row. The colour is the same everywhere and only
            // the last byte, the opacity, changes; it ends at 130 of 255, so the game can still be
            // seen through the edges.
            uint8_t* pixel = &image.pixels[size_t(y * side + x) * 4];
            pixel[0] = 52;
            pixel[1] = 120;
            pixel[2] = 58;
            pixel[3] = uint8_t(edge * 130);
        }
    }
    SavePicture("minigame/UI/MainUI/zombie-view.png", std::move(image));
}

}  // namespace

void MakeZombiePictures() {
    for (const Help& help : helps) {
        const std::string name = help.name;
        const Color light = Hex(help.light);
        const Color dark = Hex(help.dark);
        std::vector<Layer> layers{{Plate, light, dark},
                                  {Shine, Hex("#FFFFFF80"), Hex("#FFFFFF20")},
                                  {help.shape, white, Hex("#FFF6EA")}};
        // Only the ghost needs a second shape on top. Its eyes take the plate's dark colour, so
        // they look like holes in the white.
        if (help.shape == Ghost) layers.push_back({GhostEyes, dark, dark});
        // Shapes do not depend on the size in pixels, so the same layers serve the icon and the
        // smaller sign.
        Save("Item/Icon/item_" + name, 160, layers);
        Save("Item/head/buff_" + name, 64, layers);
        Save("Item/effect/item_" + name + "_effect", 192, {{Glow, light, white}});
    }
    SaveFaces();
    Save("MainUI/header_win", 256,
         {{Cup, Hex("#FFE27A"), Hex("#FFAE3D")}, {CupStar, white, Hex("#FFF3B8")}});
    Save("MainUI/header_lose", 256,
         {{Skull, white, Hex("#D9CFF0")}, {SkullHoles, Hex("#4636D8"), Hex("#4636D8")}});
    Save("MainUI/tips01", 256,
         {{Runner, Hex("#8A5CF0"), Hex("#5A3BB8")}, {Wind, Hex("#C9B4FF"), Hex("#C9B4FF")}});
    Save("MainUI/tips02", 256,
         {{Gift, Hex("#FF9AB8"), Hex("#F25C85")}, {Ribbon, Hex("#FFE27A"), Hex("#FFC65C")}});
    SaveView();
}
