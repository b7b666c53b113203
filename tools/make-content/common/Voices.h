#pragma once

#include <string>
#include <vector>

/// A voice that glides from one pitch to another while it fades; noise makes it a drum, water or a crowd.
struct Voice {
    double at;
    double hertz;
    double endHertz;
    double seconds;
    float loudness = 0.4F;
    float noise = 0;
    /// How soon it is loud.
    double swell = 0.005;
};

/// By half tones from the middle A.
double Pitch(int tone);
/// One tone after the other, `step` seconds apart.
std::vector<Voice> Notes(const std::vector<int>& tones, double step, double seconds,
                         float loudness);
/// All of them in one sound. `path` without ".wav".
void SaveVoices(const std::string& path, double length, const std::vector<Voice>& voices);
