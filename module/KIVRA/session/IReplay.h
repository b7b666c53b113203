#pragma once

#include "engine/base/Answer.h"
#include "engine/base/Event.h"

namespace KIVRA {

/// The part of a replay that it plays; to its end when `end` is below 0.
struct Trim {
    double begin = 0;
    double end = -1;

    friend bool operator==(const Trim&, const Trim&) = default;
};

/// A clock that one can hold: a video, a photo, booths. It runs round and round.
class IReplay {
public:
    virtual ~IReplay() = default;

    virtual double Duration() const = 0;
    virtual double Time() const = 0;
    virtual bool IsPlaying() const = 0;
    virtual void Play() = 0;
    virtual void Pause() = 0;
    /// Pauses there; answered once the picture of exactly this moment is shown. An error: the medium fails, or somebody
    /// asked for another moment.
    virtual engine::Answer<> ShowAt(double seconds) = 0;
    virtual bool HasSound() const = 0;

    /// It has begun again.
    engine::Event<> looped;
    float volume = 1;
};

}  // namespace KIVRA
