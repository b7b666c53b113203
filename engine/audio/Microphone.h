#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace engine {

/// What the device hears, one channel, in a ring that is written over and over while it runs.
class Microphone {
public:
    static bool Available();
    static void Start(double seconds = 1, int rate = 48000);
    static void Stop();
    static bool Running();
    static int Rate();
    /// Samples in the ring.
    static size_t Size();
    /// Where the next sample will be written.
    static size_t Position();
    /// Copies samples from that place on, around the ring's end.
    static void Read(size_t from, std::span<float> into);

    // --- For whoever plays the device; any thread

    static void SetAvailable(bool available);
    /// At the rate that was asked for.
    static void Hear(std::span<const float> samples);
};

/// What is said from now on. Switches the microphone on as long as it lives, unless it was on already.
class MicrophoneListener {
public:
    MicrophoneListener();
    ~MicrophoneListener();
    MicrophoneListener(const MicrophoneListener&) = delete;

    /// Since the last question, one channel at `Microphone::Rate`. Must be asked before the ring is full.
    std::vector<float> Next();

private:
    bool started_;
    size_t heard_;
};

}  // namespace engine
