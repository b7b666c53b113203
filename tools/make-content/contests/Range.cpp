/*
 * Makes a shooting range's target as a mesh and as a picture, the clips that move the target and
 * its texts, a looping tune and the sounds of the game. The table of circles feeds both mesh and
 * picture, so a change there shows in both. The clips for a hit and for the return are a pair that
 * must meet in the same pose. Music and sounds are lists of voices, mixed by `SaveVoices`.
 */
#include "tools/make-content/contests/Range.h"

#include <cmath>
#include <numbers>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Clips.h"
#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"
#include "tools/make-content/common/Voices.h"

using engine::Color;
using engine::Vector2;
using engine::Vector3;
using namespace drawing;

namespace {

Color Hex(const char* text) { return *Color::Parse(text); }

/// From the middle on; a target is a metre wide.
struct Circle {
    float radius;
    const char* tone;
};
// Radii must grow: in the mesh each circle begins where the one before it ends, and the last one
// is the board's edge.
constexpr Circle circles[] = {{0.10F, "#FFD65E"},
                              {0.22F, "#FF7A7A"},
                              {0.36F, "#FFFDF6"},
                              {0.47F, "#FF7A7A"},
                              {0.5F, "#FFFDF6"}};

/// Looks back, to where one shoots from; as thick as a board.
void SaveTarget() {
    constexpr uint32_t around = 48;
    constexpr float thick = 0.05F;
    engine::Geometry board;
    board.parts.resize(1);
    // Adds a ring of points and returns the index of its first. It has 49 points for 48 steps: the
    // last lies on the first, so that `join` can use i + 1 without wrapping around. A normal of
    // zero stands for outwards, as the rim needs it.
    auto ring = [&](float radius, float z, Vector3 normal, Color tone) {
        for (uint32_t i = 0; i <= around; ++i) {
            float turn = 2 * std::numbers::pi_v<float> * float(i) / around;
            Vector3 way(std::sin(turn), std::cos(turn), 0);
            board.positions.push_back(way * radius + Vector3(0, 0, z));
            board.normals.push_back(normal == Vector3() ? way : normal);
            auto byte = [](float share) { return uint8_t(share * 255 + 0.5F); };
            board.colors.push_back({byte(tone.r), byte(tone.g), byte(tone.b), 255});
        }
        return uint32_t(board.positions.size()) - around - 1;
    };
    // Two triangles for each step between two rings. The order of the rings decides which way they
    // face: from the middle outwards they face -z, from the edge inwards +z. Where a ring has
    // radius 0, one of the two has no area.
    auto join = [&](uint32_t inner, uint32_t outer) {
        for (uint32_t i = 0; i < around; ++i) {
            for (uint32_t corner :
                 {inner + i, outer + i, outer + i + 1, inner + i, outer + i + 1, inner + i + 1})
                board.parts[0].push_back(corner);
        }
    };
    constexpr Vector3 back{0, 0, -1};
    float inner = 0;
    for (const Circle& circle : circles) {
        Color tone = Hex(circle.tone);
        // Neighbouring circles don't share points, though they meet at the same radius: shared
        // ones would blend the two tones instead of giving a sharp border.
        uint32_t first = ring(inner, -thick, back, tone);
        join(first, ring(circle.radius, -thick, back, tone));
        inner = circle.radius;
    }
    Color wood = Hex("#DDAE82");
    // The rim has its own points at both edges, as its normals differ from those of the front and
    // the rear.
    uint32_t rim = ring(inner, -thick, {}, wood);
    join(rim, ring(inner, 0, {}, wood));
    uint32_t rear = ring(inner, 0, {0, 0, 1}, wood);
    join(rear, ring(0, 0, {0, 0, 1}, wood));
    Save("Shooting/Target.mesh", engine::Mesh(std::move(board)));
}

template <int Number>
float Circled(Vector2 p) {
    // Scaled from metres to the picture: the outermost, 0.5, reaches 0.95.
    return Disc(p, {}, circles[Number].radius * 1.9F);
}

void SavePicture() {
    // The largest comes first, as each smaller one is painted over it.
    const Layer layers[] = {{Circled<4>, Hex(circles[4].tone), Hex(circles[4].tone)},
                            {Circled<3>, Hex(circles[3].tone), Hex(circles[3].tone)},
                            {Circled<2>, Hex(circles[2].tone), Hex(circles[2].tone)},
                            {Circled<1>, Hex(circles[1].tone), Hex(circles[1].tone)},
                            {Circled<0>, Hex(circles[0].tone), Hex(circles[0].tone)}};
    constexpr int size = 256;
    ::SavePicture("Shooting/target.png", Draw(size, layers));
}

void SaveMotions() {
    using namespace clips;
    constexpr Vector3 across{1, 0, 0};
    clips::Save("Shooting/Taget_Ani_Damage.clip", "Taget_Ani_Damage", 0.5F, false,
                {Turned("Target", across, {{0, 0}, {0.18F, 92}, {0.3F, 78}, {0.42F, 90}}),
                 Moved("Target", Soft({{0, 0}}), Soft({{0, 0.75F}, {0.18F, 0.3F}}),
                       Soft({{0, 0}, {0.18F, 0.4F}}))});
    // Starts in the pose in which the damage clip ends, turned by 90 and moved to 0.3 and 0.4, and
    // ends in the one where that began. Change both together, or the target jumps.
    clips::Save("Shooting/Taget_Ani_return.clip", "Taget_Ani_return", 0.6F, false,
                {Turned("Target", across, {{0, 90}, {0.35F, -12}, {0.5F, 4}, {0.6F, 0}}),
                 Moved("Target", Soft({{0, 0}}), Soft({{0, 0.3F}, {0.35F, 0.75F}}),
                       Soft({{0, 0.4F}, {0.35F, 0}}))});
    // Ends where it starts, so that it repeats without a jump.
    clips::Save("Shooting/Sideways.clip", "Sideways", 2.4F, true,
                {Moved("", Soft({{0, 0}, {0.6F, 0.6F}, {1.8F, -0.6F}, {2.4F, 0}}), Soft({{0, 0}}),
                       Soft({{0, 0}}))});
    clips::Save(
        "Shooting/UpAndDown.clip", "UpAndDown", 1.6F, true,
        {Moved("", Soft({{0, 0}}), Soft({{0, 0}, {0.8F, 0.5F}, {1.6F, 0}}), Soft({{0, 0}}))});
    clips::Save("Shooting/Judged.clip", "Judged", 1, false,
                {Faded({{0, 1}, {0.7F, 1}, {1, 0}}),
                 Sized("Text", {{0, 0.3F}, {0.14F, 1.25F}, {0.25F, 1}})});
    clips::Save("Shooting/Rising.clip", "Rising", 1, false,
                {Faded({{0, 1}, {0.6F, 1}, {1, 0}}),
                 Moved("Text", Soft({{0, 0}}), Soft({{0, 0}, {1, 70}}), Soft({{0, 0}}))});
    clips::Save("Shooting/Finished.clip", "Finished", 2, false,
                {Faded({{0, 1}, {1.7F, 1}, {2, 0}}),
                 Sized("Text", {{0, 0}, {0.25F, 1.2F}, {0.4F, 0.95F}, {0.5F, 1}})});
    clips::Save("Shooting/Loaded.clip", "Loaded", 0.5F, false,
                {Faded({{0, 1}, {0.5F, 0}}), Sized("Ring", {{0, 0.4F}, {0.5F, 1.5F}})});
}

/// A fair's tune: a waltz that goes round.
void SaveMusic() {
    constexpr int chords[][3] = {{-9, -5, -2}, {-9, -5, -2}, {-7, -4, 0}, {-10, -7, -2}};
    // Three tones for each bar, so its twelve last four bars, just as long as the row of chords.
    constexpr int tune[] = {15, 19, 22, 19, 15, 12, 17, 20, 24, 22, 17, 14};
    constexpr double beat = 0.3;
    std::vector<Voice> voices;
    constexpr int bars = 16;
    for (int bar = 0; bar < bars; ++bar) {
        const int* chord = chords[bar % 4];
        double at = bar * 3 * beat;
        voices.push_back({at, Pitch(chord[0] - 12), Pitch(chord[0] - 12), 0.5, 0.16F});
        for (int i = 1; i < 3; ++i) {
            for (int tone : {chord[1], chord[2]})
                voices.push_back({at + i * beat, Pitch(tone), Pitch(tone), 0.22, 0.07F});
        }
        for (int i = 0; i < 3; ++i) {
            // The second half plays the tune five half tones lower over the same chords: bar 9, i
            // = 2 takes tune[29 % 12], which is 12, and plays 7.
            int tone = tune[(bar * 3 + i) % std::size(tune)] - (bar < bars / 2 ? 0 : 5);
            voices.push_back({at + i * beat, Pitch(tone), Pitch(tone), 0.34, 0.11F});
        }
    }
    // 14.4 seconds. The last tone of the tune would run until 14.44 and is cut there, when it has
    // almost faded.
    SaveVoices("Shooting/Sound_PindlewickGame", bars * 3 * beat, voices);
}

void SaveSounds() {
    SaveVoices("Shooting/PWGAME_FIRE", 0.35,
               {{0, 900, 120, 0.3, 0.5F, 0.6F}, {0, 300, 80, 0.2, 0.4F}});
    SaveVoices("Shooting/PWGAME_HIT", 0.4,
               {{0, 700, 420, 0.35, 0.45F}, {0, 200, 90, 0.12, 0.4F, 0.7F}});
    // The length must cover the last tone's start and its duration: 2 * 0.07 + 0.6 = 0.74 fits
    // into 0.9.
    SaveVoices("Shooting/PWGAME_PERFECTHIT", 0.9, Notes({15, 22, 27}, 0.07, 0.6, 0.3F));
    SaveVoices("Shooting/PWGAME_ADDSHOT", 0.5, Notes({10, 22}, 0.08, 0.3, 0.3F));
    SaveVoices("Shooting/PWGAME_FINISH", 1.6, Notes({15, 15, 15, 20}, 0.18, 0.8, 0.3F));
    // All six tones overlap from 0.6 to 0.9 and add up, so loudness counts sixfold here.
    SaveVoices("Shooting/PWGAME_RESULT", 1.8, Notes({3, 7, 10, 15, 19, 22}, 0.12, 0.9, 0.24F));
}

}  // namespace

void MakeRange() {
    SaveTarget();
    SavePicture();
    SaveMotions();
    SaveMusic();
    SaveSounds();
}
