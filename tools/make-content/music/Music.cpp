/*
 * Composes short tracks from tables and draws a cover for each. MakeMusic has AddBar append the
 * voices of one bar after another to a list, which is saved under the same path as the picture.
 * The covers are distance functions, negative inside, laid in white over a ground of two colours.
 */
#include "tools/make-content/music/Music.h"

#include <array>
#include <string>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/common/Drawing.h"
#include "tools/make-content/common/Voices.h"

using engine::Color;
using engine::Vector2;
using namespace drawing;

namespace {

// --- Covers

float Ground(Vector2 p) { return Box(p, {}, {1, 1}, 0); }
float Sun(Vector2 p) {
    float rays = 1;
    // Turns the point instead of the ray, eight times by 45 degrees.
    for (int i = 0; i < 8; ++i)
        rays = std::min(rays, Line(Turned(p, float(i) * 45), {0.6F, 0}, {0.72F, 0}, 0.06F));
    return std::min(Disc(p, {}, 0.4F), rays);
}
float Moon(Vector2 p) { return Cut(Disc(p, {}, 0.58F), Disc(p, {0.28F, 0.18F}, 0.5F)); }
float Cup(Vector2 p) {
    float cup = std::min(Box(p, {-0.08F, -0.16F}, {0.4F, 0.32F}, 0.2F),
                         Ring(p, {0.36F, -0.12F}, 0.2F, 0.06F));
    return std::min({cup, Line(p, {-0.2F, 0.32F}, {-0.2F, 0.52F}, 0.05F),
                     Line(p, {0.06F, 0.32F}, {0.06F, 0.52F}, 0.05F)});
}
float Star(Vector2 p) { return StarAt(p, {0, -0.03F}, 0.68F); }
float Waves(Vector2 p) {
    float height = 0.1F * std::sin(p.x * 7);
    float wave = 1;
    // Measured straight up and down, so the strokes get a little thinner where the wave is steep.
    for (float y : {-0.34F, 0.0F, 0.34F}) wave = std::min(wave, std::abs(p.y - y - height) - 0.06F);
    return std::max(wave, std::abs(p.x) - 0.66F);
}

// --- Sounds

using Chord = std::array<int, 3>;

/// Four chords, over and over: their tones as an accompaniment, a tune above, a bass and drums below.
struct Track {
    const char* name;
    float (*cover)(Vector2 p);
    const char* top;
    const char* bottom;
    // In seconds: 0.42 gives a track of 12 * 4 * 0.42 = 20.16 seconds.
    double beat;
    std::array<Chord, 4> chords;
    /// Which of the chord's tones the tune takes on each half beat of a bar, from the fourth on an octave higher; -1 rests.
    std::array<int, 8> tune;
    /// How long tones ring, in beats.
    double ring = 1;
    bool hasDrums = true;
};

// Semitones, with the root first because AddBar takes the bass from there. The second row has the
// same chords as the first, begun two later.
constexpr std::array major{Chord{0, 4, 7}, Chord{-5, -1, 2}, Chord{-3, 0, 4}, Chord{-7, -3, 0}};
constexpr std::array minor{Chord{-3, 0, 4}, Chord{-7, -3, 0}, Chord{0, 4, 7}, Chord{-5, -1, 2}};
constexpr std::array soft{Chord{-7, -3, 0}, Chord{-5, -1, 2}, Chord{-8, -5, -1}, Chord{-3, 0, 4}};

constexpr Track tracks[] = {
    {"BGM_SUNNY", Sun, "#FFD35C", "#FF9A5A", 0.42, major, {2, -1, 3, 4, -1, 3, 2, 1}},
    {"BGM_NIGHT", Moon, "#4B4FA8", "#23264F", 0.5, minor, {3, -1, -1, 2, 4, -1, 3, -1}, 1.8},
    {"BGM_TEATIME", Cup, "#F7B7A3", "#E27D8E", 0.62, soft, {3, 4, 5, 4, 3, -1, 2, -1}, 2.5, false},
    {"BGM_PARTY", Star, "#FF6FA5", "#8A5BFF", 0.36, minor, {5, 5, -1, 4, -1, 3, 4, -1}, 0.7},
    {"BGM_WAVES",
     Waves,
     "#7FD6E8",
     "#2F86C9",
     0.8,
     major,
     {2, -1, 4, -1, 3, -1, 5, -1},
     3.5,
     false},
};

// Times follow from the bar's number alone. Bass and accompaniment start at bar 0, drums at bar 1,
// the tune at bar 2.
void AddBar(std::vector<Voice>& voices, const Track& track, int bar) {
    const Chord& chord = track.chords[size_t(bar % 4)];
    const double begin = bar * 4 * track.beat;
    const double length = track.beat * track.ring;
    auto play = [&](double beat, int tone, double seconds, float loudness) {
        voices.push_back({begin + beat * track.beat, Pitch(tone), Pitch(tone), seconds, loudness});
    };
    // Two octaves below the root. With a ring of 1 it lasts two beats, until the next bass tone.
    play(0, chord[0] - 24, length * 2, 0.2F);
    play(2, chord[0] - 24, length * 2, 0.15F);
    for (int half = 0; half < 8; ++half) {
        constexpr int order[] = {0, 2, 1, 2, 0, 2, 1, 2};
        play(half / 2.0, chord[size_t(order[half])] - 12, length, 0.07F);
        int step = track.tune[size_t(half)];
        // Rests must be sorted out first, as -1 % 3 is -1 and no index. Step 4 on {0, 4, 7} takes
        // the second tone an octave up: 4 + 12 = 16.
        if (bar >= 2 && step >= 0)
            play(half / 2.0, chord[size_t(step % 3)] + step / 3 * 12, length, 0.13F);
    }
    // Low beats on 0 and 2, higher ones on 1 and 3, and a short tick half a beat after each.
    for (int beat = 0; track.hasDrums && bar >= 1 && beat < 4; ++beat) {
        double at = begin + beat * track.beat;
        voices.push_back(
            {at, beat % 2 == 0 ? 110.0 : 190.0, 50, 0.16, 0.3F, beat % 2 == 0 ? 0.1F : 0.6F});
        voices.push_back({at + track.beat / 2, 4000, 4000, 0.05, 0.08F, 1});
    }
}

}  // namespace

void MakeMusic() {
    for (const Track& track : tracks) {
        // Three rounds of the four chords.
        constexpr int bars = 12;
        std::vector<Voice> voices;
        for (int bar = 0; bar < bars; ++bar) AddBar(voices, track, bar);
        const std::string path = std::string("streaming/music/") + track.name;
        const Color white{1, 1, 1, 1};
        const Layer layers[] = {{Ground, *Color::Parse(track.top), *Color::Parse(track.bottom)},
                                {track.cover, white, white}};
        SavePicture(path + ".png", Draw(160, layers));
        // The length counts bars only; the last tones may ring beyond it.
        SaveVoices(path, bars * 4 * track.beat, voices);
    }
}
