/*
 * Builds the solid things of the zombie game's map, and one sound, and saves them under
 * minigame/Map. As with the pictures, a solid is a function whose value is negative inside, here
 * of a point in space with y upwards. A Piece joins a solid with its tone, and SavePieces turns a
 * list of pieces into one model, looking only within the box it is given. Small things go through
 * Save and lie around the origin, while the barrier stands on y = 0 and has a box of its own.
 */
#include "tools/make-content/zombies/ZombieThings.h"

#include <cmath>
#include <numbers>

#include "tools/make-content/common/Park.h"
#include "tools/make-content/common/Pieces.h"
#include "tools/make-content/common/Voices.h"

using engine::Vector2;
using engine::Vector3;
using park::Tone;
using pieces::Box;
using pieces::Piece;

namespace {

/// Around its middle, half a metre wide at most.
void Save(const char* name, const std::vector<Piece>& parts, float cell = 0.03F) {
    pieces::SavePieces(std::string("minigame/Map/") + name, parts, Vector3(-0.45F), Vector3(0.45F),
                       cell);
}

float Heart(Vector3 p) {
    // Stretching z makes the heart flatter than it is wide. It also makes the value grow up to 1.5
    // times too fast, which the factor of 0.7 below about evens out without moving the surface.
    Vector3 q(std::abs(p.x), p.y, p.z * 1.5F);
    float lobe = field::Limb(q, {0.105F, 0.09F, 0}, {0, -0.2F, 0}, 0.135F, 0.03F);
    return lobe * 0.7F;
}

float Star(Vector3 p) {
    constexpr float fifth = 2 * std::numbers::pi_v<float> / 5;
    float turn = std::atan2(p.x, p.y);
    // Turns the point back to the nearest of five arms, so the single limb along y is seen five
    // times. A point at 80 degrees is nearest to the arm at 72 and is handled as one at 8.
    turn -= std::round(turn / fifth) * fifth;
    float away = glm::length(Vector2(p.x, p.y));
    Vector3 q(std::abs(std::sin(turn)) * away, std::cos(turn) * away, p.z);
    return field::Limb(q, {0, 0, 0}, {0, 0.27F, 0}, 0.13F, 0.03F);
}

/// A sheet with two eyes.
float Ghost(Vector3 p) {
    float body = field::Limb(p, {0, 0.1F, 0}, {0, -0.14F, 0}, 0.17F, 0.21F);
    // The 7 has to be a whole number, so that the folds meet where the angle jumps from pi to -pi.
    float folds = 0.03F * std::sin(std::atan2(p.z, p.x) * 7);
    return std::max(body, -0.24F + folds - p.y);
}

float Shoe(Vector3 p) {
    float foot = field::Egg(p, {0, -0.08F, 0.06F}, {0.1F, 0.1F, 0.24F});
    float ankle = field::Limb(p, {0, -0.06F, -0.1F}, {0, 0.12F, -0.12F}, 0.09F, 0.095F);
    // Cuts the shoe flat at y = -0.13. The white sole added in MakeZombieThings reaches from about
    // -0.165 to -0.115 and hides the cut.
    return std::max(field::Join(foot, ankle, 0.08F), -0.13F - p.y);
}
float Wing(Vector3 p) {
    Vector3 q(std::abs(p.x), p.y, p.z);
    // Larger than any distance to a feather within the box of Save, so the first feather replaces
    // it.
    float wing = 1;
    for (int i = 0; i < 3; ++i) {
        Vector3 tip(0.14F + 0.02F * float(i), 0.2F - 0.1F * float(i), -0.36F + 0.06F * float(i));
        wing = std::min(wing, field::Limb(q, {0.1F, 0.02F, -0.1F}, tip, 0.035F, 0.025F));
    }
    return wing;
}

float Bottle(Vector3 p) {
    float belly = field::Ball(p, {0, -0.08F, 0}, 0.19F);
    return field::Join(belly, field::Limb(p, {0, 0, 0}, {0, 0.2F, 0}, 0.07F, 0.06F), 0.06F);
}
float Pot(Vector3 p) { return pieces::Plate(p, {0, -0.06F, 0}, 0.2F, 0.17F, 0.08F); }

/// Boards across two posts; half a metre wide, or as wide as a way.
std::vector<Piece> Fence(float half, float high) {
    // Captures are copies because the pieces are used after this function has returned.
    auto post = [=](Vector3 p) {
        return Box({std::abs(p.x), p.y, p.z}, {half * 0.72F, high / 2, 0}, {0.05F, high / 2, 0.05F},
                   0.015F);
    };
    auto board = [=](float at, float lean) -> Field {
        return [=](Vector3 p) {
            // Lowering y by lean times x tilts the board: with 0.05 its end at x = 0.95 is about
            // 0.05 higher than its middle. At z = 0.07 it just touches the front of the posts.
            return Box({p.x, p.y - lean * p.x, p.z}, {0, high * at, 0.07F},
                       {half, high * 0.11F, 0.025F}, 0.015F);
        };
    };
    return {{post, Tone(0x9B6B54)},
            {board(0.36F, 0.05F), Tone(0xE3A36F)},
            {board(0.78F, -0.07F), Tone(0xF2C08A)}};
}

}  // namespace

void MakeZombieThings() {
    Save("Heart", {{Heart, Tone(0xFF6E8E)}});
    Save("Star", {{Star, Tone(0xFFD65E)}});
    Save("Ghost", {{Ghost, Tone(0xF6F2FF)},
                   {[](Vector3 p) {
                        return field::Egg({std::abs(p.x), p.y, p.z}, {0.06F, 0.12F, 0.16F},
                                          {0.028F, 0.045F, 0.03F});
                    },
                    Tone(0x3A2C6E), true}});
    Save("Shoe",
         {{Shoe, Tone(0x5EB8F2)},
          {[](Vector3 p) { return Box(p, {0, -0.14F, 0.04F}, {0.1F, 0.025F, 0.24F}, 0.02F); },
           Tone(0xFFFFFF)},
          {Wing, Tone(0xFFFFFF), true}});
    Save("Fog", {{Bottle, Tone(0xB59CF0)},
                 {[](Vector3 p) { return pieces::Plate(p, {0, 0.22F, 0}, 0.05F, 0.05F, 0.015F); },
                  Tone(0xC08A66), true}});
    Save("Glue", {{Pot, Tone(0x8FD468)},
                  {[](Vector3 p) { return pieces::Plate(p, {0, 0.13F, 0}, 0.17F, 0.035F, 0.02F); },
                   Tone(0xF6F2FF)}});
    std::vector<Piece> small = Fence(0.3F, 0.42F);
    for (Piece& piece : small) {
        // The fence stands on y = 0, so half its height of 0.42 is taken off to centre it. The old
        // solid is copied into the new one first; a solid that looked itself up in the piece would
        // call itself without end.
        piece.solid = [solid = piece.solid](Vector3 p) { return solid(p + Vector3(0, 0.21F, 0)); };
    }
    Save("Fence", small);
    pieces::SavePieces("minigame/Map/Barrier", Fence(0.95F, 0.95F), {-1.1F, -0.1F, -0.3F},
                       {1.1F, 1.2F, 0.3F}, 0.05F);
    SaveVoices("minigame/Map/gold", 0.5, Notes({19, 24}, 0.07, 0.4, 0.3F));
}
