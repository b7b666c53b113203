/*
 * Models a giraffe and a turtle as distance fields, has them saved as pieces, and writes the clips
 * and the motion graph that move them. Bodies and legs are separate models, and a leg has its hip
 * at the origin, so turning it swings it from the hip. SaveGait makes a clip from a few numbers:
 * four leg tracks, a leaning body and a body that rises. The graph finds these clips by their
 * paths, so a name changed in SaveGaits must change in the graph too.
 */
#include "tools/make-content/vehicles/Animals.h"

#include <cmath>
#include <numbers>

#include "tools/make-content/common/Clips.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/MapParts.h"
#include "tools/make-content/common/Park.h"
#include "tools/make-content/common/Pieces.h"
#include "tools/make-content/vehicles/Vehicles.h"

using engine::Vector3;
using park::Tone;
using namespace pieces;

namespace {

/// The part of the skin that lies in the spots, a little raised.
Field Painted(const Field& skin, const Field& spots) {
    // Shrinking the distance by 0.007 grows the skin by that much, and the larger of the two keeps
    // only what lies within the spots. Without the growth both surfaces would coincide and
    // flicker. The fields are copied, since the result outlives the arguments.
    return [=](Vector3 p) { return std::max(skin(p) - 0.007F, spots(p)); };
}
/// Balls along a line, on both sides.
float Spots(Vector3 p, std::initializer_list<Vector3> places, float radius) {
    // Larger than any distance that matters near the surface. Places are given on the positive
    // side of x; one with x = 0 is its own mirror image.
    float nearest = 1;
    for (Vector3 place : places) nearest = std::min(nearest, field::Ball(Both(p), place, radius));
    return nearest;
}

/// As high as a child's shoulder at its back. The ground is at 0, the legs hang at its hips.
void Giraffe() {
    // Blended in steps, with a width for each joint: wide from body to neck, narrower from head to
    // nose. The ears are added by a plain minimum and keep a crisp edge against the head.
    Field skin = [](Vector3 p) {
        float body = field::Egg(p, {0, 0.98F, 0}, {0.25F, 0.24F, 0.46F});
        float neck = field::Limb(p, {0, 1.04F, 0.30F}, {0, 1.86F, 0.62F}, 0.15F, 0.09F);
        float head = field::Egg(p, {0, 1.95F, 0.72F}, {0.12F, 0.12F, 0.19F});
        float nose = field::Egg(p, {0, 1.89F, 0.86F}, {0.085F, 0.075F, 0.10F});
        float ears = field::Egg(Both(p), {0.17F, 2.02F, 0.64F}, {0.09F, 0.035F, 0.045F});
        return field::Join(field::Join(body, neck, 0.16F),
                           std::min(field::Join(head, nose, 0.08F), ears), 0.06F);
    };
    auto spots = [](Vector3 p) {
        // The centres lie near the skin, so that each ball cuts a round patch out of it. A centre
        // that no longer follows the body after a change loses its spot.
        float large = Spots(p,
                            {{0.24F, 1.04F, 0.20F},
                             {0.25F, 1.00F, -0.08F},
                             {0.20F, 1.05F, -0.33F},
                             {0.10F, 1.22F, 0.05F},
                             {0.09F, 1.20F, -0.22F},
                             {0.20F, 0.84F, 0.08F},
                             {0.19F, 0.85F, -0.24F}},
                            0.10F);
        // Smaller, because the neck is thinner. The last two lie in the middle, along the back of
        // the neck.
        float small = Spots(p,
                            {{0.13F, 1.26F, 0.38F},
                             {0.12F, 1.46F, 0.50F},
                             {0.10F, 1.64F, 0.52F},
                             {0.10F, 1.78F, 0.62F},
                             {0.0F, 1.40F, 0.33F},
                             {0.0F, 1.62F, 0.42F}},
                            0.065F);
        return std::min(large, small);
    };
    const engine::Color yellow = Tone(0xFAD27A);
    const engine::Color brown = Tone(0xC98552);
    // The two corners at the end must enclose all the pieces. The horns reach up to 2.19 + 0.032,
    // the tail down to 0.74 - 0.045 = 0.695, so a longer neck or tail needs a larger box.
    SavePieces(
        "vehicles/Giraffe",
        {{skin, yellow},
         {Painted(skin, spots), brown, true},
         {[](Vector3 p) {
              // Its mane, its tail and its horns.
              float mane = field::Limb(p, {0, 1.24F, 0.24F}, {0, 1.96F, 0.52F}, 0.05F, 0.04F);
              float tail = field::Limb(p, {0, 1.06F, -0.43F}, {0, 0.74F, -0.56F}, 0.02F, 0.045F);
              float horn = field::Limb(Both(p), {0.055F, 2.04F, 0.66F}, {0.065F, 2.19F, 0.62F},
                                       0.016F, 0.032F);
              return std::min({mane, tail, horn});
          },
          brown, true},
         {[](Vector3 p) {
              return field::Egg(Both(p), {0.105F, 1.985F, 0.80F}, {0.022F, 0.036F, 0.028F});
          },
          Tone(0x4A3B4E), true}},
        {-0.4F, 0.6F, -0.7F}, {0.4F, 2.3F, 1.1F});
    // The hoof ends at -0.80 - 0.06 = -0.86, so the hips belong 0.86 above the ground. The top
    // reaches a little above the hip and stays hidden in the body while the leg swings.
    SavePieces(
        "vehicles/GiraffeLeg",
        {{[](Vector3 p) { return field::Limb(p, {0, 0.02F, 0}, {0, -0.78F, 0}, 0.095F, 0.055F); },
          yellow},
         {[](Vector3 p) { return field::Egg(p, {0, -0.80F, 0.01F}, {0.068F, 0.06F, 0.075F}); },
          brown}},
        {-0.2F, -0.95F, -0.2F}, {0.2F, 0.2F, 0.2F}, 0.018F);
}

/// Wide and low. The ground is at 0.
void Turtle() {
    Field shell = [](Vector3 p) {
        float dome = field::Egg(p, {0, 0.34F, -0.02F}, {0.48F, 0.36F, 0.56F});
        // Keeps what lies above 0.30, which makes a dome with a flat underside.
        return std::max(dome, 0.30F - p.y);
    };
    // Three plates along the middle and five that are mirrored, thirteen in all.
    auto plates = [](Vector3 p) {
        return Spots(p,
                     {{0, 0.70F, 0.02F},
                      {0, 0.62F, 0.34F},
                      {0, 0.62F, -0.36F},
                      {0.30F, 0.58F, 0.18F},
                      {0.30F, 0.58F, -0.20F},
                      {0.40F, 0.42F, 0.34F},
                      {0.46F, 0.42F, 0.0F},
                      {0.40F, 0.42F, -0.36F}},
                     0.135F);
    };
    SavePieces(
        "vehicles/Turtle",
        {{shell, Tone(0x6FBF9F)},
         {Painted(shell, plates), Tone(0xB9E6B4), true},
         {[](Vector3 p) {
              // A flat disc, wider than the shell, covers its open underside at 0.30; the belly is
              // blended into it from below.
              float rim = field::Egg(p, {0, 0.30F, -0.02F}, {0.54F, 0.055F, 0.62F});
              return field::Join(rim, field::Egg(p, {0, 0.24F, 0}, {0.42F, 0.12F, 0.50F}), 0.05F);
          },
          Tone(0xFFE9B8)},
         {[](Vector3 p) {
              float neck = field::Limb(p, {0, 0.30F, 0.44F}, {0, 0.46F, 0.74F}, 0.10F, 0.10F);
              float head = field::Egg(p, {0, 0.52F, 0.82F}, {0.15F, 0.14F, 0.18F});
              float tail = field::Limb(p, {0, 0.26F, -0.56F}, {0, 0.22F, -0.74F}, 0.05F, 0.015F);
              // The tail is far from the neck, so there is nothing to blend and a plain minimum
              // will do.
              return std::min(field::Join(neck, head, 0.08F), tail);
          },
          Tone(0xA5DCC0)},
         {[](Vector3 p) {
              return field::Egg(Both(p), {0.105F, 0.57F, 0.92F}, {0.028F, 0.042F, 0.032F});
          },
          Tone(0x3F4860), true}},
        {-0.65F, 0.05F, -0.85F}, {0.65F, 0.85F, 1.1F});
    SavePieces("vehicles/TurtleLeg",
               {{[](Vector3 p) {
                     float leg = field::Limb(p, {0, 0, 0}, {0, -0.16F, 0.02F}, 0.105F, 0.10F);
                     // The limb would end round at -0.26. Cutting it at -0.22 gives a flat sole
                     // and puts the hips 0.22 above the ground.
                     return std::max(leg, -0.22F - p.y);
                 },
                 Tone(0xA5DCC0)}},
               {-0.25F, -0.3F, -0.25F}, {0.25F, 0.2F, 0.25F}, 0.018F);
}

// --- How they walk ---------------------------------------------------------------------------------

engine::ClipTrack Rising(float seconds, int steps, float height) {
    // A position needs three curves, x, y and z, even though only y changes.
    engine::ClipTrack track{"Body", engine::TrackKind::Position, "", {{}, {}, {}}};
    // Two keys for each step, down and up, and one more to end where it began, so that the clip
    // can repeat. Two steps give the heights 0, h, 0, h, 0. The slopes of zero make the body slow
    // down at each turning point.
    for (int i = 0; i <= steps * 2; ++i) {
        float time = seconds * float(i) / float(steps * 2);
        track.curves[0].keys.push_back({time, 0, 0, 0});
        track.curves[1].keys.push_back({time, i % 2 ? height : 0, 0, 0});
        track.curves[2].keys.push_back({time, 0, 0, 0});
    }
    return track;
}

/// Legs that are opposite each other swing together; `tilt` is how the body leans at most.
void SaveGait(const char* name, float seconds, float swing, float rise, float tilt) {
    constexpr int keys = 12;
    auto wave = [](float share) { return std::sin(share * 2 * std::numbers::pi_v<float>); };
    std::vector<engine::ClipTrack> tracks;
    // The number is the share of the cycle by which a leg is ahead. Half a cycle reverses the
    // swing: when the front left leg of the walk is at 22 degrees, the front right is at -22.
    const std::pair<const char*, float> legs[] = {
        {"FrontLeft", 0}, {"BackRight", 0}, {"FrontRight", 0.5F}, {"BackLeft", 0.5F}};
    for (const auto& [leg, later] : legs) {
        tracks.push_back(Turning(leg, seconds, keys, [=, later = later](float share) {
            return Vector3(swing * wave(share + later), 0, 0);
        }));
    }
    // The body nods twice in a cycle, once for each pair of legs that steps, but sways sideways
    // only once, and less.
    tracks.push_back(Turning("Body", seconds, keys, [=](float share) {
        return Vector3(tilt * wave(share * 2), 0, tilt * 0.6F * wave(share));
    }));
    // Two rises, to match the two pairs of legs.
    tracks.push_back(Rising(seconds, 2, rise));
    clips::Save((std::string("vehicles/") + name + ".clip").c_str(), name, seconds, true,
                std::move(tracks));
}

void SaveGaits() {
    // With a swing of 0 the legs still get their tracks, at rest, so that this clip drives the
    // same parts as those it is blended with.
    SaveGait("AnimalIdle", 2.4F, 0, 0.012F, 0.6F);
    SaveGait("AnimalProud", 1.2F, 5, 0.035F, 3);
    SaveGait("AnimalWalk", 0.9F, 22, 0.02F, 1.5F);
    SaveGait("AnimalRun", 0.5F, 38, 0.06F, 4);
    // The legs reach far, but the body does not rise within the clip.
    SaveGait("AnimalJump", 0.7F, 48, 0, 2);
    // State blends between neighbours, so 1.5 lies halfway between walking and running. Proud
    // needs both of its conditions, standing still and being selected. It has two ways back, so
    // that either walking off or losing the selection ends it.
    Write("vehicles/AnimalMotions.data", R"({
    "type": "engine.MotionGraph",
    "parameters": [{"name": "State"}, {"name": "JumpState"}, {"name": "IDEL_SELECT"}],
    "layers": [{"name": "Base", "states": [{"name": "Moves", "blendParameter": "State", "blends": [
        {"clip": "vehicles/AnimalIdle", "at": 0},
        {"clip": "vehicles/AnimalWalk", "at": 1},
        {"clip": "vehicles/AnimalRun", "at": 2},
        {"clip": "vehicles/AnimalJump", "at": 3}],
        "transitions": [{"to": "Proud", "conditions": [
            {"parameter": "IDEL_SELECT", "test": "Greater", "value": 0.5},
            {"parameter": "State", "test": "Less", "value": 0.5}]}]},
        {"name": "Proud", "clip": "vehicles/AnimalProud", "transitions": [
            {"to": "Moves", "conditions": [{"parameter": "State", "test": "Greater", "value": 0.5}]},
            {"to": "Moves", "conditions": [{"parameter": "IDEL_SELECT", "test": "Less", "value": 0.5}]}]}]}]
})");
}

}  // namespace

void MakeAnimals() {
    Giraffe();
    Turtle();
    SaveGaits();
}
