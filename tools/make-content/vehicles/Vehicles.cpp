/*
 * Models a scooter and an open car from distance fields and writes what goes with them: driving
 * clips with their motion graph, horns, a clip of rushing wind and a material. Wheels and the
 * scooter's handlebar are saved apart from the bodies, each around its own middle, so that tracks
 * can turn them. Places for hands and steering wheel come from the steering constants, not from
 * numbers here, which keeps them where the driver's pose expects them. Turning builds the rotation
 * tracks and is also used for the animals' gaits.
 */
#include "tools/make-content/vehicles/Vehicles.h"

#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/audio/Sound.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Park.h"
#include "tools/make-content/common/Pieces.h"
#include "tools/make-content/figure/ActivityMotions.h"

using engine::Color;
using engine::Json;
using engine::Vector2;
using engine::Vector3;
using park::Tone;
using namespace pieces;

namespace {

const Color coral = Tone(0xF58D79);
const Color cream = Tone(0xFFF6EA);
const Color honey = Tone(0xF8CC74);
const Color mint = Tone(0x8FD3BE);
const Color rubber = Tone(0x6C6B85);
const Color steel = Tone(0xD9DCEA);
const Color leather = Tone(0xC98B6B);
const Color glass = Tone(0xCFEAF6);

// The axle runs along x through the origin; `half` is half the width.
void Wheel(const std::string& name, float radius, float half) {
    SavePieces("vehicles/" + name,
               {{[=](Vector3 p) {
                     float tyre = Disc(p, {}, radius, half, half * 0.8F);
                     // The cutter is far wider than the tyre, so it goes right through. The hole
                     // has 0.56 of the radius and the hub 0.60, so the two overlap and leave no
                     // gap.
                     return field::Cut(tyre, Disc(p, {}, radius * 0.56F, 1, 0), 0.02F);
                 },
                 rubber},
                {[=](Vector3 p) {
                     float hub = Disc(p, {}, radius * 0.60F, half * 0.62F, 0.02F);
                     // Three holes show that it turns.
                     for (int i = 0; i < 3; ++i) {
                         float turn = float(i) * 2 * std::numbers::pi_v<float> / 3;
                         // The holes lie in the plane of y and z, 120 degrees apart. They reach
                         // out to 0.47 of the radius and so stay within the hub.
                         Vector3 hole(0, std::cos(turn) * radius * 0.33F,
                                      std::sin(turn) * radius * 0.33F);
                         hub = field::Cut(hub, Disc(p, hole, radius * 0.14F, 1, 0), 0.01F);
                     }
                     return hub;
                 },
                 cream}},
               Vector3(-half - 0.05F, -radius - 0.05F, -radius - 0.05F),
               Vector3(half + 0.05F, radius + 0.05F, radius + 0.05F), 0.016F);
}

/// A scooter to sit on, for two. The ground is at 0.
void Scooter() {
    Field frame = [](Vector3 p) {
        // The floor for the feet, the tail below the seat, and the shield before the knees.
        float floor = Box(p, {0, 0.15F, 0.00F}, {0.15F, 0.035F, 0.26F}, 0.03F);
        float tail = field::Egg(p, {0, 0.27F, -0.34F}, {0.17F, 0.15F, 0.36F});
        // Shears the box so that the shield leans back as it rises, around its middle at 0.36: at
        // a height of 0.60 it stands at z = 0.32 - 0.072 = 0.248.
        float shield = Box(p - Vector3(0, 0, (p.y - 0.36F) * -0.30F), {0, 0.36F, 0.32F},
                           {0.19F, 0.24F, 0.035F}, 0.03F);
        return field::Join(field::Join(floor, tail, 0.10F), shield, 0.12F);
    };
    Field mudguard = [](Vector3 p) {
        // A hollow drum around the front wheel. The inner one is narrower as well as smaller, so
        // the sides remain. It leaves 0.015 around a wheel of radius 0.16 and 0.005 on either
        // side.
        float guard = field::Cut(Disc(p, {0, 0.16F, 0.44F}, 0.215F, 0.085F, 0.04F),
                                 Disc(p, {0, 0.16F, 0.44F}, 0.175F, 0.06F, 0.02F), 0.01F);
        // Keeps only the part above 0.17, just over the axle, so the wheel shows below.
        return std::max(guard, 0.17F - p.y);
    };
    SavePieces(
        "vehicles/Scooter",
        {{frame, mint},
         {mudguard, mint},
         {[](Vector3 p) {
              float seat = Box(p, {0, 0.415F, -0.20F}, {0.12F, 0.035F, 0.20F}, 0.035F);
              return std::min(seat, Box(p, {0, 0.44F, -0.55F}, {0.12F, 0.035F, 0.14F}, 0.035F));
          },
          leather},
         {[](Vector3 p) {
              // The mirrored point makes both uprights from one rod; the crossbar spans both sides
              // itself and takes the plain point.
              return std::min(Rod(Both(p), {0.13F, 0.30F, -0.72F}, {0.10F, 0.56F, -0.76F}, 0.014F),
                              Rod(p, {-0.10F, 0.56F, -0.76F}, {0.10F, 0.56F, -0.76F}, 0.014F));
          },
          steel, true},
         {[](Vector3 p) { return field::Egg(p, {0, 0.29F, -0.70F}, {0.06F, 0.035F, 0.03F}); },
          coral}},
        {-0.3F, 0.05F, -0.85F}, {0.3F, 0.75F, 0.85F});
    // Turns with the front wheel; its middle is that wheel's. The grips lie in the driver's hands.
    const Vector3 seat(0, 0.03F, -steering::toTheAxis);
    // Moves the place of the hand from the driver's space into that of the handlebar, and to the
    // positive side of x, where the mirrored rods are described.
    const Vector3 hand = Both(steering::PointAt(steering::hands)) + seat;
    // The hand has changed sides, so its direction must be mirrored in x too, or the grip would
    // slant against the palm.
    const Vector3 way = steering::WayAt(steering::hands) * Vector3(-1, 1, 1);
    // The grip extends 0.045 to either side of the hand, 0.09 in all.
    const Vector3 front = hand + way * 0.045F;
    const Vector3 back = hand - way * 0.045F;
    SavePieces(
        "vehicles/ScooterBar",
        {{[](Vector3 p) { return Rod(p, {0, 0.02F, 0}, {0, 0.52F, -0.19F}, 0.022F); }, steel},
         {[](Vector3 p) { return field::Egg(p, {0, 0.53F, -0.15F}, {0.10F, 0.07F, 0.08F}); }, mint},
         {[](Vector3 p) { return field::Egg(p, {0, 0.53F, -0.085F}, {0.06F, 0.05F, 0.03F}); },
          honey, true},
         {[=](Vector3 p) {
              return std::min(Rod(Both(p), {0.05F, 0.54F, -0.18F}, front, 0.012F),
                              Rod(Both(p), front, back, 0.013F));
          },
          rubber, true}},
        {-0.35F, -0.05F, -0.5F}, {0.35F, 0.7F, 0.1F}, 0.012F);
    // The mudguard is fitted to these measures, so change them together.
    Wheel("ScooterWheel", 0.16F, 0.055F);
}

/// An open car for four. The ground is at 0.
void Cart() {
    // The order matters: the bonnet is blended on before the inside is hollowed out, so that the
    // hollow also trims the part of the bonnet that reaches into it. The floor stays 0.08 thick,
    // from 0.16 to 0.24.
    Field tub = [](Vector3 p) {
        float body = Box(p, {0, 0.36F, 0}, {0.56F, 0.20F, 1.02F}, 0.15F);
        body = field::Join(body, field::Egg(p, {0, 0.50F, 0.66F}, {0.50F, 0.13F, 0.36F}), 0.10F);
        body = field::Cut(body, Box(p, {0, 0.66F, -0.22F}, {0.46F, 0.42F, 0.64F}, 0.10F), 0.05F);
        for (float z : {0.62F, -0.66F}) {
            // Arches of radius 0.25 around wheels of radius 0.20. Their middles are at a height of
            // 0.20, so the wheels stand on the ground.
            body = field::Cut(body, Disc(Both(p), {0.60F, 0.20F, z}, 0.25F, 0.20F, 0.04F), 0.03F);
        }
        return body;
    };
    // The mirrored point makes two seats side by side, with `z` the middle of the seat. Two
    // benches thus give four places.
    auto bench = [](Vector3 p, float z) {
        float seat = Box(Both(p), {0.23F, 0.43F, z}, {0.19F, 0.06F, 0.16F}, 0.05F);
        float back = Box(Both(p), {0.23F, 0.62F, z - 0.17F}, {0.19F, 0.20F, 0.05F}, 0.045F);
        return field::Join(seat, back, 0.05F);
    };
    SavePieces(
        "vehicles/Cart",
        {{tub, coral},
         {[=](Vector3 p) { return std::min(bench(p, -0.08F), bench(p, -0.62F)); }, cream},
         {[](Vector3 p) {
              float front = Rod(p, {-0.46F, 0.24F, 1.00F}, {0.46F, 0.24F, 1.00F}, 0.05F);
              return std::min(front,
                              Rod(p, {-0.46F, 0.26F, -1.00F}, {0.46F, 0.26F, -1.00F}, 0.05F));
          },
          steel, true},
         {[](Vector3 p) {
              float side = Rod(Both(p), {0.46F, 0.56F, 0.44F}, {0.42F, 0.86F, 0.30F}, 0.018F);
              return std::min(side, Rod(p, {-0.42F, 0.86F, 0.30F}, {0.42F, 0.86F, 0.30F}, 0.018F));
          },
          steel, true},
         {[](Vector3 p) {
              // The steering wheel, turned to the driver.
              Vector3 q = p - Vector3(-0.23F, 0.24F, -0.08F) - steering::middle;
              // The axis stands at right angles to the plane of the wheel, which is spanned by x
              // and `up`.
              Vector3 axis = glm::cross(steering::up, Vector3(1, 0, 0));
              float along = glm::dot(q, axis);
              // How far the point is from the rim, measured within the plane. Together with the
              // distance along the axis it gives the distance to a circle, and taking off 0.013
              // makes that circle a round tube.
              float away = glm::length(q - axis * along) - steering::radius;
              float ring = std::hypot(away, along) - 0.013F;
              float spokes = Rod(Both(q), {0, 0, 0}, {steering::radius, 0, 0}, 0.011F);
              // The column runs from the middle forwards and down, towards the bonnet.
              return std::min({ring, spokes, Rod(q, {0, 0, 0}, {0, -0.16F, 0.36F}, 0.016F)});
          },
          rubber, true},
         {[](Vector3 p) {
              return field::Egg(Both(p), {0.36F, 0.43F, 0.97F}, {0.085F, 0.085F, 0.06F});
          },
          honey, true},
         {[](Vector3 p) {
              return field::Egg(Both(p), {0.40F, 0.42F, -1.00F}, {0.07F, 0.045F, 0.04F});
          },
          Tone(0xE85F5F)}},
        {-0.75F, 0.05F, -1.2F}, {0.75F, 1.0F, 1.2F}, 0.026F);
    Wheel("CartWheel", 0.20F, 0.085F);
}

// --- How they move ---------------------------------------------------------------------------------

/// Wheels turn once; `lean` steers and tilts, -1 to the left.
void SaveDriving(const std::string& name, float lean) {
    // At the speed at which they run as they are.
    constexpr float seconds = 0.19F;
    // Eight keys put 45 degrees between neighbours. With too few, the way between two keys would
    // be ambiguous: 0 and 360 degrees are the same rotation, and the wheel would stand still.
    constexpr int keys = 8;
    engine::Clip clip;
    clip.length = seconds;
    auto rolls = [](float share) { return Vector3(share * 360, 0, 0); };
    // The front wheels hang below their forks, so rolling and steering are separate tracks that
    // combine through the hierarchy.
    for (const char* axle : {"Rear", "Steer/Front", "SteerRight/Front"}) {
        clip.tracks.push_back(Turning(axle, seconds, keys, rolls));
    }
    for (const char* fork : {"Steer", "SteerRight"}) {
        // One step gives two equal keys, an angle that holds for the whole clip.
        clip.tracks.push_back(
            Turning(fork, seconds, 1, [=](float) { return Vector3(0, steering::most * lean, 0); }));
    }
    Save("vehicles/" + name + ".clip", clip);
}

// The three clips have the same length and the same rolling, so blending them changes only the
// steering: -0.5 turns the forks halfway to the left.
void SaveMotions() {
    SaveDriving("Vehicle_Left", -1);
    SaveDriving("Vehicle_Move", 0);
    SaveDriving("Vehicle_Right", 1);
    Write("vehicles/VehicleMotions.data", R"({
    "type": "engine.MotionGraph",
    "parameters": [{"name": "Blend"}],
    "layers": [{"name": "Base", "states": [{"name": "Driving", "blendParameter": "Blend", "blends": [
        {"clip": "vehicles/Vehicle_Left", "at": -1},
        {"clip": "vehicles/Vehicle_Move", "at": 0},
        {"clip": "vehicles/Vehicle_Right", "at": 1}]}]}]
})");
}

// --- What one hears and sees of them ---------------------------------------------------------------

/// Some tones together, as often as told.
void SaveHorn(const std::string& name, std::initializer_list<double> tones, int times,
              double seconds) {
    constexpr int rate = 22050;
    std::vector<float> samples;
    // Truncated to whole samples before multiplying, so repetitions have equal length: 0.2 s twice
    // makes 2 * 4410 samples.
    for (int i = 0; i < times * int(seconds * rate); ++i) {
        // Time starts again with each repetition, and with it the envelope and the phase of the
        // tones.
        double time = std::fmod(double(i) / rate, seconds);
        // The last quarter is silent.
        double loud = std::min({1.0, time / 0.01, std::max(0.0, 0.75 * seconds - time) / 0.02});
        double sum = 0;
        for (double tone : tones) {
            double angle = 2 * std::numbers::pi * tone * time;
            // The second and third harmonics make it sound like a horn rather than a whistle.
            sum += std::sin(angle) + 0.4 * std::sin(2 * angle) + 0.25 * std::sin(3 * angle);
        }
        // Dividing by the number of tones, of which there must be at least one, keeps a chord as
        // loud as a single tone. The peak is at most 0.22 * 1.65, about 0.36.
        samples.push_back(float(0.22 * loud * sum / double(tones.size())));
    }
    Save("vehicles/" + name + ".wav", engine::SoundClip(std::move(samples), 1, rate));
}

/// Streaks that fly outwards from the middle of the screen, one after the other.
void SaveWind(int streaks) {
    constexpr float seconds = 0.6F;
    engine::Clip clip;
    clip.length = seconds;
    for (int i = 0; i < streaks; ++i) {
        engine::ClipTrack track{.path = "Turn" + std::to_string(i) + "/Streak",
                                .kind = engine::TrackKind::Scale,
                                .curves = {}};
        // Stepping by five scatters the starts, so that neighbours do not follow each other: of
        // twelve, streak 1 gets slot 5 and starts at 0.15 s. The count should share no factor with
        // five, or several streaks start together. The last start, 0.33 s, leaves time for the
        // 0.24 s that a streak lasts.
        float begin = seconds * float(i * 5 % streaks) / float(streaks) * 0.6F;
        engine::Curve length;
        length.keys = {{.time = 0, .value = 0},
                       {.time = begin, .value = 0},
                       {.time = begin + 0.12F, .value = 1},
                       {.time = begin + 0.24F, .value = 0}};
        engine::Curve one;
        one.keys = {{.time = 0, .value = 1}};
        // The streak grows and shrinks in x and y; z keeps its size.
        track.curves = {length, length, one};
        clip.tracks.push_back(std::move(track));
    }
    Save("vehicles/Wind.clip", clip);
}

}  // namespace

// Samples `angles`, in degrees, at keys + 1 evenly spaced shares from 0 to 1, both included. It
// needs at least one key step and a length above zero, since both are divided by.
engine::ClipTrack Turning(const std::string& path, float seconds, int keys,
                          const std::function<Vector3(float share)>& angles) {
    engine::ClipTrack track{.path = path, .kind = engine::TrackKind::Rotation, .curves = {}};
    track.curves.resize(4);
    engine::Quaternion last{};
    for (int i = 0; i <= keys; ++i) {
        float share = float(i) / float(keys);
        engine::Quaternion turn = engine::FromAngles(angles(share));
        // A quaternion and its negative are the same rotation, but the four parts are interpolated
        // one by one. Keeping neighbours on the same side stops the blend from passing near zero
        // or going the long way round.
        if (glm::dot(turn, last) < 0) turn = -turn;
        last = turn;
        const float parts[] = {turn.x, turn.y, turn.z, turn.w};
        for (size_t k = 0; k < 4; ++k) {
            track.curves[k].keys.push_back({.time = share * seconds, .value = parts[k]});
        }
    }
    // Evenly from key to key.
    for (engine::Curve& curve : track.curves) {
        // Both ends of a section get the slope of the straight line between them. A wheel would
        // otherwise speed up and slow down at each key.
        for (size_t i = 1; i < curve.keys.size(); ++i) {
            engine::CurveKey& from = curve.keys[i - 1];
            engine::CurveKey& to = curve.keys[i];
            from.out = to.in = (to.value - from.value) / (to.time - from.time);
        }
    }
    return track;
}

void MakeVehicles() {
    Scooter();
    Cart();
    // The scooter beeps twice within 0.4 s; the car gives one longer and deeper blast.
    SaveHorn("horn_scooter", {660, 784}, 2, 0.2);
    SaveHorn("horn_cart", {349, 440}, 1, 0.6);
    SaveWind(12);
    SaveMotions();
    Write("vehicles/Toy.material",
          R"({"shader": "Lit", "_Wrap": 0.5, "_Rim": 0.16, "_Shade": "#FFEDF0"})");
}
