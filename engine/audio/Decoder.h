#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Answer.h"

namespace engine {

/// Reads a sound file bit by bit, as 16-bit samples of one or two channels. One thread at a time.
class Decoder {
public:
    /// The error of a film, say, that is silent.
    static constexpr const char* NoSound = "the file has no sound";
    static Result<std::unique_ptr<Decoder>> Open(std::shared_ptr<const std::vector<uint8_t>> file);
    /// A file or an http address, also a video. It isn't read before it is needed.
    static Result<std::unique_ptr<Decoder>> Open(const std::string& url);
    ~Decoder();

    int Channels() const;
    int Rate() const;
    double Length() const;

    /// Up to so many samples of all channels together; fewer at the end.
    std::vector<int16_t> Read(size_t count);
    /// The same, from -1 to 1.
    std::vector<float> ReadFloats(size_t count);
    void Seek(double seconds);

private:
    struct State;
    explicit Decoder(std::unique_ptr<State> state);
    static Result<std::unique_ptr<Decoder>> Begin(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};

}  // namespace engine
