#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/audio/SoundContent.h"

namespace engine {

/// A long sound on its way to where it is heard: read on a thread of its own, so that neither a slow disk nor a silent
/// server holds up the frame. Where a test holds the clock, it is read in the frame.
class ReadAhead {
public:
    ReadAhead(std::shared_ptr<const SoundClip::Content> content, size_t block);
    ~ReadAhead();

    /// Null: it isn't there yet. Empty: the sound is over.
    std::optional<std::vector<int16_t>> Next();
    void Seek(double seconds);

private:
    struct State;
    std::shared_ptr<State> state_;
};

}  // namespace engine
