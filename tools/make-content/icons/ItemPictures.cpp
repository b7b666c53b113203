/*
 * Draws the coloured pictures of items, courses, events and animals, and saves them under Item.
 * Shapes are functions that take a point, with y upwards, and give a value below zero inside. A
 * picture is a list of layers, a shape with two colours each, ordered from back to front, so a
 * later layer can hide the ends of an earlier one, and many shapes count on that. Several shapes
 * serve more than one picture. MakeItemPictures takes the whole list from Pictures, then draws and
 * saves one entry after another.
 */
#include "tools/make-content/icons/ItemPictures.h"

#include <string>
#include <vector>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"

using engine::Color;
using namespace drawing;

namespace {

// The text has to be one that Color::Parse accepts, since the result is used without asking
// whether there is one. The callers pass literals with six digits, or eight where the colour is to
// let something through.
Color Hex(const char* text) { return *Color::Parse(text); }

// The name becomes the file's name. The first layer lies at the very back.
struct ItemPicture {
    const char* name;
    std::vector<Layer> layers;
};

// --- Shapes that several have

float BigBubble(Vector2 p) { return Disc(p, {-0.16F, -0.12F}, 0.56F); }
float SmallBubble(Vector2 p) { return Disc(p, {0.52F, 0.42F}, 0.30F); }
float TinyBubble(Vector2 p) { return Disc(p, {0.62F, -0.40F}, 0.17F); }
// The arcs have the same centres as BigBubble and SmallBubble with smaller radii, 0.36 in 0.56 and
// 0.17 in 0.30. Whoever moves a bubble has to move its shine too.
float BubbleShine(Vector2 p) {
    return std::min({Arc(p, {-0.16F, -0.12F}, 0.36F, 100, 165, 0.06F),
                     Arc(p, {0.52F, 0.42F}, 0.17F, 100, 165, 0.045F),
                     Disc(p, {0.57F, -0.34F}, 0.045F)});
}

// The zigzag climbs 0.18 with a turn, from -0.52 to 0.20. SpringFoot covers its lower end and
// Sole, from 0.18 to 0.30, its upper one, as both are later layers.
float Spring(Vector2 p) {
    return Path(
        p, {{-0.38F, -0.52F}, {0.38F, -0.34F}, {-0.38F, -0.16F}, {0.38F, 0.02F}, {-0.38F, 0.20F}},
        0.075F);
}
float SpringFoot(Vector2 p) { return Box(p, {0, -0.66F}, {0.54F, 0.12F}, 0.1F); }
// Sits high in the picture to leave room for the spring below; LowShoe is the same shape brought
// down to the middle.
float Shoe(Vector2 p) {
    return std::min(Box(p, {0.06F, 0.38F}, {0.56F, 0.17F}, 0.15F),
                    Box(p, {-0.26F, 0.58F}, {0.24F, 0.28F}, 0.12F));
}
float Sole(Vector2 p) { return Box(p, {0.06F, 0.24F}, {0.60F, 0.06F}, 0.05F); }

// A short, thick line under a disc is enough for a body. LargeFigure is built alike at more than
// twice the size, and GrowArrow points from the one towards the other.
float SmallFigure(Vector2 p) {
    return std::min(Disc(p, {-0.56F, -0.30F}, 0.15F),
                    Line(p, {-0.56F, -0.60F}, {-0.56F, -0.74F}, 0.13F));
}
float LargeFigure(Vector2 p) {
    return std::min(Disc(p, {0.22F, 0.52F}, 0.34F),
                    Line(p, {0.22F, -0.12F}, {0.22F, -0.58F}, 0.30F));
}
float GrowArrow(Vector2 p) {
    return std::min(Line(p, {-0.58F, 0.02F}, {-0.30F, 0.34F}, 0.06F),
                    Polygon(p, {{-0.42F, 0.42F}, {-0.22F, 0.20F}, {-0.20F, 0.46F}}, 0.05F));
}

// Shared by scooter and cart, so both bodies have to fit wheels at x = -0.56 and 0.56. The scooter
// draws them first and the cart last, over its body.
float Wheels(Vector2 p) {
    return std::min(Ring(p, {-0.56F, -0.58F}, 0.18F, 0.08F),
                    Ring(p, {0.56F, -0.58F}, 0.18F, 0.08F));
}
// The deck starts above the rear wheel's centre, and the second line is the fork, which comes down
// to the front wheel at x = 0.54.
float ScooterBody(Vector2 p) {
    return std::min(Path(p, {{-0.56F, -0.46F}, {0.28F, -0.46F}, {0.44F, 0.44F}}, 0.1F),
                    Line(p, {0.44F, 0.1F}, {0.54F, -0.42F}, 0.07F));
}
float ScooterGrip(Vector2 p) { return Line(p, {0.20F, 0.60F}, {0.60F, 0.50F}, 0.09F); }

float CartBody(Vector2 p) {
    return Polygon(
        p, {{-0.76F, -0.44F}, {-0.76F, 0.0F}, {0.16F, 0.0F}, {0.72F, -0.12F}, {0.76F, -0.44F}},
        0.1F);
}
// The foot of the glass, like that of the seat, lies at the body's upper edge. Both are drawn
// before CartBody, which covers what reaches into it.
float CartGlass(Vector2 p) { return Line(p, {0.22F, 0.06F}, {0.04F, 0.46F}, 0.07F); }
float CartSeat(Vector2 p) { return Line(p, {-0.34F, 0.08F}, {-0.42F, 0.40F}, 0.1F); }

float BlasterBody(Vector2 p) {
    return std::min(Box(p, {-0.06F, 0.22F}, {0.56F, 0.2F}, 0.12F),
                    Line(p, {-0.34F, 0.1F}, {-0.46F, -0.52F}, 0.15F));
}
float BlasterNose(Vector2 p) {
    return std::min(Box(p, {0.62F, 0.22F}, {0.12F, 0.13F}, 0.05F), Disc(p, {0.84F, 0.22F}, 0.12F));
}
// Reaches down to y = 0.26 while the body goes up to 0.42. The tank is drawn first, so the body
// hides the overlap and the tank seems to sit in it.
float BlasterTank(Vector2 p) { return Disc(p, {-0.06F, 0.5F}, 0.24F); }

// Gives all parts of the rocket the same lean of 35 degrees, so they can be written as if it stood
// upright. The parameter is a plain function pointer: a lambda fits as long as it captures
// nothing.
float Turned45(Vector2 p, float (*shape)(Vector2)) { return shape(Turned(p, -35)); }
float RocketBody(Vector2 p) {
    return Turned45(p, [](Vector2 q) {
        // What the two circles share is a slim body with a point at either end: 0.84 - 0.52 = 0.32
        // to each side, and from y = -0.56 to 0.76 before the turn.
        return std::max(Disc(q, {-0.52F, 0.10F}, 0.84F), Disc(q, {0.52F, 0.10F}, 0.84F));
    });
}
float RocketFins(Vector2 p) {
    return Turned45(p, [](Vector2 q) {
        // The fold comes after the turn, so the fins mirror each other across the rocket's own
        // axis and not across the picture's.
        q.x = std::abs(q.x);
        return Polygon(q, {{0.20F, -0.10F}, {0.46F, -0.48F}, {0.18F, -0.40F}}, 0.06F);
    });
}
float RocketWindow(Vector2 p) {
    return Turned45(p, [](Vector2 q) { return Disc(q, {0, 0.22F}, 0.13F); });
}
float RocketFire(Vector2 p) {
    return Turned45(p, [](Vector2 q) {
        return Polygon(q, {{-0.10F, -0.54F}, {0.10F, -0.54F}, {0, -0.86F}}, 0.06F);
    });
}

float Canopy(Vector2 p) {
    // The second term keeps the part of the disc above y = 0.12.
    float dome = std::max(Disc(p, {0, 0.12F}, 0.74F), 0.12F - p.y);
    // Three discs bite arches out of the lower edge. At y = 0.12 they are 0.46 wide and stand 0.5
    // apart, so narrow points stay between them.
    for (float x : {-0.5F, 0.0F, 0.5F}) dome = Cut(dome, Disc(p, {x, 0.06F}, 0.24F));
    return dome;
}
float CanopyMiddle(Vector2 p) {
    // An ellipse with the height of the dome and 0.38 to each side. The larger of its value and
    // Canopy's keeps the stripe within the canopy, with the same arches. The factor 0.4 makes up
    // for the squeezed x, in which values grow about twice as fast.
    Vector2 q((p.x) / 0.38F, p.y - 0.12F);
    return std::max(Canopy(p), (glm::length(Vector2(q.x * 0.74F, q.y)) - 0.74F) * 0.4F);
}
// The lines come together at (0, -0.62), which the rider's disc covers. The canopy is drawn after
// them and lies over what reaches into it.
float Lines(Vector2 p) {
    return std::min({Line(p, {-0.68F, 0.14F}, {0, -0.62F}, 0.03F),
                     Line(p, {0.68F, 0.14F}, {0, -0.62F}, 0.03F),
                     Line(p, {0, 0.20F}, {0, -0.62F}, 0.03F)});
}
float Rider(Vector2 p) { return Disc(p, {0, -0.68F}, 0.15F); }

float Balloon(Vector2 p) {
    // Stretching x by 1.12 makes the balloon narrower than high: 0.54 to each side against 0.60.
    // It ends at 0.24 - 0.60 = -0.36, where the knot begins.
    Vector2 q((p.x) * 1.12F, p.y - 0.24F);
    return std::min(glm::length(q) - 0.60F,
                    Polygon(p, {{-0.08F, -0.46F}, {0.08F, -0.46F}, {0, -0.36F}}, 0.05F));
}
float BalloonShine(Vector2 p) { return Arc(p, {0, 0.24F}, 0.38F, 110, 160, 0.06F); }
float String(Vector2 p) {
    return Path(p, {{0, -0.48F}, {0.08F, -0.62F}, {-0.06F, -0.76F}, {0.02F, -0.90F}}, 0.03F);
}

float BigStar(Vector2 p) { return StarAt(p, {-0.14F, -0.10F}, 0.72F); }
float SmallStars(Vector2 p) {
    return std::min(StarAt(p, {0.60F, 0.56F}, 0.30F), StarAt(p, {0.64F, -0.54F}, 0.22F));
}

float Bomb(Vector2 p) { return Disc(p, {-0.08F, -0.16F}, 0.60F); }
// The neck is turned about the picture's centre, not the bomb's. It is drawn before Bomb, which
// covers its lower end.
float BombNeck(Vector2 p) { return Box(Turned(p, -40), {0.0F, 0.46F}, {0.17F, 0.12F}, 0.05F); }
// The arc runs from the neck to about (0.75, 0.61), next to the centre of Spark. Moving one of the
// three means moving the others.
float Fuse(Vector2 p) { return Arc(p, {0.62F, 0.38F}, 0.26F, 60, 190, 0.045F); }
float Spark(Vector2 p) { return StarAt(p, {0.72F, 0.66F}, 0.24F); }
float BombShine(Vector2 p) { return Arc(p, {-0.08F, -0.16F}, 0.40F, 105, 160, 0.055F); }

// Stands 0.10 to the left, from x = -0.78 to 0.58, which makes room for the lever. Window and
// signs are centred on the same -0.10.
float SlotBox(Vector2 p) { return Box(p, {-0.10F, 0}, {0.68F, 0.62F}, 0.2F); }
// Starts on the right edge of the box at x = 0.58 and is drawn before it, so the round end does
// not show on the box.
float SlotLever(Vector2 p) {
    return std::min(Path(p, {{0.58F, -0.10F}, {0.78F, -0.10F}, {0.78F, 0.36F}}, 0.06F),
                    Disc(p, {0.78F, 0.44F}, 0.13F));
}
float SlotWindow(Vector2 p) { return Box(p, {-0.10F, 0.04F}, {0.52F, 0.28F}, 0.1F); }
float SlotSigns(Vector2 p) {
    return std::min({StarAt(p, {-0.44F, 0.04F}, 0.17F), StarAt(p, {-0.10F, 0.04F}, 0.17F),
                     StarAt(p, {0.24F, 0.04F}, 0.17F)});
}

// Rim and face serve three coins, with a border of 0.86 - 0.66 = 0.20. The sign on top has to stay
// within the face's 0.66.
float CoinRim(Vector2 p) { return Disc(p, {0, 0}, 0.86F); }
float CoinFace(Vector2 p) { return Disc(p, {0, 0}, 0.66F); }
float CoinBar(Vector2 p) { return Box(p, {0, 0}, {0.11F, 0.36F}, 0.1F); }
float CoinArrow(Vector2 p) {
    return std::min(Path(p, {{-0.3F, -0.02F}, {0, 0.3F}, {0.3F, -0.02F}}, 0.1F),
                    Path(p, {{-0.3F, -0.34F}, {0, -0.02F}, {0.3F, -0.34F}}, 0.1F));
}
float Gem(Vector2 p) {
    return Polygon(p,
                   {{-0.42F, 0.52F}, {0.42F, 0.52F}, {0.74F, 0.12F}, {0, -0.7F}, {-0.74F, 0.12F}});
}
// Smaller than the gem and inside its outline, with white that fades from one colour to the other,
// so the gem's own colours show through.
float GemShine(Vector2 p) {
    return Polygon(p, {{-0.24F, 0.38F}, {0.24F, 0.38F}, {0.3F, 0.1F}, {0, -0.36F}, {-0.3F, 0.1F}},
                   0.03F);
}

float ChestBody(Vector2 p) { return Box(p, {0, -0.3F}, {0.74F, 0.4F}, 0.1F); }
float ChestLid(Vector2 p) {
    // The cut takes away what lies below y = 0.06. The large corners of 0.34 remain at the top and
    // the lower edge is straight. The body reaches up to 0.1, so lid and body overlap and no slit
    // opens.
    return Cut(Box(p, {0, 0.1F}, {0.78F, 0.52F}, 0.34F), Box(p, {0, -0.5F}, {1, 0.56F}, 0));
}
float ChestBands(Vector2 p) {
    // The level band covers y from 0 to 0.12 and so hides the seam between lid and body at 0.06.
    // The upright ones run over both, down to the bottom of the chest at -0.70.
    return std::min({Box(p, {-0.5F, -0.06F}, {0.08F, 0.64F}, 0.05F),
                     Box(p, {0.5F, -0.06F}, {0.08F, 0.64F}, 0.05F),
                     Box(p, {0, 0.06F}, {0.78F, 0.06F}, 0.05F)});
}
float ChestLock(Vector2 p) { return Box(p, {0, 0}, {0.15F, 0.18F}, 0.08F); }

float Roof(Vector2 p) { return std::max(Disc(p, {0, -0.02F}, 0.8F), 0.02F - p.y); }
float RoofMiddle(Vector2 p) {
    // With x taken 2.4 times, the disc shrinks to 0.33 on each side but keeps its height. The cut
    // at 0.02 has to be the one in Roof, or the stripe would stick out below.
    return std::max(Disc(Vector2(p.x * 2.4F, p.y), {0, -0.02F}, 0.8F), 0.02F - p.y);
}
float Handle(Vector2 p) {
    // The stick goes up behind the roof, which is drawn later. The hook is the lower half of a
    // circle that starts at (0, -0.6), just where the stick ends.
    return std::min(Line(p, {0, 0.1F}, {0, -0.6F}, 0.05F),
                    Arc(p, {0.14F, -0.6F}, 0.14F, 180, 360, 0.05F));
}

// --- Practice courses, seen from the side

float Stairs(Vector2 p) {
    float nearest = 1e9F;
    for (float i : {0.0F, 1.0F, 2.0F, 3.0F}) {
        // Four steps, each 0.4 to the right and 0.3 above the last: (-0.6, -0.5), (-0.2, -0.2),
        // (0.2, 0.1), (0.6, 0.4). They are 0.34 wide, which leaves 0.06 between neighbours.
        nearest =
            std::min(nearest, Box(p, {-0.6F + 0.4F * i, -0.5F + 0.3F * i}, {0.17F, 0.08F}, 0.05F));
    }
    return nearest;
}
float Rails(Vector2 p) {
    return std::min({Box(p, {-0.5F, -0.3F}, {0.28F, 0.07F}, 0.05F),
                     Box(p, {0.02F, -0.1F}, {0.07F, 0.07F}, 0.05F),
                     Box(p, {0.52F, 0.1F}, {0.28F, 0.07F}, 0.05F)});
}
float Dots(Vector2 p) {
    return std::min({Box(p, {-0.5F, -0.5F}, {0.12F, 0.07F}, 0.05F),
                     Box(p, {0.4F, -0.2F}, {0.12F, 0.07F}, 0.05F),
                     Box(p, {-0.4F, 0.1F}, {0.12F, 0.07F}, 0.05F),
                     Box(p, {0.5F, 0.4F}, {0.12F, 0.07F}, 0.05F)});
}
// The same place in all three courses, with the lowest point at y = 0.13. Blocks of a new course
// have to leave that spot free, since this layer lies over them.
float Jumper(Vector2 p) {
    return std::min(Disc(p, {-0.06F, 0.62F}, 0.13F),
                    Line(p, {-0.06F, 0.4F}, {-0.12F, 0.22F}, 0.09F));
}
// The ground of the course pictures. It nearly fills the picture, so it has to be the first layer.
float Field(Vector2 p) { return Box(p, {0, 0}, {0.96F, 0.96F}, 0.2F); }

// --- Quests and events of the park

float Leaf(Vector2 p) {
    Vector2 q = Turned(p, 40);
    // The part that two circles share has a point at both ends: 0.44 to each side, from y = -0.69
    // to 0.81 before the turn.
    return std::max(Disc(q, {-0.42F, 0.06F}, 0.86F), Disc(q, {0.42F, 0.06F}, 0.86F));
}
float LeafVeins(Vector2 p) {
    // The turn has to equal the one in Leaf, or the veins would leave the middle. The long vein
    // goes down to -0.9, past the leaf's end at -0.69, and so makes the stalk.
    Vector2 q = Turned(p, 40);
    return std::min({Line(q, {0, 0.62F}, {0, -0.9F}, 0.045F),
                     Line(q, {0, 0.02F}, {0.24F, 0.28F}, 0.035F),
                     Line(q, {0, -0.22F}, {-0.26F, 0.04F}, 0.035F)});
}
float Crowned(Vector2 p) {
    return Polygon(p,
                   {{-0.7F, 0.42F},
                    {-0.34F, 0.02F},
                    {0, 0.62F},
                    {0.34F, 0.02F},
                    {0.7F, 0.42F},
                    {0.56F, -0.5F},
                    {-0.56F, -0.5F}},
                   0.08F);
}
float CrownStones(Vector2 p) {
    return std::min({Disc(p, {0, -0.24F}, 0.13F), Disc(p, {0.34F, -0.26F}, 0.1F),
                     Disc(p, {-0.34F, -0.26F}, 0.1F)});
}
float Cup(Vector2 p) {
    // The disc would reach up to 0.82; the second term cuts it level at 0.62 for the brim.
    float bowl = std::max(Disc(p, {0, 0.3F}, 0.52F), p.y - 0.62F);
    return std::min(
        {bowl, Line(p, {0, -0.1F}, {0, -0.46F}, 0.09F), Box(p, {0, -0.6F}, {0.36F, 0.12F}, 0.06F)});
}
// The rings are centred on the bowl's edge at x = 0.52. They are drawn before Cup, so their inner
// halves vanish behind it and handles remain.
float CupHandles(Vector2 p) { return Ring({std::abs(p.x), p.y}, {0.52F, 0.32F}, 0.22F, 0.07F); }
float CupStar(Vector2 p) { return StarAt(p, {0, 0.22F}, 0.24F); }
// --- Animals that are rescued

float GiraffeNeck(Vector2 p) { return Line(p, {-0.3F, -0.84F}, {0.06F, 0.2F}, 0.24F); }
float GiraffeHead(Vector2 p) {
    return std::min(Line(p, {0.06F, 0.3F}, {0.36F, 0.16F}, 0.27F),
                    Line(p, {-0.18F, 0.46F}, {-0.4F, 0.54F}, 0.09F));
}
float GiraffeHorns(Vector2 p) {
    return std::min({Line(p, {-0.02F, 0.5F}, {-0.08F, 0.78F}, 0.045F),
                     Disc(p, {-0.08F, 0.8F}, 0.09F), Line(p, {0.18F, 0.5F}, {0.2F, 0.76F}, 0.045F),
                     Disc(p, {0.2F, 0.8F}, 0.09F)});
}
float GiraffeSpots(Vector2 p) {
    return std::min({Disc(p, {-0.26F, -0.62F}, 0.13F), Disc(p, {-0.04F, -0.34F}, 0.11F),
                     Disc(p, {-0.2F, -0.12F}, 0.09F), Disc(p, {-0.02F, 0.36F}, 0.08F)});
}
float GiraffeFace(Vector2 p) {
    return std::min(Disc(p, {0.2F, 0.34F}, 0.065F), Disc(p, {0.5F, 0.16F}, 0.035F));
}
// The part of the disc above y = -0.22. Its straight edge is covered by TurtleRim, which spans
// -0.38 to -0.18 and is drawn later.
float TurtleShell(Vector2 p) { return std::max(Disc(p, {-0.12F, -0.22F}, 0.64F), -0.22F - p.y); }
float TurtlePlates(Vector2 p) {
    return std::min({Disc(p, {-0.12F, 0.12F}, 0.15F), Disc(p, {-0.46F, -0.02F}, 0.11F),
                     Disc(p, {0.22F, -0.02F}, 0.11F)});
}
float TurtleRim(Vector2 p) { return Line(p, {-0.72F, -0.28F}, {0.5F, -0.28F}, 0.1F); }
// Neck, head and two legs in one shape. It is the first layer, so shell and rim hide where they
// are attached.
float TurtleBody(Vector2 p) {
    return std::min({Line(p, {0.46F, -0.26F}, {0.66F, 0.02F}, 0.13F), Disc(p, {0.7F, 0.1F}, 0.2F),
                     Line(p, {-0.46F, -0.4F}, {-0.5F, -0.6F}, 0.13F),
                     Line(p, {0.24F, -0.4F}, {0.28F, -0.6F}, 0.13F)});
}
float TurtleFace(Vector2 p) { return Disc(p, {0.76F, 0.14F}, 0.05F); }
// A sign for the coin, at most 0.43 from the middle and so well within CoinFace. It has nothing to
// do with the Paw in Icons.cpp: both stand in unnamed namespaces, so the names do not clash.
float Paw(Vector2 p) {
    return std::min({Disc(p, {0, -0.14F}, 0.24F), Disc(p, {-0.28F, 0.1F}, 0.11F),
                     Disc(p, {-0.1F, 0.28F}, 0.11F), Disc(p, {0.12F, 0.28F}, 0.11F),
                     Disc(p, {0.3F, 0.1F}, 0.11F)});
}
float Shirt(Vector2 p) {
    // One sleeve is described and the fold gives the other. The parameter is a copy, so the
    // caller's point stays as it was.
    p.x = std::abs(p.x);
    float body = std::min(
        Box(p, {0, -0.16F}, {0.42F, 0.56F}, 0.08F),
        Polygon(p, {{0.16F, 0.56F}, {0.78F, 0.18F}, {0.58F, -0.08F}, {0.2F, 0.14F}}, 0.06F));
    return Cut(body, Disc(p, {0, 0.52F}, 0.2F));
}
float ShirtSign(Vector2 p) { return StarAt(p, {0, -0.1F}, 0.24F); }
float Glasses(Vector2 p) {
    p.x = std::abs(p.x);
    // The bridge goes from 30 to 150 degrees, the same on both sides of the middle, so the fold
    // does not harm it.
    return std::min({Ring(p, {0.42F, 0}, 0.3F, 0.08F), Arc(p, {0, -0.04F}, 0.16F, 30, 150, 0.05F),
                     Line(p, {0.74F, 0.1F}, {0.88F, 0.24F}, 0.05F)});
}
// Ends at the middle of the frame's stroke, which covers 0.22 to 0.38. Drawn first, its edge is
// hidden by the frame, while its half-clear colours show what is behind the picture.
float GlassesTint(Vector2 p) { return Disc({std::abs(p.x), p.y}, {0.42F, 0}, 0.3F); }
float Brim(Vector2 p) {
    // An ellipse about (0, -0.3): the value is zero where the length is 0.8, so it goes 0.8 / 0.9
    // = 0.89 to the sides and 0.8 / 3.4 = 0.24 up and down.
    return glm::length(Vector2(p.x * 0.9F, (p.y + 0.3F) * 3.4F)) * 0.5F - 0.4F;
}
// The upper part of the hat. It starts at y = -0.30, the middle of the brim, and lies over it;
// HatBand has the same width of 0.42 so as to end flush.
float Crown(Vector2 p) { return Box(p, {0, 0.12F}, {0.42F, 0.42F}, 0.2F); }
float HatBand(Vector2 p) { return Box(p, {0, -0.14F}, {0.42F, 0.09F}, 0.02F); }
float Laces(Vector2 p) {
    return std::min(Line(p, {-0.02F, 0.52F}, {0.14F, 0.42F}, 0.04F),
                    Line(p, {0.1F, 0.46F}, {0.26F, 0.36F}, 0.04F));
}
// Adding to the point's y moves the shape down: the shoe's middle goes from 0.38 to -0.04. Shoe,
// sole and laces must all go through here to stay together.
float Lower(Vector2 p, float (*shape)(Vector2)) { return shape({p.x, p.y + 0.42F}); }
float LowShoe(Vector2 p) { return Lower(p, Shoe); }
float LowSole(Vector2 p) { return Lower(p, Sole); }
float LowLaces(Vector2 p) { return Lower(p, Laces); }
float Bubble(Vector2 p) {
    return std::min(Box(p, {0, 0.12F}, {0.72F, 0.46F}, 0.3F),
                    Polygon(p, {{-0.34F, -0.2F}, {0.04F, -0.3F}, {-0.44F, -0.7F}}, 0.05F));
}
float Words(Vector2 p) {
    return std::min(
        {Disc(p, {-0.34F, 0.12F}, 0.1F), Disc(p, {0, 0.12F}, 0.1F), Disc(p, {0.34F, 0.12F}, 0.1F)});
}
float BenchSeat(Vector2 p) {
    return std::min(Box(p, {0, -0.1F}, {0.78F, 0.1F}, 0.06F),
                    Box(p, {0, 0.34F}, {0.78F, 0.14F}, 0.06F));
}
// The lower line is a leg, the upper one holds the back. Both begin behind the seat, which is
// drawn after them.
float BenchLegs(Vector2 p) {
    p.x = std::abs(p.x);
    return std::min(Line(p, {0.54F, -0.1F}, {0.62F, -0.62F}, 0.07F),
                    Line(p, {0.54F, 0.3F}, {0.54F, -0.1F}, 0.05F));
}
float PhotoCase(Vector2 p) {
    return std::min(Box(p, {0, -0.08F}, {0.76F, 0.48F}, 0.16F),
                    Box(p, {0, 0.42F}, {0.28F, 0.14F}, 0.08F));
}
float PhotoLens(Vector2 p) { return Disc(p, {0, -0.08F}, 0.32F); }
float PhotoGlass(Vector2 p) { return Disc(p, {0, -0.08F}, 0.2F); }
// The lower wave is the upper one moved 0.2 to the right and 0.3 down, with one point less, so
// that the crests do not stand above each other.
float Waves(Vector2 p) {
    return std::min(
        Path(p, {{-0.8F, -0.42F}, {-0.4F, -0.26F}, {0, -0.42F}, {0.4F, -0.26F}, {0.8F, -0.42F}},
             0.08F),
        Path(p, {{-0.6F, -0.72F}, {-0.2F, -0.56F}, {0.2F, -0.72F}, {0.6F, -0.56F}}, 0.08F));
}
float Blossoms(Vector2 p) {
    return std::min({Disc(p, {-0.34F, 0.36F}, 0.27F), Disc(p, {0.34F, 0.36F}, 0.27F),
                     Disc(p, {0, 0.58F}, 0.27F)});
}
// Same centres as in Blossoms; the two lists have to be changed together.
float BlossomHearts(Vector2 p) {
    return std::min(
        {Disc(p, {-0.34F, 0.36F}, 0.1F), Disc(p, {0.34F, 0.36F}, 0.1F), Disc(p, {0, 0.58F}, 0.1F)});
}
// Both stems start at (0, -0.3), behind the wrapping that is drawn over them, and show above its
// upper edge.
float Greens(Vector2 p) {
    return std::min(Line(p, {0, -0.3F}, {-0.5F, 0.16F}, 0.1F),
                    Line(p, {0, -0.3F}, {0.5F, 0.16F}, 0.1F));
}
float Wrapping(Vector2 p) {
    return Polygon(p, {{-0.46F, 0.14F}, {0.46F, 0.14F}, {0.12F, -0.74F}, {-0.12F, -0.74F}}, 0.06F);
}
// At y = -0.3 the wrapping is 0.29 wide to each side before its corners are rounded, so 0.3 spans
// it from edge to edge.
float Ribbon(Vector2 p) { return Box(p, {0, -0.3F}, {0.3F, 0.07F}, 0.05F); }
// Dividing the shifted point by 0.58 shrinks the leaf and puts it at y = 0.3. Multiplying the
// result by 0.58 turns the distance back into the units of the picture, so that its border is as
// sharp as the others. SmallVeins needs the same numbers.
float SmallLeaf(Vector2 p) { return Leaf((p - Vector2(0, 0.3F)) / 0.58F) * 0.58F; }
float SmallVeins(Vector2 p) { return LeafVeins((p - Vector2(0, 0.3F)) / 0.58F) * 0.58F; }

// Builds the list anew when called. The order of layers matters: CoinRim with radius 0.86 would
// hide CoinFace with 0.66 if it came later. Two equal colours give a flat layer, two different
// ones a shaded one. The dim animals leave out the small details, which could not be seen in a
// single colour.
std::vector<ItemPicture> Pictures() {
    const Color white = Hex("#FFFFFF");
    const Color shine = Hex("#FFFFFFC0");
    const Color metal = Hex("#8E94AC");
    const Color dark = Hex("#3C4058");
    const Color yellow = Hex("#FFD65E");
    const Color orange = Hex("#FF9F43");
    const Color red = Hex("#FF7A8C");
    const Color deepRed = Hex("#F2486B");
    const Color sky = Hex("#9BE1FF");
    const Color blue = Hex("#4FA9F2");
    const Color lilac = Hex("#C6A8FF");
    const Color violet = Hex("#8A66E3");
    const Color mint = Hex("#8BE3C0");
    const Color green = Hex("#34B98B");
    const Color dim = Hex("#A39CB0");
    return {
        {"bubbles",
         {{BigBubble, sky, blue},
          {SmallBubble, lilac, violet},
          {TinyBubble, mint, green},
          {BubbleShine, shine, shine}}},
        {"superjump",
         {{Spring, metal, metal},
          {SpringFoot, yellow, orange},
          {Shoe, red, deepRed},
          {Sole, white, white}}},
        {"giant",
         {{SmallFigure, lilac, lilac}, {GrowArrow, orange, orange}, {LargeFigure, lilac, violet}}},
        {"scooter", {{Wheels, dark, dark}, {ScooterBody, mint, green}, {ScooterGrip, dark, dark}}},
        {"cart",
         {{CartGlass, metal, metal},
          {CartSeat, white, metal},
          {CartBody, red, deepRed},
          {Wheels, dark, dark}}},
        {"rocket",
         {{RocketFire, orange, yellow},
          {RocketFins, red, deepRed},
          {RocketBody, white, Hex("#D5DBEC")},
          {RocketWindow, sky, blue}}},
        {"parachute",
         {{Lines, metal, metal},
          {Canopy, red, deepRed},
          {CanopyMiddle, white, Hex("#FFE1E7")},
          {Rider, yellow, orange}}},
        {"balloon",
         {{String, metal, metal}, {Balloon, red, deepRed}, {BalloonShine, shine, shine}}},
        {"blaster",
         {{BlasterTank, sky, blue}, {BlasterBody, red, deepRed}, {BlasterNose, yellow, orange}}},
        {"stars", {{BigStar, yellow, orange}, {SmallStars, lilac, violet}}},
        {"countbomb",
         {{Fuse, metal, metal},
          {Spark, yellow, orange},
          {BombNeck, metal, dark},
          {Bomb, Hex("#5A5F7E"), Hex("#2B2E40")},
          {BombShine, shine, shine}}},
        {"slot",
         {{SlotLever, red, deepRed},
          {SlotBox, lilac, violet},
          {SlotWindow, white, white},
          {SlotSigns, yellow, orange}}},
        {"TreasureBoxIcon",
         {{ChestBody, Hex("#D79A66"), Hex("#B4733F")},
          {ChestLid, Hex("#E8B07C"), Hex("#CF8D55")},
          {ChestBands, yellow, orange},
          {ChestLock, Hex("#FFE79A"), yellow}}},
        {"coin",
         {{CoinRim, yellow, orange},
          {CoinFace, Hex("#FFE79A"), yellow},
          {CoinBar, orange, orange}}},
        {"jump_coin",
         {{CoinRim, sky, blue}, {CoinFace, Hex("#D5F2FF"), sky}, {CoinArrow, blue, blue}}},
        {"vokk", {{Gem, lilac, violet}, {GemShine, shine, Hex("#FFFFFF40")}}},
        {"umbrella",
         {{Handle, metal, metal}, {Roof, red, deepRed}, {RoofMiddle, white, Hex("#FFE1E7")}}},
        {"shoes",
         {{Spring, metal, metal},
          {SpringFoot, sky, blue},
          {Shoe, mint, green},
          {Sole, white, white}}},
        {"course_blue_1", {{Field, sky, blue}, {Stairs, white, white}, {Jumper, yellow, orange}}},
        {"course_blue_2", {{Field, sky, blue}, {Rails, white, white}, {Jumper, yellow, orange}}},
        {"event_park", {{Leaf, orange, deepRed}, {LeafVeins, Hex("#FFE1A8"), Hex("#FFE1A8")}}},
        {"event_tower", {{Crowned, yellow, orange}, {CrownStones, red, deepRed}}},
        {"park_trophy",
         {{CupHandles, orange, orange}, {Cup, yellow, orange}, {CupStar, white, white}}},
        {"rescue_coin",
         {{CoinRim, lilac, violet}, {CoinFace, Hex("#EADCFF"), lilac}, {Paw, violet, violet}}},
        {"giraffe",
         {{GiraffeHorns, Hex("#C98552"), Hex("#C98552")},
          {GiraffeNeck, yellow, Hex("#F2BE52")},
          {GiraffeHead, Hex("#FFE08A"), yellow},
          {GiraffeSpots, Hex("#D99A5E"), Hex("#C98552")},
          {GiraffeFace, dark, dark}}},
        {"giraffedim",
         {{GiraffeHorns, dim, dim}, {GiraffeNeck, dim, dim}, {GiraffeHead, dim, dim}}},
        {"turtle",
         {{TurtleBody, Hex("#BDEBD0"), mint},
          {TurtleShell, mint, green},
          {TurtlePlates, Hex("#D6F5C8"), Hex("#B9E6B4")},
          {TurtleRim, Hex("#FFE9B8"), Hex("#FFD98A")},
          {TurtleFace, dark, dark}}},
        {"turtledim", {{TurtleBody, dim, dim}, {TurtleShell, dim, dim}, {TurtleRim, dim, dim}}},
        {"bouquet",
         {{Greens, mint, green},
          {Blossoms, Hex("#FFC2D4"), red},
          {BlossomHearts, yellow, orange},
          {Wrapping, white, Hex("#E6E1F5")},
          {Ribbon, red, deepRed}}},
        {"shirt", {{Shirt, sky, blue}, {ShirtSign, white, white}}},
        {"glasses", {{GlassesTint, Hex("#9BE1FF80"), Hex("#4FA9F280")}, {Glasses, dark, dark}}},
        {"hat", {{Brim, yellow, orange}, {Crown, Hex("#FFE79A"), yellow}, {HatBand, red, deepRed}}},
        {"trainers", {{LowShoe, mint, green}, {LowSole, metal, metal}, {LowLaces, white, white}}},
        {"park_hello", {{Bubble, sky, blue}, {Words, white, white}}},
        {"park_rest", {{BenchLegs, metal, dark}, {BenchSeat, orange, Hex("#D97B2E")}}},
        {"park_photo",
         {{PhotoCase, lilac, violet}, {PhotoLens, white, white}, {PhotoGlass, sky, blue}}},
        {"park_secret", {{Waves, sky, blue}, {SmallLeaf, mint, green}, {SmallVeins, white, white}}},
        {"course_red_1", {{Field, red, deepRed}, {Dots, white, white}, {Jumper, yellow, orange}}},
    };
}

}  // namespace

void MakeItemPictures() {
    constexpr int side = 160;
    // The list that Pictures returns lives until the loop ends, so the references into it stay
    // valid. An entry such as coin goes to Item/coin.png, which makes a doubled name write to the
    // same path twice.
    for (const ItemPicture& item : Pictures()) {
        SavePicture(std::string("Item/") + item.name + ".png", Draw(side, item.layers));
    }
}
