/*
 * Keeps up to two decoded blocks of a sound waiting for Next. Next starts a reader whenever none
 * is at work; it fills the queue and ends. Seek only empties the queue and leaves a wish, which
 * the reader takes up before its next block. The lock guards all that both sides share and is let
 * go while decoding.
 */
#include "engine/audio/ReadAhead.h"

#include <deque>
#include <mutex>
#include <utility>

#include "engine/audio/MediaInput.h"
#include "engine/base/Time.h"
#include "engine/jobs/Jobs.h"

namespace engine {

struct ReadAhead::State {
    const std::shared_ptr<const SoundClip::Content> content;
    const size_t block;
    // Used by whoever reads.
    std::unique_ptr<Decoder> decoder;

    std::mutex lock;
    std::deque<std::vector<int16_t>> ready;
    std::optional<double> wanted;
    // True while a reader is at work, so there is never a second one and the decoder needs no
    // lock.
    bool isRead = false;
    bool isOver = false;
    bool isDropped = false;

    void Read() {
        constexpr size_t most = 2;
        if (!decoder) {
            if (auto opened = content->Open()) decoder = std::move(*opened);
        }
        std::unique_lock guard(lock);
        while (!isDropped && (wanted || (!isOver && ready.size() < most))) {
            auto place = std::exchange(wanted, std::nullopt);
            guard.unlock();
            if (place && decoder) decoder->Seek(*place);
            // A sound that couldn't be opened gives an empty block, and so counts as over.
            auto samples = decoder ? decoder->Read(block) : std::vector<int16_t>();
            guard.lock();
            // Seek was called during the decoding, so this block is from the old place and is
            // thrown away.
            if (wanted) continue;  // somewhere else by now
            isOver = samples.empty();
            if (!isOver) ready.push_back(std::move(samples));
        }
        // Set under the same lock under which the loop found nothing to do, so a wish that comes
        // later finds no reader and Next starts one.
        isRead = false;
    }
};

ReadAhead::ReadAhead(std::shared_ptr<const SoundClip::Content> content, size_t block)
    : state_(std::make_shared<State>(std::move(content), block)) {}

ReadAhead::~ReadAhead() {
    std::lock_guard guard(state_->lock);
    // Doesn't wait: the reader shares the state, finishes its block and ends.
    state_->isDropped = true;
}

std::optional<std::vector<int16_t>> ReadAhead::Next() {
    State& state = *state_;
    std::unique_lock guard(state.lock);
    if (state.isOver && state.ready.empty()) return std::vector<int16_t>();
    if (!std::exchange(state.isRead, true)) {
        // Read takes the lock itself, and may run right here on this thread.
        guard.unlock();
        if (detail::Clocks::InHand() && !IsRemoteMedia(state.content->url)) {
            state.Read();
        } else {
            Jobs::RunApart([state = state_] { state->Read(); });
        }
        guard.lock();
    }
    if (state.ready.empty()) {
        if (state.isOver) return std::vector<int16_t>();
        return std::nullopt;
    }
    auto samples = std::move(state.ready.front());
    state.ready.pop_front();
    return samples;
}

void ReadAhead::Seek(double seconds) {
    std::lock_guard guard(state_->lock);
    state_->ready.clear();
    state_->wanted = seconds;
    state_->isOver = false;
}

}  // namespace engine
