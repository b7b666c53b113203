/*
 * Draws the two backgrounds of the ranking boards, a tower to jump up and a way to a caged bear,
 * each from a stack of flat shapes. A shape function gives the distance from a point to its
 * outline, negative inside, and std::min joins several parts into one. The tower's parts are
 * placed relative to `steps` and the bear's relative to `cage`, so moving one of those moves what
 * belongs to it. MakeGuidePictures pairs the shapes with colours and lists them from back to
 * front.
 */
#include "tools/make-content/icons/GuidePictures.h"

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"

using engine::Color;
using namespace drawing;

namespace {

Color Hex(const char* text) { return *Color::Parse(text); }

// Reaches past the picture, which ends at 1, so that no edge of the box shows.
float Everything(Vector2 p) { return Box(p, {0, 0}, {1.1F, 1.1F}, 0); }
/// Somebody who stands there.
float Somebody(Vector2 p, Vector2 feet) {
    // The body's lower end is 0.08 above `feet` and its radius is 0.08 too, so it stands exactly
    // on that point. The head starts 0.02 above the body.
    return std::min(Disc(p, feet + Vector2(0, 0.33F), 0.10F),
                    drawing::Line(p, feet + Vector2(0, 0.08F), feet + Vector2(0, 0.13F), 0.08F));
}
/// Bent towards `over`.
Vector2 OnBow(Vector2 from, Vector2 over, Vector2 to, float share) {
    // The curve starts at `from` and ends at `to` but does not pass through `over`: halfway it is
    // a quarter of each end and half of `over`.
    return glm::mix(glm::mix(from, over, share), glm::mix(over, to, share), share);
}
float Bow(Vector2 p, Vector2 from, Vector2 over, Vector2 to, float radius) {
    constexpr int parts = 10;
    // Any value clearly outside will do to start with, since only smaller distances matter. Each
    // piece begins where the one before it ended, so the ten look like one line.
    float nearest = 1;
    for (int i = 0; i < parts; ++i) {
        nearest =
            std::min(nearest, drawing::Line(p, OnBow(from, over, to, float(i) / parts),
                                            OnBow(from, over, to, float(i + 1) / parts), radius));
    }
    return nearest;
}

// --- The tower: up from step to step, with a coin on each, to the crown

constexpr Vector2 steps[] = {{-0.54F, -0.74F}, {0.44F, -0.36F}, {-0.42F, 0.04F}, {0.40F, 0.42F}};

float Steps(Vector2 p) {
    float nearest = 1;
    for (Vector2 step : steps) nearest = std::min(nearest, Box(p, step, {0.36F, 0.08F}, 0.08F));
    return nearest;
}
// Feet go 0.08 above the middle of the step, which is its upper side.
float Jumper(Vector2 p) { return Somebody(p, steps[0] + Vector2(-0.08F, 0.08F)); }
/// From each step to the next one.
float Leaps(Vector2 p) {
    float nearest = 1;
    for (size_t i = 0; i + 1 < std::size(steps); ++i) {
        // Steps lie left and right in turn, and this sign mirrors the leap to match. A step that
        // breaks the pattern would get its arrow on the wrong side.
        float side = i % 2 == 0 ? 1.0F : -1.0F;
        Vector2 from = steps[i] + Vector2(0.06F * side, 0.46F);
        Vector2 to = steps[i + 1] + Vector2(-0.24F * side, 0.20F);
        // Almost straight above the landing point, so that the bow comes down steeply into the
        // arrowhead. The first leap goes from (-0.48, -0.28) over (0.14, 0.12) to (0.20, -0.16).
        Vector2 over(to.x - 0.06F * side, to.y + 0.28F);
        float head = Polygon(
            p, {to + Vector2(-0.07F, 0.05F), to + Vector2(0.07F, 0.05F), to + Vector2(0, -0.05F)},
            0.02F);
        nearest = std::min({nearest, Bow(p, from, over, to + Vector2(0, 0.05F), 0.026F), head});
    }
    return nearest;
}
float Coins(Vector2 p) {
    // The first step holds the jumper and the last one the crown, so just the two between them get
    // coins.
    return std::min(Disc(p, steps[1] + Vector2(0.10F, 0.24F), 0.12F),
                    Disc(p, steps[2] + Vector2(-0.10F, 0.24F), 0.12F));
}
float CoinHearts(Vector2 p) {
    // Same middles as in Coins, with a smaller radius that leaves a ring of 0.05. Both have to be
    // moved together.
    return std::min(Disc(p, steps[1] + Vector2(0.10F, 0.24F), 0.07F),
                    Disc(p, steps[2] + Vector2(-0.10F, 0.24F), 0.07F));
}
float TowerCrown(Vector2 p) {
    Vector2 q = p - steps[3] - Vector2(0.06F, 0.12F);
    return Polygon(q,
                   {{-0.20F, 0.03F},
                    {-0.25F, 0.33F},
                    {-0.11F, 0.20F},
                    {0, 0.38F},
                    {0.11F, 0.20F},
                    {0.25F, 0.33F},
                    {0.20F, 0.03F}},
                   0.03F);
}

// --- The rescue: along the way, past the flags, to the cage

float Way(Vector2 p) {
    // Both bows share the point (0.10, -0.22) and run through it in nearly the same direction,
    // (-0.80, 0.58) and (-0.72, 0.52), so the way turns without a kink.
    return std::min(Bow(p, {-0.70F, -0.70F}, {0.90F, -0.80F}, {0.10F, -0.22F}, 0.13F),
                    Bow(p, {0.10F, -0.22F}, {-0.62F, 0.30F}, {0.50F, 0.22F}, 0.13F));
}
float Runner(Vector2 p) { return Somebody(p, {-0.70F, -0.68F}); }
float Poles(Vector2 p) {
    return std::min(drawing::Line(p, {0.30F, -0.58F}, {0.30F, -0.20F}, 0.025F),
                    drawing::Line(p, {-0.24F, 0.02F}, {-0.24F, 0.40F}, 0.025F));
}
float Flags(Vector2 p) {
    auto flag = [p](Vector2 top) {
        return Polygon(p, {top, top + Vector2(0.24F, -0.09F), top + Vector2(0, -0.18F)}, 0.02F);
    };
    return std::min(flag({0.32F, -0.22F}), flag({-0.22F, 0.38F}));
}
constexpr Vector2 cage{0.54F, 0.50F};
float Cage(Vector2 p) {
    // Taking the absolute distance turns the filled box into its outline, 0.07 wide. Its inside
    // stays open, so the bear can be seen between the bars.
    float bars = std::abs(Box(p, cage, {0.34F, 0.32F}, 0.10F)) - 0.035F;
    for (float x : {-0.17F, 0.0F, 0.17F}) {
        bars = std::min(
            bars, drawing::Line(p, cage + Vector2(x, -0.32F), cage + Vector2(x, 0.32F), 0.02F));
    }
    return bars;
}
// The same box as in Cage but filled, so it must keep the same size.
float CageFloor(Vector2 p) { return Box(p, cage, {0.34F, 0.32F}, 0.10F); }
float Bear(Vector2 p) {
    return std::min({Disc(p, cage + Vector2(0, -0.06F), 0.20F),
                     Disc(p, cage + Vector2(-0.16F, 0.12F), 0.08F),
                     Disc(p, cage + Vector2(0.16F, 0.12F), 0.08F)});
}
float BearFace(Vector2 p) {
    return std::min({Disc(p, cage + Vector2(-0.08F, -0.02F), 0.025F),
                     Disc(p, cage + Vector2(0.08F, -0.02F), 0.025F),
                     Disc(p, cage + Vector2(0, -0.09F), 0.035F)});
}
float Heart(Vector2 p) {
    Vector2 q = p - Vector2(-0.02F, 0.76F);
    // Mirrored at its own middle, so one disc and half a tip are enough.
    q.x = std::abs(q.x);
    return std::min(Disc(q, {0.08F, 0.06F}, 0.095F),
                    Polygon(q, {{0, 0.06F}, {0.10F, 0.01F}, {0, -0.11F}}, 0.05F));
}

}  // namespace

void MakeGuidePictures() {
    constexpr int side = 480;
    const Color white = Hex("#FFFFFF");
    const Color yellow = Hex("#FFD65E");
    const Color orange = Hex("#FF9F43");
    const Color red = Hex("#FF7A8C");
    const Color deepRed = Hex("#F2486B");
    const Color mint = Hex("#8BE3C0");
    const Color green = Hex("#34B98B");
    const Color dark = Hex("#3C4058");
    // Leaps lie under the steps and coins, and the hearts must follow the coins they sit on.
    const Layer tower[] = {{Everything, Hex("#9BDCFF"), Hex("#EAF8FF")},
                           {Leaps, white, white},
                           {Steps, mint, green},
                           {Coins, orange, orange},
                           {CoinHearts, yellow, yellow},
                           {TowerCrown, yellow, orange},
                           {Jumper, red, deepRed}};
    const Layer rescue[] = {{Everything, Hex("#BFEFD9"), Hex("#7FD8AE")},
                            {Way, Hex("#FFF0CC"), Hex("#FFE3A6")},
                            {Poles, dark, dark},
                            {Flags, yellow, orange},
                            {CageFloor, Hex("#FFFFFF90"), Hex("#FFFFFF90")},
                            {Bear, Hex("#C98F5E"), Hex("#A8703F")},
                            {BearFace, dark, dark},
                            {Cage, Hex("#8E94AC"), Hex("#6B7088")},
                            {Heart, red, deepRed},
                            {Runner, red, deepRed}};
    SavePicture("Jump/jumpmap_RankingBoardBG.png", Draw(side, tower));
    SavePicture("AnimalRescue/animalRescue_RankingBoardBG.png", Draw(side, rescue));
}
