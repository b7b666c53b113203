#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "engine/audio/Tracks.h"
#include "engine/base/Answer.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace QuveloHesparo {

/// Whole milliseconds of a film: seen from when to when, both included; and from where its own content plays.
struct FilmTime {
    int32_t on = 0;
    int32_t off = 0;
    int32_t start = 0;

    bool Has(double seconds) const;
    /// Seconds within its content.
    double Inside(double seconds) const;

    enum class Drag : uint8_t { Begin, End, Whole };
    /// What a finger on a timeline makes of it, in a film of that length. Its begin takes the content along.
    FilmTime Dragged(Drag drag, int32_t by, int32_t length) const;
    friend bool operator==(const FilmTime&, const FilmTime&) = default;
};

class FilmStage;

/// Something that lies in a film for a while. The film switches its object on and off.
class FilmItem : public engine::Component {
public:
    FilmTime time;

    /// Until then it isn't seen.
    virtual bool IsReady() const { return true; }
    /// All that is seen and heard of it is there. A recording waits for that.
    virtual bool IsComplete() const { return IsReady(); }
    /// It comes into view, or the film was sought, begins to play, stops. Seconds within its content.
    virtual void OnShow(double /*inside*/, bool /*isPlaying*/) {}
    virtual void OnHide() {}
    /// Exactly this moment, in the next frame's picture.
    virtual engine::Answer<> ShowAt(double inside);
    /// Seconds within its content: while it plays, the film follows it.
    virtual std::optional<double> Clock() const { return {}; }
    /// Its own picture, right before the film's.
    virtual void OnDraw() {}
    /// What a recording hears of it.
    virtual std::vector<engine::SoundTrack> Sounds() const { return {}; }

    // --- What fingers do to it: its rectangle, unless overridden

    /// In units of the film. A lens moves by the shares of what the fingers cross.
    using Mover = std::function<void(engine::Vector2 units, engine::Vector2 shares)>;
    using Scaler = std::function<void(float ratio)>;
    /// Both count from how it is now.
    virtual Mover MoveFromHere();
    virtual Scaler ScaleFromHere();
    /// By so many more degrees, counter-clockwise.
    void Turn(float degrees);

    FilmStage& Film() const;
    bool IsSeen() const { return isSeen_; }

private:
    friend class FilmStage;
    bool isSeen_ = false;
};

}  // namespace QuveloHesparo
