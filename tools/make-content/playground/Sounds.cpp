/*
 * Synthesises effects and music as samples and saves them as wave files. Most of them begin as
 * lists of notes, which Ring mixes into one buffer of a given length. SaveSounds works that length
 * out from the notes, while the other callers pass it in. Wind needs no notes: it filters noise
 * and blends the tail into the start. The generators share one sample rate with SaveSound, and no
 * sound depends on another, so the order of the calls is free.
 */
#include "tools/make-content/playground/Sounds.h"

#include <cmath>
#include <numbers>
#include <span>

#include "engine/audio/Sound.h"
#include "tools/make-content/common/Content.h"

namespace {

// Samples per second. It turns seconds into sample counts and is also handed to the saved clip, so
// pitch and duration stay right only while both use this value.
constexpr int rate = 22050;

// Times are in seconds from the start of the piece. Negative tones lie below the A, so -12 is the
// octave beneath it.
struct Note {
    double at;
    /// Half tones from the middle A.
    int tone;
    double seconds;
    float loudness = 0.5F;
};

/// Like a music box: a tone and its octave that fade. What rings beyond the end goes on at the beginning.
std::vector<float> Ring(double length, std::span<const Note> notes) {
    // With notes to mix, the length must give at least one sample, because positions are taken
    // modulo the size.
    std::vector<float> samples(size_t(length * rate));
    for (const Note& note : notes) {
        // Twelve half tones double the frequency: tone 12 gives 880 Hz, tone -12 gives 220 Hz.
        double frequency = 440 * std::pow(2, note.tone / 12.0);
        auto count = size_t(note.seconds * rate);
        for (size_t i = 0; i < count; ++i) {
            double time = double(i) / rate;
            double angle = 2 * std::numbers::pi * frequency * time;
            // Rises over 4 ms, about 88 samples, since a tone that starts at full strength would
            // click.
            double swell = std::min(1.0, time / 0.004);
            // The exponential alone would stop at about 0.7 percent of the loudness. The linear
            // factor brings it down to zero, so that the end does not click either.
            double fade = std::exp(-5 * time / note.seconds) * (1 - time / note.seconds);
            // Notes add up and nothing here limits the sum, so notes that sound together need a
            // lower loudness.
            samples[(size_t(note.at * rate) + i) % samples.size()] +=
                float(note.loudness * swell * fade * (std::sin(angle) + 0.3 * std::sin(2 * angle)));
        }
    }
    return samples;
}

void SaveSound(const char* path, std::vector<float> samples) {
    Save(path, engine::SoundClip(std::move(samples), 1, rate));
}

/// Quick steps up and down, for those who climb.
std::vector<float> ClimbingMusic() {
    constexpr int chords[][3] = {{-9, -5, -2}, {-14, -9, -5}, {-12, -9, -5}, {-16, -12, -9}};
    constexpr int tune[] = {15, 12, 15, 19, 17, 15, 12, 10, 12, 15, 12, 8, 10, 8, 5, 8};
    constexpr double beat = 0.36;
    std::vector<Note> notes;
    for (int bar = 0; bar < 8; ++bar) {
        for (int step = 0; step < 8; ++step) {
            // Places within the chord, played in half beats: lowest, highest, middle, highest. Bar
            // 1, step 3 starts at (4 + 1.5) * 0.36 = 1.98 s with tone -5.
            constexpr int order[] = {0, 2, 1, 2, 0, 2, 1, 2};
            notes.push_back(
                {(bar * 4 + step * 0.5) * beat, chords[bar % 4][order[step]], 0.5, 0.14F});
        }
        // A bass note under each bar, an octave below the first tone of its chord.
        notes.push_back({bar * 4 * beat, chords[bar % 4][0] - 12, 1.2, 0.2F});
        for (int step = 0; step < 4; ++step) {
            // The tune repeats after four bars. The second time, every other tone is an octave
            // higher: step 1 is 12 in bar 0 and 24 in bar 4.
            int tone = tune[bar % 4 * 4 + step] + (bar < 4 ? 0 : 12 * (step % 2));
            notes.push_back({(bar * 4 + step) * beat, tone, 0.7, 0.15F});
        }
    }
    // Must equal the eight bars of four beats, or the loop would stumble. The last tune note
    // starts at 11.16 s and lasts 0.7 s, so 0.34 s of it ring over the beginning.
    return Ring(32 * beat, notes);
}

struct Sound {
    const char* name;
    std::vector<Note> notes;
};
// The path is the beginning of the file name, not only a folder: the sound's name and the ending
// are appended to it directly.
void SaveSounds(const std::string& path, std::span<const Sound> sounds) {
    for (const Sound& sound : sounds) {
        double length = 0;
        // The clip ends with the note that ends last, which need not be the last in the list, so
        // nothing rings on into the beginning.
        for (const Note& note : sound.notes) length = std::max(length, note.at + note.seconds);
        SaveSound((path + sound.name + ".wav").c_str(), Ring(length, sound.notes));
    }
}

void MakeRescueSounds() {
    const Sound sounds[] = {
        {"ride", {{0, -2, 0.15}, {0.08, 5, 0.15}, {0.16, 10, 0.3}}},
        {"getoff", {{0, 10, 0.15}, {0.08, 5, 0.15}, {0.16, -2, 0.3}}},
        {"areaunlock",
         {{0, -9, 0.1}, {0.1, -9, 0.1}, {0.25, 7, 0.2}, {0.35, 12, 0.2}, {0.45, 19, 0.6}}},
        {"animalrescue",
         {{0, 3, 0.3},
          {0.15, 8, 0.3},
          {0.3, 12, 0.3},
          {0.45, 15, 0.3},
          {0.6, 20, 1.1},
          {0.6, 8, 1.1}}},
        {"complete", {{0, 8, 0.25}, {0.12, 12, 0.25}, {0.24, 15, 0.25}, {0.36, 20, 0.8}}}};
    SaveSounds("AnimalRescue/game_aa_", sounds);
}

void MakeJumpSounds() {
    const Sound sounds[] = {
        {"jump", {{0, 8, 0.1, 0.3F}, {0.05, 15, 0.12, 0.3F}}},
        {"land", {{0, -12, 0.14, 0.45F}}},
        {"coin", {{0, 22, 0.12, 0.4F}, {0.08, 27, 0.4, 0.4F}}},
        {"coinget", {{0, 27, 0.08, 0.3F}, {0.05, 34, 0.3, 0.3F}}},
        {"death", {{0, 3, 0.2}, {0.12, -2, 0.2}, {0.24, -9, 0.5}}},
        {"respawn", {{0, 3, 0.15}, {0.1, 10, 0.15}, {0.2, 15, 0.35}}},
        {"whistle", {{0, 27, 0.12, 0.4F}, {0.14, 27, 0.12, 0.4F}, {0.28, 31, 0.5, 0.4F}}},
        {"end", {{0, 15, 0.2}, {0.15, 19, 0.2}, {0.3, 22, 0.7}}},
        {"reward", {{0, 10, 0.2}, {0.12, 15, 0.2}, {0.24, 19, 0.6}}},
        {"finish", {{0, 10, 0.2}, {0.14, 15, 0.7}}},
        {"star", {{0, 19, 0.15}, {0.07, 22, 0.15}, {0.14, 27, 0.6}}},
        {"newrecord",
         {{0, 10, 0.15}, {0.12, 10, 0.15}, {0.24, 15, 0.3}, {0.42, 19, 0.3}, {0.6, 22, 0.9}}},
        {"complete",
         {{0, 3, 0.3}, {0.15, 7, 0.3}, {0.3, 10, 0.3}, {0.45, 15, 0.9}, {0.45, 7, 0.9}}}};
    SaveSounds("Jump/game_jumpmaster_", sounds);
}

/// Air that rushes by; its end leads into its beginning.
std::vector<float> Wind() {
    constexpr double length = 3;
    // Half a second more than is kept, to be blended into the beginning.
    constexpr size_t overlap = rate / 2;
    std::vector<float> samples(size_t(length * rate) + overlap);
    // A fixed seed gives the same noise at each run.
    uint32_t seed = 1;
    float slow = 0;
    float slower = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        seed = seed * 1664525U + 1013904223U;
        // The upper 24 bits, scaled to the range from -1 to just below 1.
        float noise = float(seed >> 8) / float(1 << 23) - 1;
        // Two smoothing filters in a row. Their difference drops the hiss that the first removes
        // and the slow drift that the second follows.
        slow += 0.12F * (noise - slow);
        slower += 0.02F * (slow - slower);
        // Swings between 0.6 and 1, twice in the three seconds, so it is back at the same point
        // where the loop closes.
        double swell = 0.8 + 0.2 * std::sin(2 * std::numbers::pi * double(i) / rate / length * 2);
        samples[i] = (slow - slower) * float(swell) * 1.6F;
    }
    // Sample 0 becomes wholly the first sample of the tail, which is the one that follows the last
    // sample kept. Towards the end of the overlap the original beginning takes over.
    for (size_t i = 0; i < overlap; ++i) {
        float share = float(i) / float(overlap);
        float& end = samples[samples.size() - overlap + i];
        samples[i] = samples[i] * share + end * (1 - share);
    }
    samples.resize(samples.size() - overlap);
    return samples;
}

void MakePlaySounds() {
    // The lengths given to Ring below are a little longer than the notes: these end at 0.55 s of
    // 0.6 s. A shorter length would fold the end over the start.
    constexpr Note go[] = {{0, 15, 0.16, 0.5F}, {0.1, 22, 0.45, 0.5F}};
    constexpr Note finish[] = {
        {0, 10, 0.2}, {0.12, 15, 0.2}, {0.24, 19, 0.2}, {0.36, 22, 0.8}, {0.36, 27, 0.8, 0.3F}};
    constexpr Note chest[] = {{0, 3, 0.15, 0.4F}, {0.08, 10, 0.2, 0.4F}, {0.16, 19, 0.5, 0.4F}};
    constexpr Note thud[] = {{0, -24, 0.3, 0.7F}, {0.02, -31, 0.4, 0.6F}};
    SaveSound("sounds/go.wav", Ring(0.6, go));
    SaveSound("sounds/finish.wav", Ring(1.2, finish));
    SaveSound("sounds/chest.wav", Ring(0.7, chest));
    SaveSound("sounds/thud.wav", Ring(0.5, thud));
    SaveSound("sounds/wind.wav", Wind());
}

std::vector<float> Music() {
    // A bar each of F, C, D minor and B flat, broken, twice, with a tune above.
    constexpr int chords[][3] = {{-16, -12, -9}, {-21, -17, -14}, {-19, -16, -12}, {-23, -19, -16}};
    constexpr int tune[] = {8, 12, 15, 12, 10, 15, 7, 3, 8, 5, 3, 5, 1, 5, 8, 10};
    constexpr double beat = 0.5;
    std::vector<Note> notes;
    for (int bar = 0; bar < 8; ++bar) {
        for (int step = 0; step < 8; ++step) {
            constexpr int order[] = {0, 1, 2, 1, 0, 2, 1, 2};
            notes.push_back(
                {(bar * 4 + step * 0.5) * beat, chords[bar % 4][order[step]], 1.2, 0.12F});
        }
        // The first four bars have chords only; the tune's sixteen tones fill the other four.
        if (bar < 4) continue;
        for (int step = 0; step < 4; ++step) {
            notes.push_back({(bar * 4 + step) * beat, tune[(bar - 4) * 4 + step], 1.6, 0.14F});
        }
    }
    // Sixteen seconds. The last tune note begins at 15.5 s and rings for 1.6 s, so 1.1 s of it
    // sound over the start of the next round.
    return Ring(32 * beat, notes);
}

}  // namespace

void MakeSounds() {
    constexpr Note tap[] = {{0, 15, 0.09, 0.35F}};
    constexpr Note success[] = {{0, 3, 0.3}, {0.09, 7, 0.3}, {0.18, 15, 0.5}};
    constexpr Note error[] = {{0, -5, 0.25}, {0.14, -9, 0.4}};
    constexpr Note shutter[] = {{0, 27, 0.03, 0.6F}, {0.07, 20, 0.05, 0.6F}};
    SaveSound("sounds/tap.wav", Ring(0.1, tap));
    SaveSound("sounds/success.wav", Ring(0.7, success));
    SaveSound("sounds/error.wav", Ring(0.55, error));
    SaveSound("sounds/shutter.wav", Ring(0.13, shutter));
    SaveSound("sounds/home.wav", Music());
    SaveSound("sounds/climb.wav", ClimbingMusic());
    MakeJumpSounds();
    MakePlaySounds();
    MakeRescueSounds();
}
