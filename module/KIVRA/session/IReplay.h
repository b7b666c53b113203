#pragma once

#include <optional>
#include <vector>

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
    virtual bool HasSound() const = 0;

    // While somebody holds the clock, the last of these wishes counts afterwards.

    void Play();
    void Pause();
    /// Pauses there; answered once the picture of exactly this moment is shown. An error: the medium fails, or somebody
    /// asked for another moment.
    engine::Answer<> ShowAt(double seconds);

    /// Nobody else moves the clock meanwhile. In the end it goes on as before, or as was wished since.
    class Hold {
    public:
        enum class By : uint8_t {
            /// `co_await` the hold before use: the others' work comes first.
            Work,
            /// The clock stays where it was dragged. Work ends it at once; what is dragged then counts after that.
            Finger
        };
        explicit Hold(IReplay& clock, By by = By::Work);
        ~Hold();
        Hold(const Hold&) = delete;

        bool Waiting() const;
        /// Like the clock's own.
        engine::Answer<> ShowAt(double seconds);

    private:
        bool HasClock() const;

        engine::Ref<IReplay> clock_;
        By by_;
    };

    /// It has begun again.
    engine::Event<> looped;
    float volume = 1;

protected:
    virtual void SetPlaying(bool isPlaying) = 0;
    virtual engine::Answer<> GoTo(double seconds) = 0;
    /// It gets another medium: whoever holds it has nothing any more.
    void EndHolds() { holds_.clear(); }

private:
    void GoOn();

    /// The first one has the clock.
    std::vector<const Hold*> holds_;
    struct {
        double time = 0;
        bool plays = false;
        std::optional<engine::Promise<>> shown;
    } wish_;
    /// Where a hold has left it.
    double heldAt_ = 0;
};

}  // namespace KIVRA
