/*
 * Makes the content of the fishing game: meshes, pictures, clips and sounds, all computed from
 * numbers and saved under "Fishing/". Shapes are distance functions, negative inside: the smaller
 * of two unites them, the larger keeps what they share. Those of a Vector3 become meshes through
 * SavePieces, those of a Vector2 become layers of a picture. The tables of fish and rods supply
 * the sizes and colours for both, so a model and its picture match. MakeFishing runs all steps;
 * none uses the result of another, so their order is free.
 */
#include "tools/make-content/fishing/Fishing.h"

#include <array>
#include <utility>

#include "tools/make-content/common/Clips.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"
#include "tools/make-content/common/MapParts.h"
#include "tools/make-content/common/Pieces.h"
#include "tools/make-content/common/Voices.h"

using engine::Color;
using engine::Vector2;
using engine::Vector3;

namespace {

// The result of Parse is used without a test, so the text must be a colour that Parse accepts. All
// callers pass literals or texts from the tables here.
Color Hex(const char* text) { return *Color::Parse(text); }

// --- Fish ------------------------------------------------------------------------------------------

struct Fish {
    const char* name;
    /// Of the model, in metres.
    float length;
    /// Its height, compared with the length.
    float height;
    // Scales the tail fin: 1 is the usual reach, the Goldfish has half as much again.
    float tail;
    const char* back;
    const char* belly;
    // Also the colour of the stripes, if there are any.
    const char* fins;
    bool isStriped = false;
};
constexpr Fish fishes[] = {
    {"Minnow", 0.16F, 0.26F, 0.8F, "#7FB4D6", "#F2F8FC", "#5E93BA"},
    {"Carp", 0.32F, 0.42F, 1, "#C79A4B", "#F7E3B0", "#A87632"},
    {"Goldfish", 0.22F, 0.50F, 1.5F, "#FF8A4D", "#FFE1B8", "#FF6E5E"},
    {"Perch", 0.26F, 0.40F, 0.9F, "#7DB86A", "#F4F2C8", "#F2764E", true},
    {"Pike", 0.46F, 0.22F, 0.8F, "#5E9A78", "#DFF0D0", "#C98A4A", true},
    {"Clownfish", 0.20F, 0.48F, 0.9F, "#FF7A3D", "#FFFFFF", "#3C4058", true},
    {"Moonfish", 0.36F, 0.78F, 0.6F, "#8A7BE8", "#E9E2FF", "#FFD65E"},
};

/// It hangs from its mouth, with its side to the front.
void SaveFish(const Fish& fish) {
    float length = fish.length;
    // Half sizes: x from belly to back, y from mouth to tail, z from side to side. For the Carp,
    // 0.32 long, they are 0.067, 0.128 and 0.032. The body takes 0.8 of the length and leaves the
    // rest to the tail.
    Vector3 half(length * fish.height / 2, length * 0.40F, length * fish.height * 0.24F);
    // Moved down by half its height, so that the mouth is at the origin, where the hook holds it.
    Vector3 middle(0, -half.y, 0);
    Field body = [=](Vector3 p) { return field::Egg(p, middle, half); };
    // The same egg, 1.5 percent larger, so that it lies over the body and is not hidden in it. The
    // second term keeps only what is below x = -0.30 * half.x, the side of the belly.
    Field belly = [=](Vector3 p) {
        return std::max(field::Egg(p, middle, half * 1.015F), p.x + half.x * 0.30F);
    };
    // A little above the body's lowest point at -2 * half.y, so the tail fin starts inside the
    // body and leaves no gap.
    float end = -half.y * 1.9F;
    auto fin = [&](Vector3 a, Vector3 b, float from, float to) {
        return [=](Vector3 p) {
            // Stretching z before measuring makes the limb a quarter as thick, which gives a flat
            // fin. Distances along z then come out too large; halving the result tempers that.
            p.z *= 4;
            return field::Limb(p, a, b, from, to) * 0.5F;
        };
    };
    float reach = half.x * 0.9F * fish.tail;
    Field tail =
        [=, up = fin({0, end, 0}, {reach, end - reach * 0.9F, 0}, half.x * 0.14F, half.x * 0.3F),
         down = fin({0, end, 0}, {-reach, end - reach * 0.9F, 0}, half.x * 0.14F, half.x * 0.3F)](
            Vector3 p) { return field::Join(up(p), down(p), half.x * 0.3F); };
    Field top = fin({half.x * 0.85F, middle.y * 0.8F, 0}, {half.x * 1.15F, middle.y * 1.3F, 0},
                    half.x * 0.16F, half.x * 0.3F);
    // The absolute value of z mirrors one ball to both sides. White and pupil are told apart by
    // `out` and `size`: since half.z is 0.48 * half.x, the white reaches 0.488 * half.x outwards
    // and the pupil 0.494, so the pupil just shows on top.
    auto eye = [=](float out, float size) -> Field {
        return [=](Vector3 p) {
            Vector3 at(half.x * 0.26F, -half.y * 0.42F, half.z * out);
            return field::Ball({p.x, p.y, std::abs(p.z)}, at, half.x * size);
        };
    };
    std::vector<pieces::Piece> parts = {{body, Hex(fish.back)},
                                        {belly, Hex(fish.belly)},
                                        {tail, Hex(fish.fins), true},
                                        {top, Hex(fish.fins), true},
                                        {eye(0.60F, 0.20F), Hex("#FFFFFF"), true},
                                        {eye(0.78F, 0.12F), Hex("#2B2E40"), true}};
    if (fish.isStriped) {
        // The remainder gives the distance to the nearest of evenly spaced bands, at y = -0.75 and
        // -1.37 times half.y and so on, each 0.16 * half.y wide. The egg is 2 percent larger than
        // the body, so the bands lie on top of it.
        parts.push_back({[=](Vector3 p) {
                             float band =
                                 std::abs(std::remainder(p.y + half.y * 0.75F, half.y * 0.62F)) -
                                 half.y * 0.08F;
                             // Stripes end just above the belly's edge, -0.28 against -0.30, and
                             // start at -0.6 * half.y, which is behind the eye at -0.42.
                             float side = std::max(half.x * -0.28F - p.x, p.y + half.y * 0.6F);
                             return std::max({field::Egg(p, middle, half * 1.02F), band, side});
                         },
                         Hex(fish.fins), true});
    }
    // The box must enclose every piece, including the tips of the tail. For the Carp it goes down
    // to -0.334 while the tail ends near -0.318. The last argument grows with the length, so a
    // small fish is made as finely, for its size, as a large one.
    Vector3 most(half.x * 2 + reach, 0.01F, half.z * 1.4F);
    pieces::SavePieces(std::string("Fishing/Fish/") + fish.name, parts,
                       {-most.x, end - reach * 1.5F, -most.z}, most, length / 26);
}

/// The same from its left side, for lists.
template <size_t I>
struct Portrait {
    // The shapes below are static functions that get nothing but a point, so the fish has to come
    // in through the template's number. That is also why the table must be constexpr.
    static constexpr const Fish& fish = fishes[I];
    // Half the height in the picture. It varies less than the real one, so that slim fish stay
    // readable: the Pike gets 0.39 and the Moonfish 0.63, though their ratios are 0.22 and 0.78.
    static constexpr float high = 0.30F + 0.42F * fish.height;

    static float Body(Vector2 p) {
        // Dividing by the half sizes turns the ellipse into a circle of radius 1. Multiplying by
        // `high` brings the result back to about the picture's measure, which the insets of 0.02
        // below count on. The body spans x from -0.80 to 0.52.
        Vector2 q = (p - Vector2(-0.14F, 0)) / Vector2(0.66F, high);
        return (glm::length(q) - 1) * high;
    }
    static float Belly(Vector2 p) { return std::max(Body(p) + 0.02F, p.y + high * 0.25F); }
    static float Fins(Vector2 p) {
        float reach = 0.34F * fish.tail;
        float tail =
            drawing::Polygon(p, {{0.42F, 0}, {0.80F, reach}, {0.70F, 0}, {0.80F, -reach}}, 0.06F);
        float top = drawing::Polygon(
            p, {{-0.34F, high * 0.8F}, {0.02F, high + 0.14F}, {0.20F, high * 0.7F}}, 0.05F);
        return std::min(tail, top);
    }
    static float Stripes(Vector2 p) {
        // A distance of 1 is outside everywhere, so the layer stays in the list but paints
        // nothing.
        if (!fish.isStriped) return 1;
        float band = std::abs(std::remainder(p.x + 0.08F, 0.30F)) - 0.045F;
        // Inside the body's edge by 0.02, right of the head at -0.34 and above the belly, whose
        // edge is at -0.25 * high.
        return std::max({Body(p) + 0.02F, band, -0.34F - p.x, -high * 0.2F - p.y});
    }
    static float Eye(Vector2 p) { return drawing::Disc(p, {-0.50F, high * 0.22F}, 0.13F); }
    static float Pupil(Vector2 p) { return drawing::Disc(p, {-0.53F, high * 0.22F}, 0.07F); }
    static float Side(Vector2 p) { return drawing::Arc(p, {-0.34F, 0}, 0.22F, -60, 60, 0.03F); }

    static void Save() {
        Color back = Hex(fish.back);
        Color fins = Hex(fish.fins);
        // From back to front: the body covers the roots of the fins, and the pupil must come after
        // the eye.
        const drawing::Layer layers[] = {{Fins, fins, fins},
                                         {Body, back, back},
                                         {Belly, Hex(fish.belly), Hex(fish.belly)},
                                         {Stripes, fins, fins},
                                         {Side, Hex("#FFFFFF60"), Hex("#FFFFFF60")},
                                         {Eye, Hex("#FFFFFF"), Hex("#FFFFFF")},
                                         {Pupil, Hex("#2B2E40"), Hex("#2B2E40")}};
        std::string name(fish.name);
        // Turns the first letter small, "Minnow" into "minnow". This is plain arithmetic on the
        // character, so names must begin with a capital from A to Z.
        name[0] += 'a' - 'A';
        SavePicture("Fishing/Fish/" + name + ".png", drawing::Draw(192, layers));
    }
};

template <size_t... I>
void SavePortraits(std::index_sequence<I...>) {
    (Portrait<I>::Save(), ...);
}

// --- What else hangs on the hook -------------------------------------------------------------------

float Boot(Vector2 p) {
    // Shaft and foot have different centres and widths but share the left edge, -0.20 - 0.28 =
    // 0.14 - 0.62 = -0.48, so the heel is one straight line.
    return std::min(drawing::Box(p, {-0.20F, 0.12F}, {0.28F, 0.62F}, 0.12F),
                    drawing::Box(p, {0.14F, -0.42F}, {0.62F, 0.24F}, 0.2F));
}
float BootSole(Vector2 p) { return drawing::Box(p, {0.14F, -0.70F}, {0.66F, 0.08F}, 0.07F); }
float BootRim(Vector2 p) { return drawing::Box(p, {-0.20F, 0.66F}, {0.34F, 0.11F}, 0.1F); }

void SaveBoot() {
    const drawing::Layer layers[] = {{Boot, Hex("#B98A5E"), Hex("#8A6244")},
                                     {BootSole, Hex("#3C4058"), Hex("#3C4058")},
                                     {BootRim, Hex("#E2C49A"), Hex("#E2C49A")}};
    SavePicture("Fishing/Fish/boot.png", drawing::Draw(192, layers));
    // Like the fish it hangs from the origin, with the rim at the top and the toe towards positive
    // x.
    const std::vector<pieces::Piece> parts = {
        {[](Vector3 p) {
             return std::min(pieces::Rod(p, {0, -0.02F, 0}, {0, -0.16F, 0}, 0.045F),
                             pieces::Rod(p, {0, -0.18F, 0}, {0.09F, -0.19F, 0}, 0.042F));
         },
         Hex("#A5774F")},
        {[](Vector3 p) {
             return pieces::Box(p, {0.045F, -0.235F, 0}, {0.095F, 0.01F, 0.045F}, 0.01F);
         },
         Hex("#3C4058")},
        {[](Vector3 p) { return pieces::Plate(p, {0, -0.02F, 0}, 0.054F, 0.016F, 0.01F); },
         Hex("#E2C49A")}};
    pieces::SavePieces("Fishing/Fish/Boot", parts, {-0.08F, -0.27F, -0.08F}, {0.17F, 0.04F, 0.08F},
                       0.01F);
}

// --- Tackle ----------------------------------------------------------------------------------------

struct Rod {
    const char* name;
    const char* grip;
    const char* blade;
    // Also the colour of the reel, on the model as well as in the picture.
    const char* rings;
};
constexpr Rod rods[] = {{"Bamboo", "#8A6244", "#E5C277", "#A87E3E"},
                        {"Carbon", "#3C4058", "#5A6FE0", "#FF8A7A"},
                        {"Star", "#FFFFFF", "#C6A8FF", "#FFD65E"}};

/// The grip, and the part of which the rest is made: both along their z, so that the rod can bend in between.
void SaveRod(const Rod& rod) {
    Color grip = Hex(rod.grip);
    Color rings = Hex(rod.rings);
    std::string path = std::string("Fishing/") + rod.name;
    // The handle ends at z = 0.10, and a first piece in the blade's colour goes on to 0.30. Its
    // radius of 0.010 is close to the 0.0095 with which a blade piece begins, so the two meet
    // almost without a step.
    pieces::SavePieces(
        path + "Grip",
        {{[](Vector3 p) { return pieces::Rod(p, {0, 0, -0.10F}, {0, 0, 0.10F}, 0.016F); }, grip},
         {[](Vector3 p) { return pieces::Rod(p, {0, 0, 0.10F}, {0, 0, 0.30F}, 0.010F); },
          Hex(rod.blade)},
         {[](Vector3 p) { return pieces::Disc(p, {0, -0.040F, 0.07F}, 0.030F, 0.014F, 0.005F); },
          rings},
         {[](Vector3 p) {
              return pieces::Rod(p, {0.014F, -0.040F, 0.07F}, {0.034F, -0.040F, 0.085F}, 0.006F);
          },
          Hex("#E9E6F2")}},
        {-0.05F, -0.08F, -0.13F}, {0.05F, 0.03F, 0.32F}, 0.006F);
    // One short tapering piece that starts at its own origin, so a joint placed there bends it
    // from its end. The ring near the start is wider than the blade and covers the place where two
    // pieces meet.
    pieces::SavePieces(
        path + "Blade",
        {{[](Vector3 p) { return field::Limb(p, {0, 0, 0}, {0, 0, 0.36F}, 0.0095F, 0.0065F); },
          Hex(rod.blade)},
         {[](Vector3 p) { return pieces::Rod(p, {0, 0, 0.02F}, {0, 0, 0.035F}, 0.012F); }, rings}},
        {-0.02F, -0.02F, -0.02F}, {0.02F, 0.02F, 0.38F}, 0.0045F);
}

template <size_t I>
struct RodPicture {
    static float Blade(Vector2 p) {
        // Begins at the very point where the grip ends. The shapes are the same for all rods; only
        // the colours come from the table.
        return drawing::Line(p, {-0.30F, -0.26F}, {0.78F, 0.78F}, 0.05F);
    }
    static float Grip(Vector2 p) {
        return drawing::Line(p, {-0.76F, -0.72F}, {-0.30F, -0.26F}, 0.11F);
    }
    static float Reel(Vector2 p) { return drawing::Disc(p, {-0.26F, -0.50F}, 0.20F); }
    static float Thread(Vector2 p) {
        return std::min(drawing::Line(p, {0.78F, 0.78F}, {0.74F, -0.30F}, 0.022F),
                        drawing::Arc(p, {0.64F, -0.40F}, 0.12F, 190, 360, 0.04F));
    }
    static void Save() {
        const Rod& rod = rods[I];
        const drawing::Layer layers[] = {{Thread, Hex("#9FB0C8"), Hex("#9FB0C8")},
                                         {Blade, Hex(rod.blade), Hex(rod.blade)},
                                         {Grip, Hex(rod.grip), Hex(rod.grip)},
                                         {Reel, Hex(rod.rings), Hex(rod.rings)}};
        std::string name(rod.name);
        name[0] += 'a' - 'A';
        SavePicture("Fishing/" + name + ".png", drawing::Draw(160, layers));
    }
};

float Dough(Vector2 p) {
    return std::min({drawing::Disc(p, {-0.30F, -0.22F}, 0.42F),
                     drawing::Disc(p, {0.36F, -0.30F}, 0.34F),
                     drawing::Disc(p, {0.06F, 0.30F}, 0.38F)});
}
float DoughShine(Vector2 p) {
    return std::min(drawing::Arc(p, {-0.30F, -0.22F}, 0.26F, 100, 160, 0.05F),
                    drawing::Arc(p, {0.06F, 0.30F}, 0.23F, 100, 160, 0.05F));
}
float Worm(Vector2 p) {
    // Two half circles and a line in one stroke: the left arc ends at x = -0.36 + 0.30 = -0.06,
    // where the right one begins with 0.24 - 0.30, and that one ends at 0.54, where the line goes
    // up. Moving one part means moving its neighbours.
    return std::min({drawing::Arc(p, {-0.36F, -0.10F}, 0.30F, 0, 180, 0.15F),
                     drawing::Arc(p, {0.24F, -0.10F}, 0.30F, 180, 360, 0.15F),
                     drawing::Line(p, {0.54F, -0.10F}, {0.54F, 0.34F}, 0.15F)});
}
float WormRings(Vector2 p) {
    float rings = std::min({drawing::Line(p, {-0.20F, 0.02F}, {-0.04F, 0.16F}, 0.03F),
                            drawing::Line(p, {-0.66F, 0.0F}, {-0.52F, 0.12F}, 0.03F),
                            drawing::Line(p, {0.40F, 0.10F}, {0.68F, 0.10F}, 0.03F)});
    // Cut to the worm's outline, so the lines may be drawn longer than it is wide.
    return std::max(rings, Worm(p));
}
float WormEyes(Vector2 p) {
    return std::min(drawing::Disc(p, {0.49F, 0.38F}, 0.04F),
                    drawing::Disc(p, {0.61F, 0.38F}, 0.04F));
}
float Lure(Vector2 p) { return drawing::StarAt(p, {-0.04F, 0.04F}, 0.72F); }
float LureHook(Vector2 p) {
    return std::min(drawing::Line(p, {0.40F, -0.30F}, {0.56F, -0.56F}, 0.05F),
                    drawing::Arc(p, {0.42F, -0.64F}, 0.17F, 180, 370, 0.05F));
}

float ChestLid(Vector2 p) {
    // The box is rounded all around; cutting it at y = 0.06 takes the lower corners away and
    // leaves a vaulted lid with a flat edge. The chest's box ends at 0.04, which leaves a narrow
    // slit between them.
    return std::max(drawing::Box(p, {0, 0.10F}, {0.76F, 0.54F}, 0.32F), 0.06F - p.y);
}
float ChestBox(Vector2 p) { return drawing::Box(p, {0, -0.34F}, {0.76F, 0.38F}, 0.08F); }
float ChestBands(Vector2 p) {
    float bands = std::min(drawing::Box(p, {-0.50F, 0}, {0.08F, 0.9F}, 0.02F),
                           drawing::Box(p, {0.50F, 0}, {0.08F, 0.9F}, 0.02F));
    // The bands are taller than the chest and are cut to lid and box, so the slit runs through
    // them too.
    return std::max(bands, std::min(ChestLid(p), ChestBox(p)));
}
float ChestLock(Vector2 p) { return drawing::Box(p, {0, -0.02F}, {0.15F, 0.18F}, 0.06F); }

float Drop(Vector2 p) {
    return std::min(drawing::Disc(p, {0, -0.18F}, 0.46F),
                    drawing::Polygon(p, {{-0.36F, 0.04F}, {0, 0.74F}, {0.36F, 0.04F}}, 0.06F));
}

void SaveTacklePictures() {
    const drawing::Layer paste[] = {{Dough, Hex("#FFE0A8"), Hex("#F2B56B")},
                                    {DoughShine, Hex("#FFFFFF90"), Hex("#FFFFFF90")}};
    const drawing::Layer worm[] = {{Worm, Hex("#FF9FB0"), Hex("#F2708C")},
                                   {WormRings, Hex("#D9567A"), Hex("#D9567A")},
                                   {WormEyes, Hex("#2B2E40"), Hex("#2B2E40")}};
    const drawing::Layer lure[] = {{LureHook, Hex("#8E94AC"), Hex("#8E94AC")},
                                   {Lure, Hex("#FFE79A"), Hex("#FF9F43")}};
    const drawing::Layer chest[] = {{ChestLid, Hex("#D99A5B"), Hex("#B4743E")},
                                    {ChestBox, Hex("#C4834A"), Hex("#9A5F33")},
                                    {ChestBands, Hex("#FFD65E"), Hex("#F2AE3C")},
                                    {ChestLock, Hex("#FFF3C9"), Hex("#FFD65E")}};
    const drawing::Layer drop[] = {{Drop, Hex("#FFFFFF"), Hex("#FFFFFF")}};
    SavePicture("Fishing/paste.png", drawing::Draw(160, paste));
    SavePicture("Fishing/worm.png", drawing::Draw(160, worm));
    SavePicture("Fishing/lure.png", drawing::Draw(160, lure));
    SavePicture("Fishing/chest.png", drawing::Draw(256, chest));
    SavePicture("Fishing/drop.png", drawing::Draw(64, drop));
}

void SaveFloat() {
    // An egg of which only the slice between low and high remains. It is 0.055 high to each side,
    // so a limit of 1 or -1 cuts nothing, and the two calls below give an upper and a lower half
    // that meet at y = 0.
    auto ball = [](float low, float high) -> Field {
        return [=](Vector3 p) {
            return std::max(
                {field::Egg(p, {0, 0, 0}, {0.045F, 0.055F, 0.045F}), low - p.y, p.y - high});
        };
    };
    pieces::SavePieces(
        "Fishing/Float",
        {{ball(0, 1), Hex("#FF5F7E")},
         {ball(-1, 0), Hex("#FFFFFF")},
         {[](Vector3 p) { return pieces::Rod(p, {0, 0.04F, 0}, {0, 0.12F, 0}, 0.006F); },
          Hex("#FFD65E"), true}},
        {-0.07F, -0.08F, -0.07F}, {0.07F, 0.14F, 0.07F}, 0.008F);
}

// --- Clips -----------------------------------------------------------------------------------------

using clips::Faded;
using clips::Key;
using clips::Sized;
using clips::Soft;
using engine::ClipTrack;
using engine::TrackKind;

/// The player's own `Fade`.
ClipTrack Lifted(const char* path, std::initializer_list<Key> keys) {
    // A position has three curves even if only y moves. One key at 0 holds x and z there, so what
    // is animated has to rest at x = 0 and z = 0 of its parent.
    engine::Curve none = Soft({{0, 0}});
    return {path, TrackKind::Position, "", {none, Soft(keys), none}};
}
/// Degrees about x.
ClipTrack Tilted(const char* path, std::initializer_list<Key> keys) {
    engine::Curve sine;
    engine::Curve cosine;
    for (Key key : keys) {
        // A turn about x as a quaternion is the sine of half the angle in x and the cosine in w,
        // with y and z at 0. For 16 degrees that is sin 8° = 0.139 and cos 8° = 0.990. Both curves
        // get their keys at the same times, or the pair would no longer describe a turn.
        float half = glm::radians(key.value / 2);
        sine.keys.push_back({key.time, std::sin(half), 0, 0});
        cosine.keys.push_back({key.time, std::cos(half), 0, 0});
    }
    engine::Curve none = Soft({{0, 0}});
    return {path, TrackKind::Rotation, "", {sine, none, none, cosine}};
}
// File and clip may have different names: "FloatInit.clip" holds a clip called "INIT". The local
// Save in SaveClips is for those where both are the same.
void SaveClip(const std::string& file, const char* name, float length, bool loops,
              std::vector<ClipTrack> tracks) {
    clips::Save(("Fishing/" + file + ".clip").c_str(), name, length, loops, std::move(tracks));
}

void SaveClips() {
    auto Save = [](const char* name, float length, bool loops,
                   std::vector<engine::ClipTrack> tracks) {
        SaveClip(name, name, length, loops, std::move(tracks));
    };
    // What is judged, and what a catch was.
    Save("Word", 0.8F, false,
         {Faded({{0, 1}, {0.55F, 1}, {0.8F, 0}}),
          Sized("Text", {{0, 0.4F}, {0.12F, 1.25F}, {0.22F, 1}, {0.8F, 1}}),
          Lifted("Text", {{0, 0}, {0.8F, 46}})});
    Save("Banner", 2.2F, false,
         {Faded({{0, 0}, {0.15F, 1}, {1.8F, 1}, {2.2F, 0}}),
          Sized("Text", {{0, 0.3F}, {0.25F, 1.15F}, {0.4F, 1}, {2.2F, 1}})});
    Save("White", 0.8F, false, {Faded({{0, 0}, {0.2F, 1}, {0.8F, 0}})});
    // At the end the ring jumps from 1.32 back to 1, which nobody sees because the fade has
    // reached 0 by then. The other loops end with the values they start with.
    Save("Ripple", 1.1F, true,
         {Faded({{0, 0.9F}, {1.1F, 0}}), Sized("Ring", {{0, 1}, {1.1F, 1.32F}})});
    Save("Burst", 0.4F, false,
         {Faded({{0, 1}, {0.4F, 0}}), Sized("Ring", {{0, 0.7F}, {0.4F, 1.6F}})});
    Save("Blink", 0.3F, true, {Faded({{0, 1}, {0.15F, 0.35F}, {0.3F, 1}})});
    Save("Beat", 1, true,
         {Sized("Text", {{0, 0.5F}, {0.12F, 1.2F}, {0.25F, 1}, {0.9F, 1}, {1, 0.5F}})});
    // The two run against each other: at 0.3 Near is largest and Far smallest.
    Save("Wake", 0.6F, true,
         {Sized("Near", {{0, 0.4F}, {0.3F, 1}, {0.6F, 0.4F}}),
          Sized("Far", {{0, 0.9F}, {0.3F, 0.3F}, {0.6F, 0.9F}})});

    // The float lies on the water, then something pulls at it.
    SaveClip(
        "FloatInit", "INIT", 2, true,
        {Lifted("Body", {{0, 0}, {1, 0.02F}, {2, 0}}), Tilted("Body", {{0, -8}, {1, 8}, {2, -8}})});
    SaveClip("FloatAction", "ACTION", 0.5F, true,
             {Lifted("Body", {{0, 0}, {0.2F, -0.09F}, {0.5F, 0}}),
              Tilted("Body", {{0, 16}, {0.25F, -16}, {0.5F, 16}})});

    // A rod bends at three places.
    auto bend = [](const char* name, float length, bool loops, std::initializer_list<Key> keys) {
        std::vector<engine::ClipTrack> tracks;
        // Each joint is a child of the one before and gets the same angle, so the bends add up
        // towards the tip: 26 degrees in "ACTION" turn the last piece by 78. Keys here should
        // therefore stay small.
        for (const char* path : {"Grip/A", "Grip/A/B", "Grip/A/B/C"})
            tracks.push_back(Tilted(path, keys));
        SaveClip("Rod" + std::string(name), name, length, loops, std::move(tracks));
    };
    bend("IDLE", 3, true, {{0, 1}, {1.5F, 3}, {3, 1}});
    // Ends at 3 degrees, within the 1 to 3 of "IDLE", so the rod can come to rest without a
    // visible jump.
    bend("SET", 0.9F, false, {{0, 2}, {0.2F, -12}, {0.45F, 14}, {0.65F, -3}, {0.9F, 3}});
    bend("ACTION", 0.7F, false, {{0, 10}, {0.2F, 26}, {0.45F, 16}, {0.7F, 12}});
}

// --- Sounds ----------------------------------------------------------------------------------------

void SaveSounds() {
    auto Save = [](const char* name, double length, const std::vector<Voice>& voices) {
        SaveVoices(std::string("Fishing/game_fishing_") + name, length, voices);
    };
    Save("Perfect", 0.7, Notes({15, 19, 22, 27}, 0.05, 0.45, 0.24F));
    Save("Good", 0.5, Notes({10, 15}, 0.07, 0.35, 0.28F));
    Save("Miss", 0.4, {{0, 240, 130, 0.3, 0.34F, 0.25F}});
    Save("cast", 0.9, {{0, 500, 1900, 0.35, 0.2F, 0.85F, 0.12}, {0.55, 700, 240, 0.3, 0.3F, 0.8F}});
    Save("bite", 0.8,
         {{0, 900, 300, 0.25, 0.34F, 0.75F},
          {0.2, Pitch(15), Pitch(15), 0.2, 0.3F},
          {0.36, Pitch(15), Pitch(15), 0.2, 0.3F},
          {0.52, Pitch(22), Pitch(22), 0.28, 0.3F}});
    std::vector<Voice> reel;
    // 22 clicks, one every 0.07, the last at 0.07 * 21 = 1.47. The closing voice follows at 1.5
    // and lasts 0.4, which fits into the 2 seconds given below.
    for (int i = 0; i < 22; ++i) reel.push_back({0.07 * i, 2600, 1500, 0.03, 0.16F, 0.5F});
    reel.push_back({1.5, 900, 200, 0.4, 0.4F, 0.85F});
    Save("reel", 2, reel);
    // The total length has to leave room for the last note: seven notes 0.11 apart put it at 0.66,
    // and with 0.7 of sound it ends at 1.36, before the 1.5.
    std::vector<Voice> success = Notes({3, 7, 10, 15, 10, 15, 19}, 0.11, 0.7, 0.22F);
    Save("success", 1.5, success);
    Save("lucky", 1.7, Notes({3, 10, 15, 19, 22, 27, 31, 34}, 0.1, 0.8, 0.2F));
    Save("fail", 1.2, Notes({3, 2, -2, -9}, 0.2, 0.5, 0.28F));
}

}  // namespace

void MakeFishing() {
    for (const Fish& fish : fishes) SaveFish(fish);
    // Counts the table itself, so a new fish gets both its model and its portrait without a change
    // here.
    SavePortraits(std::make_index_sequence<std::size(fishes)>());
    SaveBoot();
    for (const Rod& rod : rods) SaveRod(rod);
    // Written out by number, unlike the fish: a fourth rod in the table gets its model from the
    // loop above, but its picture only with another line here.
    RodPicture<0>::Save();
    RodPicture<1>::Save();
    RodPicture<2>::Save();
    SaveTacklePictures();
    SaveFloat();
    SaveClips();
    SaveSounds();
}
