/*
 * Turns tones into sound files: `Notes` lines up voices whose frequencies come from `Pitch`, and
 * `SaveVoices` adds voices up in one mono buffer and saves it.
 */
#include "tools/make-content/common/Voices.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/audio/Sound.h"
#include "engine/base/Random.h"
#include "tools/make-content/common/Content.h"

// Twelve half tones double the frequency: 12 gives 880, -12 gives 220.
double Pitch(int tone) { return 440 * std::pow(2, tone / 12.0); }

std::vector<Voice> Notes(const std::vector<int>& tones, double step, double seconds,
                         float loudness) {
    std::vector<Voice> voices;
    for (int tone : tones) {
        voices.push_back(
            {double(voices.size()) * step, Pitch(tone), Pitch(tone), seconds, loudness});
    }
    return voices;
}

void SaveVoices(const std::string& path, double length, const std::vector<Voice>& voices) {
    constexpr int rate = 22050;
    constexpr double round = 2 * std::numbers::pi;
    std::vector<float> samples(size_t(length * rate));
    engine::SeededRandom random(7);
    for (const Voice& voice : voices) {
        double turn = 0;
        auto first = size_t(voice.at * rate);
        // A voice that outlasts the sound is cut at its end; each must begin before that end, as
        // the subtraction is unsigned.
        auto count = std::min(size_t(voice.seconds * rate), samples.size() - first);
        for (size_t i = 0; i < count; ++i) {
            double share = double(i) / (voice.seconds * rate);
            // Summing up turns sample by sample keeps the wave unbroken while its frequency
            // glides.
            turn += std::lerp(voice.hertz, voice.endHertz, share) / rate;
            double tone = std::sin(round * turn) + 0.35 * std::sin(2 * round * turn) +
                          0.12 * std::sin(3 * round * turn);
            double sound = std::lerp(tone, double(random.Range(-1.0F, 1.0F)), double(voice.noise));
            double swell = std::min(1.0, share * voice.seconds / voice.swell);
            samples[first + i] += float(voice.loudness * swell * std::pow(1 - share, 1.6) * sound);
        }
    }
    Save(path + ".wav", engine::SoundClip(std::move(samples), 1, rate));
}
