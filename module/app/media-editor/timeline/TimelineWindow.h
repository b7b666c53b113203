#pragma once

#include <optional>
#include <string>
#include <vector>

#include "module/app/media-editor/decoration/DecoItem.h"

/// When something is there, as a finger moves it on a row: in units from the row's left end. Fingers count on a screen of
/// `ScreenWidth`, in whose middle the row lies.
struct TimelineWindow {
    static constexpr float RowWidth = 700;
    static constexpr float ScreenWidth = 750;

    enum class Edge : uint8_t { Left, Right };

    /// Where it may be; beyond the row's end too.
    float from = 0;
    float to = RowWidth;
    float left = 0;
    float right = RowWidth;

    static TimelineWindow Of(const DecoModel& item);
    void Store(DecoModel& item) const;

    float Width() const { return right - left; }
    float& At(Edge edge) { return edge == Edge::Left ? left : right; }

    /// A finger pulls at an edge's bar. The window never gets narrower than `least`.
    void Pull(Edge edge, float touch, float barWidth, float least);
    /// Moves it as a whole. What has a motion of its own takes its range along, and is cut where the row ends.
    void MoveTo(float place, float barWidth, bool hasMotion);
};

/// An edge that comes near something on other rows is drawn to it, once.
class TimelineSnap {
public:
    /// The first of these places that is as near as that, when the edge has just come there.
    std::optional<float> Follow(float edge, const std::vector<float>& places);

private:
    int last_ = -1;
};

/// Seconds as timelines show them: whole tenths, never rounded up.
struct TimelineTime {
    int seconds = 0;
    int tenths = 0;

    explicit TimelineTime(double time);
    std::string Text() const;
};
