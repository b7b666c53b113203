/*
 * Draws the small white pictures from formulas and saves them one by one as PNG files. A shape
 * here is a function that takes a point and tells about how far it lies outside, with values below
 * zero inside. So std::min joins two shapes, std::max keeps what both share, and Cut takes the
 * second out of the first. Points run from about -1 to 1, with y upwards. The shapes keep no state
 * and may call one another. The table icons pairs them with file names, and MakeIcons walks
 * through that table.
 */
#include "tools/make-content/icons/Icons.h"

#include <array>
#include <numbers>
#include <vector>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"

using engine::Vector2;
using namespace drawing;

namespace {

// One family: solid shapes with round corners, strokes 0.2 wide, gaps 0.12.

/// Somebody from the shoulders up; `size` is the head's radius.
float Bust(Vector2 p, Vector2 head, float size) {
    // The ellipse of the shoulders has its centre 3.1 sizes under the head's and rises 1.7 from
    // there, so its top lies 1.4 sizes under the head's centre. The head ends at 1.0, which leaves
    // a strip of 0.4 sizes: 0.12 for the size of 0.30 in Users.
    Vector2 middle = head - Vector2(0, 3.1F * size);
    // Divided by its half axes, the ellipse becomes a circle of radius 1. The factor of 1.7F *
    // size below brings the value back to the units of the picture, and 1.75 is close enough to
    // 1.7 for the width too. Users needs that when it widens a bust by gap.
    Vector2 q = (p - middle) / (Vector2(1.75F, 1.7F) * size);
    float round = 0.25F * size;
    float dome = (glm::length(q) - 1) * 1.7F * size + round;
    // The second term cuts the ellipse flat at 3.0 sizes under the head's centre. A head at y =
    // 0.34 with size 0.30 gives a body that ends at -0.56.
    float body = std::max(dome, middle.y + round + 0.1F * size - p.y) - round;
    return std::min(Disc(p, head, size), body);
}

// --- Notices

float Lock(Vector2 p) {
    float body = Box(p, {0, -0.3F}, {0.62F, 0.5F}, 0.18F);
    // Of the upright frame, the part above y = -0.1 is kept. Its legs end inside the body, which
    // reaches up to 0.2, so no seam shows.
    float bow = std::max(Frame(p, {0, 0.26F}, {0.4F, 0.52F}, 0.38F), -0.1F - p.y);
    // The keyhole is cut after body and bow are joined, so that nothing of the bow can fill it.
    return Cut(std::min(body, bow), Box(p, {0, -0.3F}, {0.1F, 0.18F}, 0.1F));
}
// The round ground of Check, Failed, Letter and Outfit, which cut their signs out of it; a new
// radius changes all four.
float Full(Vector2 p) { return Disc(p, {}, 0.92F); }

// The tick is a hole and not a second colour: the layer is white throughout, so a sign within the
// disc shows by what is missing.
float Check(Vector2 p) {
    return Cut(Full(p), Path(p, {{-0.40F, -0.02F}, {-0.10F, -0.32F}, {0.42F, 0.30F}}, 0.105F));
}
float Badge(Vector2 p) {
    constexpr float petals = 10;
    // The radius swings between 0.74 and 0.90, ten times round. The number of petals has to be
    // whole, because atan2 jumps from pi to -pi on the left and the waves would meet there with a
    // kink.
    float edge = 0.82F + 0.08F * std::cos(std::atan2(p.y, p.x) * petals);
    float mark = Path(p, {{-0.34F, -0.02F}, {-0.08F, -0.28F}, {0.36F, 0.24F}}, 0.1F);
    return Cut(glm::length(p) - edge, mark);
}
float Failed(Vector2 p) {
    float mark = std::min(Line(p, {-0.30F, -0.30F}, {0.30F, 0.30F}, 0.105F),
                          Line(p, {-0.30F, 0.30F}, {0.30F, -0.30F}, 0.105F));
    return Cut(Full(p), mark);
}
float Letter(Vector2 p) {
    float mark = std::min(Line(p, {0, 0.05F}, {0, -0.42F}, 0.105F), Disc(p, {0, 0.40F}, 0.125F));
    return Cut(Full(p), mark);
}
float Triangle(Vector2 p) {
    // Three edges, rounded where they meet.
    float edges = -1e9F;
    // The outward directions are -90, 30 and 150 degrees, so one edge is level at the bottom and a
    // tip points up. The largest of the three values counts, which keeps what lies within all the
    // edges; the start of -1e9 loses to the first of them.
    for (int i = 0; i < 3; ++i) {
        float turn = float(i) * 2.0944F - 1.5708F;
        edges = std::max(edges, std::cos(turn) * p.x + std::sin(turn) * (p.y + 0.18F) - 0.40F);
    }
    float mark = std::min(Line(p, {0, 0.30F}, {0, -0.12F}, 0.09F), Disc(p, {0, -0.36F}, 0.105F));
    // Taking off 0.10 moves the edges from 0.40 to 0.50 away from the centre at y = -0.18. The
    // bottom then lies at -0.68. The tip of such a triangle is twice as far off as an edge, so it
    // lies at 0.82.
    return Cut(edges - 0.10F, mark);
}
float Close(Vector2 p) {
    return std::min(Line(p, {-0.72F, -0.72F}, {0.72F, 0.72F}, 0.13F),
                    Line(p, {-0.72F, 0.72F}, {0.72F, -0.72F}, 0.13F));
}

// --- People

/// Somebody without a picture; the shoulders end with the circle that it fills.
float Silhouette(Vector2 p) {
    // The shoulders reach up to -0.95 + 0.64 = -0.31 and the head down to 0.20 - 0.34 = -0.14, so
    // a strip of 0.17 keeps them apart.
    float shoulders = (glm::length((p - Vector2(0, -0.95F)) / Vector2(0.70F, 0.64F)) - 1) * 0.64F;
    // The larger of the two values trims the shoulders to the circle of radius 1; they would run
    // on down to y = -1.59 without it.
    return std::max(std::min(Disc(p, {0, 0.20F}, 0.34F), shoulders), Disc(p, {}, 1));
}
float Users(Vector2 p) {
    float front = Bust(p, {-0.26F, 0.34F}, 0.30F);
    // Subtracting gap grows the front person on all sides. Cutting that out of the one behind
    // leaves a clear strip round the front; two white shapes would run into one without it.
    return std::min(front, Cut(Bust(p, {0.38F, 0.36F}, 0.25F), front - gap));
}
float Friends(Vector2 p) {
    float plus =
        std::min(Line(p, {0.56F, 0.40F}, {0.56F, -0.08F}), Line(p, {0.32F, 0.16F}, {0.80F, 0.16F}));
    // The plus is first cut out together with its margin and joined afterwards. The other way
    // round, the cut would take the plus away as well.
    return std::min(Cut(Bust(p, {-0.26F, 0.34F}, 0.32F), plus - gap), plus);
}
float Crown(Vector2 p) {
    float points = Polygon(p, {{-0.56F, -0.34F},
                               {-0.70F, 0.36F},
                               {-0.30F, 0.06F},
                               {0, 0.58F},
                               {0.30F, 0.06F},
                               {0.70F, 0.36F},
                               {0.56F, -0.34F}});
    return std::min(points, Line(p, {-0.54F, -0.62F}, {0.54F, -0.62F}, 0.09F));
}
float Block(Vector2 p) {
    // The bar ends 0.65 from the centre, on the ring's stroke at 0.66, so its round ends vanish in
    // the ring.
    return std::min(Ring(p, {}, 0.66F, 0.11F), Line(p, {-0.46F, 0.46F}, {0.46F, -0.46F}, 0.11F));
}
float Report(Vector2 p) {
    // The point at (0.38, 0.26) lies further in than the two right corners and makes the notch.
    // The cloth starts at x = -0.42, behind the pole at -0.46, so that no slit opens between them.
    float cloth = Polygon(
        p, {{-0.42F, 0.62F}, {0.62F, 0.62F}, {0.38F, 0.26F}, {0.62F, -0.10F}, {-0.42F, -0.10F}});
    return std::min(cloth, Line(p, {-0.46F, 0.62F}, {-0.46F, -0.74F}));
}
float Outfit(Vector2 p) {
    float x = std::abs(p.x);
    float body = std::max(x - 0.22F, std::abs(p.y + 0.06F) - 0.36F) - 0.05F;
    float shirt = std::min(body, Line({x, p.y}, {0.16F, 0.27F}, {0.44F, 0.08F}, 0.11F));
    // What is cut out of a cut stays solid: the neck is taken from the shirt first, then the shirt
    // from the disc, so the neck remains white.
    return Cut(Full(p), Cut(shirt, Disc(p, {0, 0.42F}, 0.14F)));
}

// --- What lies over the world

float Jump(Vector2 p) {
    // With x folded, a line stands for both arms of an arrowhead, which meet at x = 0. The lower
    // arrowhead is the upper one moved down by 0.60. Bend turns this shape over, so a change shows
    // in both.
    p.x = std::abs(p.x);
    return std::min(Line(p, {0, 0.62F}, {0.58F, 0.06F}, 0.13F),
                    Line(p, {0, 0.02F}, {0.58F, -0.54F}, 0.13F));
}
float Menu(Vector2 p) {
    // Folding y doubles the bar at 0.5 to another at -0.5. The bar at 0 lies on the fold and stays
    // single.
    p.y = std::abs(p.y);
    return std::min(Line(p, {-0.6F, 0}, {0.6F, 0}, 0.11F),
                    Line(p, {-0.6F, 0.5F}, {0.6F, 0.5F}, 0.11F));
}
// Folded both ways, one square becomes four. They run from 0.09 to 0.77 on either side of the
// middle, which leaves a cross 0.18 wide between them.
float Feed(Vector2 p) { return Box(glm::abs(p), Vector2(0.43F), Vector2(0.34F), 0.1F); }
float Camera(Vector2 p) {
    float body =
        std::min(Box(p, {0, -0.08F}, {0.80F, 0.54F}, 0.2F),
                 Polygon(p, {{-0.26F, 0.40F}, {-0.18F, 0.58F}, {0.18F, 0.58F}, {0.26F, 0.40F}}));
    // The hole of 0.36 and the disc of 0.22 leave a ring of 0.14 open. The disc has to join after
    // the cut, or it would go with the hole.
    return std::min(Cut(body, Disc(p, {0, -0.08F}, 0.36F)), Disc(p, {0, -0.08F}, 0.22F));
}
float Video(Vector2 p) {
    float lens =
        Polygon(p, {{0.44F, 0.06F}, {0.76F, 0.30F}, {0.76F, -0.30F}, {0.44F, -0.06F}}, 0.08F);
    return std::min(Box(p, {-0.24F, 0}, {0.56F, 0.44F}, 0.18F), lens);
}
/// Somebody, and the way to the other side.
float Selfie(Vector2 p) {
    // The lower half is the upper one after a half turn, not a mirror image, so both arrows run
    // the same way round the person. The point jumps across at y = 0, and whatever touched that
    // line would be cut off; arc and arrowhead stay above it. The person is drawn from p and
    // remains upright.
    Vector2 q = p.y < 0 ? -p : p;
    float way = std::min(Arc(q, {}, 0.80F, 28, 152, 0.08F),
                         Polygon(q, {{0.54F, 0.34F}, {0.88F, 0.34F}, {0.74F, 0.10F}}, 0.04F));
    return std::min(Bust(p, {0, 0.20F}, 0.21F), way);
}
float NameTag(Vector2 p) {
    float lines =
        std::min(Line(p, {-0.40F, 0}, {-0.02F, 0}, 0.09F), Line(p, {0.26F, 0}, {0.40F, 0}, 0.09F));
    return Cut(Box(p, {}, {0.82F, 0.42F}, 0.40F), lines);
}
float Scenery(Vector2 p) {
    float hills = std::min(Polygon(p, {{-0.74F, -0.48F}, {-0.22F, 0.26F}, {0.30F, -0.48F}}, 0.1F),
                           Polygon(p, {{0.02F, -0.48F}, {0.38F, 0.04F}, {0.74F, -0.48F}}, 0.1F));
    return std::min(hills, Disc(p, {0.42F, 0.48F}, 0.20F));
}
float Share(Vector2 p) {
    // The fold gives the upper right dot and its line a twin below. The left dot sits on the fold
    // and needs none.
    Vector2 q(p.x, std::abs(p.y));
    return std::min({Disc(p, {-0.48F, 0}, 0.22F), Disc(q, {0.42F, 0.50F}, 0.22F),
                     Line(q, {-0.48F, 0}, {0.42F, 0.50F}, 0.08F)});
}
/// A phone, and the way that it is turned.
float Upright(Vector2 p) {
    float phone = Frame(p, {-0.10F, -0.06F}, {0.36F, 0.62F}, 0.16F);
    // The arc's right end is at x = 0.22 + 0.56 = 0.78, and the arrowhead has its point at the
    // same x, so the two must be moved together.
    float way = std::min(Arc(p, {0.22F, 0.22F}, 0.56F, 0, 75),
                         Polygon(p, {{0.64F, 0.16F}, {0.92F, 0.16F}, {0.78F, -0.02F}}, 0.04F));
    return std::min(std::min(phone, Line(p, {-0.16F, -0.42F}, {-0.04F, -0.42F}, 0.05F)), way);
}
// Looking up (-y, x) gives the phone a quarter turn clockwise: the point (0.56, 0) is asked for as
// (0, 0.56), so what was on top comes to lie on the right.
float Sideways(Vector2 p) { return Upright({-p.y, p.x}); }
float Quest(Vector2 p) {
    float board = Box(p, {0, -0.08F}, {0.60F, 0.72F}, 0.18F);
    float clip = Box(p, {0, 0.64F}, {0.28F, 0.16F}, 0.1F);
    float mark = Path(p, {{-0.28F, -0.12F}, {-0.07F, -0.33F}, {0.30F, 0.10F}});
    // The clip is cut from the board with a margin and joined last, which keeps a clear line
    // between the two.
    return std::min(Cut(Cut(board, clip - gap), mark), clip);
}
float Book(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    float page = Polygon(q, {{0.14F, 0.40F},
                             {0.40F, 0.54F},
                             {0.78F, 0.50F},
                             {0.78F, -0.46F},
                             {0.40F, -0.42F},
                             {0.14F, -0.56F}});
    float lines = std::min(Line(q, {0.36F, 0.22F}, {0.60F, 0.20F}, 0.055F),
                           Line(q, {0.36F, -0.04F}, {0.60F, -0.06F}, 0.055F));
    return Cut(page, lines);
}
float Target(Vector2 p) {
    return std::min({Ring(p, {}, 0.74F), Ring(p, {}, 0.42F), Disc(p, {}, 0.16F)});
}
float Bag(Vector2 p) {
    float body =
        Polygon(p, {{-0.50F, 0.20F}, {0.50F, 0.20F}, {0.58F, -0.62F}, {-0.58F, -0.62F}}, 0.14F);
    float handle = std::min(Arc(p, {0, 0.42F}, 0.27F, 0, 180, 0.09F),
                            std::min(Line(p, {-0.27F, 0.42F}, {-0.27F, 0.26F}, 0.09F),
                                     Line(p, {0.27F, 0.42F}, {0.27F, 0.26F}, 0.09F)));
    float holes = std::min(Disc(p, {-0.27F, 0.06F}, 0.075F), Disc(p, {0.27F, 0.06F}, 0.075F));
    return std::min(Cut(body, holes), handle);
}
float Gift(Vector2 p) {
    float lid = Box(p, {0, 0.26F}, {0.76F, 0.18F}, 0.1F);
    float box = Box(p, {0, -0.42F}, {0.62F, 0.38F}, 0.12F);
    Vector2 q(std::abs(p.x), p.y);
    float bow = Ring(q, {0.21F, 0.62F}, 0.17F, 0.085F);
    // The ribbon is a slit through lid and box. It reaches up to y = 0.70 and would split the bow
    // too, so the bow joins after the cut.
    return std::min(Cut(std::min(lid, box), Box(p, {0, -0.2F}, {0.07F, 0.9F}, 0)), bow);
}
float Backpack(Vector2 p) {
    float body =
        std::min(Box(p, {0, 0}, {0.56F, 0.60F}, 0.36F), Box(p, {0, -0.34F}, {0.56F, 0.42F}, 0.16F));
    float handle = Arc(p, {0, 0.56F}, 0.21F, 0, 180, 0.08F);
    // Adding 0.04 draws the frame's line in from both edges and makes it thinner.
    float pocket = std::min(Frame(p, {0, -0.40F}, {0.32F, 0.20F}, 0.1F) + 0.04F,
                            Line(p, {-0.28F, 0.18F}, {0.28F, 0.18F}, 0.06F));
    Vector2 q(std::abs(p.x), p.y);
    return std::min({Cut(body, pocket), handle, Line(q, {0.78F, -0.16F}, {0.78F, -0.54F}, 0.09F)});
}
float Joystick(Vector2 p) {
    // The absolute distance from a circle, less 0.09, is a ring, here from 0.73 to 0.91. The knob
    // reaches out to 0.26 + 0.42 = 0.68 at most, so it stays clear of the rim.
    float rim = std::abs(Disc(p, {}, 0.82F)) - 0.09F;
    return std::min(rim, Disc(p, {0.16F, 0.2F}, 0.42F));
}
float Gesture(Vector2 p) {
    // An open hand, waving.
    Vector2 q = Turned(p, -12);
    float hand = Box(q, {0.02F, -0.36F}, {0.37F, 0.38F}, 0.26F);
    constexpr std::array<float, 4> tips = {0.28F, 0.44F, 0.42F, 0.24F};
    for (size_t i = 0; i < tips.size(); ++i) {
        // The fingers start 0.2 apart, at x = -0.28, -0.08, 0.12 and 0.32. Their tips lie 1.25
        // times as far out, from -0.35 to 0.40, which spreads the hand.
        float x = -0.28F + float(i) * 0.2F;
        hand = std::min(hand, Line(q, {x, -0.3F}, {x * 1.25F, tips[i]}, 0.08F));
    }
    hand = std::min(hand, Line(q, {-0.16F, -0.46F}, {-0.56F, -0.10F}, 0.09F));
    // The waves take p and not q, so the lean of the hand does not move them.
    float waves = std::min(Arc(p, {0.1F, -0.1F}, 0.88F, 18, 46, 0.07F),
                           Arc(p, {0.1F, -0.1F}, 0.88F, 134, 150, 0.07F));
    return std::min(hand, waves);
}
float Gear(Vector2 p) {
    float turn = std::atan2(p.y, p.x);
    // Stretched by 2.2 and clamped, the wave gets flat tops and steep sides, as teeth have. The
    // radius goes from 0.58 between the teeth to 0.76 on them. Eight is whole, so the teeth close
    // up where atan2 jumps.
    float tooth = std::clamp(std::cos(turn * 8) * 2.2F, -1.0F, 1.0F);
    return Cut(glm::length(p) - 0.67F - tooth * 0.09F, Disc(p, {}, 0.27F));
}
float Hook(Vector2 p) {
    // Dividing the point enlarges the drawing by 1.15, and the shift puts its centre at about
    // (0.07, -0.02). The numbers below are those before enlarging.
    p = p / 1.15F + Vector2(-0.06F, 0.02F);
    float hook = std::min(Line(p, {0.16F, 0.36F}, {0.16F, -0.30F}),
                          Arc(p, {-0.14F, -0.30F}, 0.30F, 180, 360));
    float barb = Path(p, {{-0.44F, -0.30F}, {-0.44F, 0.02F}, {-0.26F, -0.14F}}, 0.08F);
    return std::min({hook, barb, Ring(p, {0.16F, 0.56F}, 0.15F, 0.08F)});
}
float Fish(Vector2 p) {
    // The circle's centre lies 0.36 beyond the fold, so 0.44 of it shows on either side. The two
    // caps meet in points at x = -0.83 and 0.59. The tail starts at 0.44, within the body, and
    // does not take the shift of 0.12.
    Vector2 q(p.x + 0.12F, std::abs(p.y));
    float body = Disc(q, {0, -0.36F}, 0.80F);
    float tail = Polygon({p.x, std::abs(p.y)}, {{0.44F, 0}, {0.80F, 0.34F}, {0.70F, 0}}, 0.07F);
    float cheek = Arc(p, {-0.66F, 0}, 0.42F, -32, 32, 0.05F);
    return Cut(std::min(body, tail), std::min(Disc(p, {-0.50F, 0.09F}, 0.08F), cheek));
}
float Chat(Vector2 p) {
    float bubble =
        std::min(Box(p, {0, 0.10F}, {0.80F, 0.56F}, 0.38F),
                 Polygon(p, {{-0.40F, -0.36F}, {-0.40F, -0.74F}, {0.02F, -0.40F}}, 0.06F));
    float dots = std::min(
        {Disc(p, {-0.36F, 0.10F}, 0.1F), Disc(p, {0, 0.10F}, 0.1F), Disc(p, {0.36F, 0.10F}, 0.1F)});
    return Cut(bubble, dots);
}
float Potion(Vector2 p) {
    float flask = std::min(Disc(p, {0, -0.26F}, 0.54F), Box(p, {0, 0.36F}, {0.20F, 0.30F}, 0.04F));
    float shine = Arc(p, {0, -0.26F}, 0.34F, 150, 235, 0.06F);
    return std::min(Cut(flask, shine), Line(p, {-0.24F, 0.74F}, {0.24F, 0.74F}, 0.09F));
}
float Paw(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    // The pad's outline starts and ends on x = 0, so its halves close without a slit. The two toes
    // become four by the same fold.
    float pad = Polygon(q, {{0, -0.10F}, {0.28F, -0.46F}, {0, -0.42F}}, 0.2F);
    return std::min({pad, Line(q, {0.22F, 0.40F}, {0.24F, 0.52F}, 0.165F),
                     Line(q, {0.62F, 0.02F}, {0.66F, 0.12F}, 0.15F)});
}
float Trophy(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    float cup = std::min(Box(p, {0, 0.48F}, {0.44F, 0.24F}, 0.08F), Disc(p, {0, 0.32F}, 0.44F));
    float ears = Cut(Arc(q, {0.48F, 0.38F}, 0.24F, -100, 90, 0.07F), cup);
    float foot = std::min(Line(p, {0, -0.1F}, {0, -0.5F}, 0.09F),
                          Line(p, {-0.30F, -0.68F}, {0.30F, -0.68F}, 0.1F));
    return std::min({cup, ears, foot});
}
float Microphone(Vector2 p) {
    float stand = std::min({Arc(p, {0, 0.02F}, 0.50F, 180, 360, 0.09F),
                            Line(p, {0, -0.48F}, {0, -0.74F}, 0.09F),
                            Line(p, {-0.26F, -0.76F}, {0.26F, -0.76F}, 0.09F)});
    return std::min(Line(p, {0, 0.52F}, {0, 0.08F}, 0.28F), stand);
}
float Silent(Vector2 p) {
    float bar = Line(p, {-0.62F, 0.66F}, {0.62F, -0.70F}, 0.09F);
    // The bar is widened by gap for the cut and then laid into the strip, which keeps it apart
    // from the microphone.
    return std::min(Cut(Microphone(p), bar - gap), bar);
}
float Headlight(Vector2 p) {
    float lamp = Polygon(
        p, {{0.02F, 0.46F}, {0.02F, -0.46F}, {0.44F, -0.40F}, {0.70F, 0}, {0.44F, 0.40F}}, 0.1F);
    float rays = 1e9F;
    for (float y : {0.44F, 0.0F, -0.44F})
        rays = std::min(rays, Line(p, {-0.30F, y}, {-0.74F, y - 0.08F}, 0.08F));
    return std::min(lamp, rays);
}
float Notice(Vector2 p) {
    float horn =
        Polygon(p, {{-0.26F, 0.20F}, {0.34F, 0.54F}, {0.34F, -0.38F}, {-0.26F, -0.06F}}, 0.08F);
    float back = std::min(Box(p, {-0.54F, 0.07F}, {0.18F, 0.22F}, 0.12F),
                          Line(p, {-0.50F, -0.20F}, {-0.40F, -0.60F}, 0.11F));
    return std::min({horn, back, Arc(p, {0.44F, 0.08F}, 0.32F, -50, 50, 0.08F)});
}
float Link(Vector2 p) {
    Vector2 q = Turned(p, 45);
    float left = Frame(q, {-0.38F, 0}, {0.40F, 0.24F}, 0.24F);
    float right = Frame(q, {0.38F, 0}, {0.40F, 0.24F}, 0.24F);
    float middle = Line(q, {-0.24F, 0}, {0.24F, 0});
    // The two frames overlap in the middle. This box clears x from -0.22 to 0.22, and the line
    // then runs through the open ends from -0.24 to 0.24.
    float apart = Box(q, {0, 0}, {0.22F, 0.5F}, 0);
    return std::min(Cut(std::min(left, right), apart), middle);
}
float Slots(Vector2 p) {
    Vector2 q = glm::abs(p) - Vector2(0.44F);
    return Box(q, {}, {0.34F, 0.34F}, 0.14F);
}
/// Round and round: two arrows, each a half turn of the other.
float Repeat(Vector2 p) {
    auto arrow = [](Vector2 q) {
        return std::min(Arc(q, {}, 0.62F, 20, 150),
                        Polygon(q, {{0.36F, 0.20F}, {0.84F, 0.20F}, {0.62F, -0.10F}}, 0.06F));
    };
    return std::min(arrow(p), arrow(-p));
}
float Next(Vector2 p) { return Path(p, {{-0.24F, 0.56F}, {0.32F, 0}, {-0.24F, -0.56F}}, 0.13F); }
float Play(Vector2 p) {
    // (0.5, 0.87) is a direction of 60 degrees, and the fold in y makes the second slope. With the
    // 0.06 taken off below, the tip lies at x = 0.36 / 0.5 = 0.72 and the upright edge at -0.48.
    float slope = (p.x * 0.5F + std::abs(p.y) * 0.87F) - 0.30F;
    return std::max(slope, -0.42F - p.x) - 0.06F;
}
float Previous(Vector2 p) { return Next({-p.x, p.y}); }
float Music(Vector2 p) {
    float notes = std::min(Disc(p, {-0.46F, -0.48F}, 0.25F), Disc(p, {0.42F, -0.32F}, 0.25F));
    return std::min(notes,
                    Path(p, {{-0.28F, -0.46F}, {-0.28F, 0.46F}, {0.6F, 0.64F}, {0.6F, -0.3F}}));
}
float Plus(Vector2 p) {
    return std::min(Line(p, {-0.62F, 0}, {0.62F, 0}, 0.12F),
                    Line(p, {0, -0.62F}, {0, 0.62F}, 0.12F));
}
float Pencil(Vector2 p) {
    // Upright, then leaning to the right.
    Vector2 q(0.707F * (p.x - p.y), 0.707F * (p.x + p.y));
    float body = Polygon(
        q, {{-0.2F, 0.44F}, {0.2F, 0.44F}, {0.2F, -0.44F}, {0, -0.82F}, {-0.2F, -0.44F}}, 0.05F);
    return std::min(body, Box(q, {0, 0.74F}, {0.25F, 0.13F}, 0.08F));
}
float Done(Vector2 p) {
    return Path(p, {{-0.62F, -0.02F}, {-0.18F, -0.46F}, {0.64F, 0.44F}}, 0.13F);
}
float Eye(Vector2 p) {
    // What two circles share is a lens: 0.94 - 0.42 = 0.52 high on either side of the middle, with
    // its corners at x = -0.84 and 0.84.
    float lid = std::max(Disc(p, {0, -0.42F}, 0.94F), Disc(p, {0, 0.42F}, 0.94F));
    return std::min(Cut(lid, Disc(p, {}, 0.36F)), Disc(p, {}, 0.21F));
}
float Drone(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    float arms = std::min(Line(q, {0, 0.02F}, {0.58F, 0.20F}, 0.08F),
                          Line(q, {0.58F, 0.20F}, {0.58F, 0.40F}, 0.07F));
    float blades = Line(q, {0.34F, 0.46F}, {0.82F, 0.46F}, 0.08F);
    float body = Box(p, {0, -0.10F}, {0.32F, 0.24F}, 0.16F);
    float feet = Path(q, {{0.22F, -0.28F}, {0.40F, -0.54F}}, 0.07F);
    return std::min({arms, blades, Cut(body, Disc(p, {0, -0.12F}, 0.1F)), feet});
}
/// Three colours that lie over each other.
float Filter(Vector2 p) {
    float top = Disc(p, {0, 0.36F}, 0.5F);
    float left = Disc(p, {-0.38F, -0.3F}, 0.5F);
    float right = Disc(p, {0.38F, -0.3F}, 0.5F);
    // The discs are stacked by cutting: the left one takes its part and a margin of 0.1 out of the
    // right, then the top one does the same to both. Another order would change which disc looks
    // whole.
    float behind = std::min(left, Cut(right, left - 0.1F));
    return std::min(top, Cut(behind, top - 0.1F));
}
float Bin(Vector2 p) {
    float lid =
        std::min(Box(p, {0, 0.56F}, {0.74F, 0.1F}, 0.1F), Box(p, {0, 0.72F}, {0.24F, 0.12F}, 0.1F));
    float body = Box(p, {0, -0.26F}, {0.54F, 0.62F}, 0.2F);
    float gaps = std::min(Box(p, {-0.2F, -0.24F}, {0.07F, 0.32F}, 0.07F),
                          Box(p, {0.2F, -0.24F}, {0.07F, 0.32F}, 0.07F));
    return std::min(lid, Cut(body, gaps));
}
float Drop(Vector2 p) {
    float arrow = std::min(Line(p, {0, 0.70F}, {0, -0.06F}),
                           Path(p, {{-0.30F, 0.18F}, {0, -0.12F}, {0.30F, 0.18F}}));
    return std::min(
        arrow, Path(p, {{-0.62F, -0.22F}, {-0.62F, -0.62F}, {0.62F, -0.62F}, {0.62F, -0.22F}}));
}
float Star(Vector2 p) { return StarAt(p, {0, -0.04F}, 0.98F); }
/// A hand with its thumb up.
float Like(Vector2 p) {
    float thumb =
        Polygon(p, {{-0.22F, 0.04F}, {0.06F, 0.62F}, {0.24F, 0.56F}, {0.20F, 0.14F}}, 0.1F);
    float fingers = Box(p, {0.22F, -0.24F}, {0.50F, 0.46F}, 0.2F);
    float cuff = Box(p, {-0.62F, -0.24F}, {0.17F, 0.46F}, 0.1F);
    return std::min({thumb, fingers, cuff});
}
// Mirrored in y alone, so the cuff stays on the left, as in Like.
float Dislike(Vector2 p) { return Like({p.x, -p.y}); }
float Clock(Vector2 p) {
    return std::min(Ring(p, {}, 0.66F, 0.1F),
                    Path(p, {{0, 0.38F}, {0, 0}, {0.26F, -0.14F}}, 0.08F));
}
float Search(Vector2 p) {
    // The handle starts 0.54 from the lens's centre, within the ring's stroke of 0.35 to 0.57, so
    // the two are joined.
    return std::min(Ring(p, {-0.14F, 0.14F}, 0.46F, 0.11F),
                    Line(p, {0.24F, -0.24F}, {0.64F, -0.64F}, 0.13F));
}

float Horn(Vector2 p) {
    float bell = Polygon(p, {{-0.30F, 0.12F}, {0.44F, 0.50F}, {0.44F, -0.50F}, {-0.30F, -0.12F}});
    float ball = Disc(p, {-0.58F, 0}, 0.24F);
    float sound = Arc(p, {0.34F, 0}, 0.50F, -38, 38, 0.07F);
    return std::min({bell, ball, sound});
}
/// Two arrows ahead.
float Boost(Vector2 p) {
    auto arrow = [p](float x) {
        return Path(p, {{x - 0.30F, 0.50F}, {x + 0.20F, 0}, {x - 0.30F, -0.50F}}, 0.14F);
    };
    // The same arrowhead twice, 0.58 apart; their strokes are 0.28 wide, so a strip stays open
    // between them.
    return std::min(arrow(-0.24F), arrow(0.34F));
}

float Heart(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    // The fold makes two discs out of one. The polygon fills what lies between them and runs down
    // to the point at y = -0.66.
    float halves = Disc(q, {0.34F, 0.24F}, 0.40F);
    return std::min(halves,
                    Polygon(p, {{-0.60F, 0.02F}, {0, 0.40F}, {0.60F, 0.02F}, {0, -0.66F}}, 0.06F));
}
/// Down, in place of up.
float Bend(Vector2 p) { return Jump({p.x, -p.y}); }

float Palette(Vector2 p) {
    float holes = std::min({Disc(p, {-0.42F, 0.12F}, 0.13F), Disc(p, {-0.14F, 0.46F}, 0.13F),
                            Disc(p, {0.28F, 0.42F}, 0.13F), Disc(p, {0.3F, -0.34F}, 0.3F)});
    return Cut(Disc(p, {}, 0.86F), holes);
}

float Trash(Vector2 p) {
    float can =
        Polygon(p, {{-0.46F, 0.36F}, {0.46F, 0.36F}, {0.38F, -0.72F}, {-0.38F, -0.72F}}, 0.08F);
    float slots = std::min(Line(p, {-0.16F, 0.12F}, {-0.13F, -0.5F}, 0.06F),
                           Line(p, {0.16F, 0.12F}, {0.13F, -0.5F}, 0.06F));
    float lid = std::min(Line(p, {-0.62F, 0.6F}, {0.62F, 0.6F}, 0.09F),
                         Line(p, {-0.16F, 0.78F}, {0.16F, 0.78F}, 0.08F));
    return std::min(Cut(can, slots), lid);
}
/// Down into a tray.
float IntoTray(Vector2 p) {
    float arrow = std::min(Path(p, {{-0.36F, 0.1F}, {0, -0.26F}, {0.36F, 0.1F}}),
                           Line(p, {0, 0.76F}, {0, -0.2F}));
    float tray = Path(p, {{-0.7F, -0.26F}, {-0.7F, -0.7F}, {0.7F, -0.7F}, {0.7F, -0.26F}});
    return std::min(arrow, tray);
}

float Pause(Vector2 p) {
    return std::min(Box(p, {-0.3F, 0}, {0.16F, 0.62F}, 0.1F),
                    Box(p, {0.3F, 0}, {0.16F, 0.62F}, 0.1F));
}
/// Open, with its points up.
float Scissors(Vector2 p) {
    Vector2 q(std::abs(p.x), p.y);
    float rings = Ring(q, {0.40F, -0.50F}, 0.22F, 0.09F);
    // The blades are drawn from p, since they cross the middle at about y = 0.18 and a fold would
    // lose the part of a blade on the other side. Their lower ends lie on the rings' strokes, so
    // rings and blades must be moved together.
    float blades = std::min(Line(p, {-0.28F, -0.32F}, {0.34F, 0.78F}, 0.09F),
                            Line(p, {0.28F, -0.32F}, {-0.34F, 0.78F}, 0.09F));
    return std::min(rings, blades);
}
/// Two corners that frame a part.
float Crop(Vector2 p) {
    return std::min(Path(p, {{-0.44F, 0.80F}, {-0.44F, -0.44F}, {0.80F, -0.44F}}, 0.09F),
                    Path(p, {{-0.80F, 0.44F}, {0.44F, 0.44F}, {0.44F, -0.80F}}, 0.09F));
}

// One row of the table. The shape is a plain function pointer, which lets the table be constexpr;
// a row that leaves out side gets 112.
struct Icon {
    const char* name;
    float (*shape)(Vector2 p);
    /// Twice the largest that it is shown with.
    int side = 112;
};
// The name becomes the name of the file, so it has to be unique, or a later row would write to the
// same path. It need not match the function: IntoTray is saved as save, Book as collection. The
// rows with 184 or 160 override the usual side.
constexpr Icon icons[] = {
    {"success", Check},     {"error", Failed},
    {"info", Letter},       {"warning", Triangle},
    {"close", Close},       {"silhouette", Silhouette, 160},
    {"users", Users},       {"friends", Friends},
    {"owner", Crown},       {"block", Block},
    {"report", Report},     {"outfit", Outfit},
    {"jump", Jump, 184},    {"menu", Menu},
    {"feed", Feed},         {"camera", Camera},
    {"upright", Upright},   {"sideways", Sideways},
    {"quest", Quest},       {"collection", Book},
    {"target", Target},     {"shop", Bag},
    {"gift", Gift},         {"inventory", Backpack},
    {"gesture", Gesture},   {"settings", Gear},
    {"hook", Hook, 184},    {"fish", Fish, 184},
    {"chat", Chat},         {"potion", Potion},
    {"paw", Paw},           {"trophy", Trophy},
    {"lock", Lock},         {"microphone", Microphone},
    {"silent", Silent},     {"headlight", Headlight},
    {"notice", Notice},     {"link", Link},
    {"previous", Previous}, {"next", Next},
    {"eye", Eye},           {"drone", Drone},
    {"drop", Drop},         {"star", Star},
    {"search", Search},     {"repeat", Repeat},
    {"slots", Slots},       {"horn", Horn},
    {"boost", Boost, 184},  {"video", Video},
    {"selfie", Selfie},     {"name", NameTag},
    {"scenery", Scenery},   {"share", Share},
    {"badge", Badge},       {"like", Like},
    {"dislike", Dislike},   {"heart", Heart},
    {"bend", Bend, 184},    {"clock", Clock},
    {"palette", Palette},   {"play", Play},
    {"trash", Trash},       {"save", IntoTray},
    {"filter", Filter},     {"bin", Bin},
    {"joystick", Joystick}, {"pause", Pause},
    {"scissors", Scissors}, {"crop", Crop},
    {"music", Music},       {"add", Plus},
    {"edit", Pencil},       {"done", Done},
};

}  // namespace

void MakeIcons() {
    constexpr engine::Color white{1, 1, 1, 1};
    for (const Icon& icon : icons) {
        // Both colours are white, so the picture has no shading of its own. Draw takes a run of
        // layers; this one is passed as a run of length 1 and lives until the picture is saved.
        Layer layer{icon.shape, white, white};
        SavePicture(std::string("icons/") + icon.name + ".png", Draw(icon.side, {&layer, 1}));
    }
}
