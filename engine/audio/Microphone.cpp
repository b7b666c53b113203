/*
 * Keeps what the microphone hears in one ring for the whole process, guarded by one lock. The
 * device's side writes through Hear while the ring runs, and others read by place.
 * MicrophoneListener remembers how far it has read and fetches what was added since.
 */
#include "engine/audio/Microphone.h"

#include <mutex>

#include "engine/base/Ref.h"

namespace engine {

namespace {

/// Never freed: the device's thread may still write while the process ends.
struct Ring {
    std::mutex lock;
    std::vector<float> samples;
    size_t position = 0;
    int rate = 48000;
    bool available = true;
    bool running = false;
};
Ring& TheRing() {
    static auto* ring = new Ring();
    return *ring;
}

// The lock can't be taken twice by one thread, so what is passed in must not call Microphone
// again.
template <typename Ask>
auto Locked(Ask ask) {
    std::lock_guard guard(TheRing().lock);
    return ask(TheRing());
}

}  // namespace

bool Microphone::Available() {
    return Locked([](Ring& ring) { return ring.available; });
}
void Microphone::SetAvailable(bool available) {
    Locked([available](Ring& ring) { ring.available = available; });
}

void Microphone::Start(double seconds, int rate) {
    Locked([=](Ring& ring) {
        // Holds at least a tenth of a second, 4800 samples at 48000, and starts out silent.
        ring.samples.assign(size_t(std::max(seconds, 0.1) * rate), 0);
        ring.position = 0;
        ring.rate = rate;
        // Without a device the ring gets its size but doesn't run.
        ring.running = ring.available;
    });
}

void Microphone::Stop() {
    Locked([](Ring& ring) { ring.running = false; });
}
bool Microphone::Running() {
    return Locked([](Ring& ring) { return ring.running; });
}
int Microphone::Rate() {
    return Locked([](Ring& ring) { return ring.rate; });
}
size_t Microphone::Size() {
    return Locked([](Ring& ring) { return ring.samples.size(); });
}
size_t Microphone::Position() {
    return Locked([](Ring& ring) { return ring.position; });
}

void Microphone::Read(size_t from, std::span<float> into) {
    Locked([=](Ring& ring) {
        for (size_t i = 0; i < into.size(); ++i) {
            into[i] = ring.samples.empty() ? 0 : ring.samples[(from + i) % ring.samples.size()];
        }
    });
}

void Microphone::Hear(std::span<const float> samples) {
    Locked([samples](Ring& ring) {
        if (!ring.running) return;
        for (float sample : samples) {
            ring.samples[ring.position] = sample;
            ring.position = (ring.position + 1) % ring.samples.size();
        }
    });
}

MicrophoneListener::MicrophoneListener() : started_(!Microphone::Running()) {
    // Comes before the place is asked for, because Start sets it back to 0.
    if (started_) Microphone::Start();
    heard_ = Microphone::Position();
}

MicrophoneListener::~MicrophoneListener() {
    if (started_) Microphone::Stop();
}

std::vector<float> MicrophoneListener::Next() {
    size_t size = Microphone::Size();
    if (size == 0) return {};
    // Adding the size keeps the difference from going below zero: heard up to 47000 of 48000 and
    // written up to 500 gives 1500. A full round looks like nothing new.
    std::vector<float> samples((Microphone::Position() + size - heard_) % size);
    Microphone::Read(heard_, samples);
    // Moves on by what was read, not to the present position, since the device may have written
    // more meanwhile.
    heard_ = (heard_ + samples.size()) % size;
    return samples;
}

}  // namespace engine
