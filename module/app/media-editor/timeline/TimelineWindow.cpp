/*
 * Converts an item's shares of the row into units, changes them as a finger drags, and converts
 * them back. Of reads the four shares, Pull and MoveTo hold the edges to their limits, and Store
 * writes them to an item. Snapping and shown times work on plain numbers, without a window.
 */
#include "module/app/media-editor/timeline/TimelineWindow.h"

#include <algorithm>
#include <utility>

TimelineWindow TimelineWindow::Of(const DecoModel& item) {
    return {.from = item.OrgBegin * RowWidth,
            .to = item.OrgEnd * RowWidth,
            .left = item.TrimBegin * RowWidth,
            .right = item.TrimEnd * RowWidth};
}

void TimelineWindow::Store(DecoModel& item) const {
    item.OrgBegin = from / RowWidth;
    item.OrgEnd = to / RowWidth;
    item.TrimBegin = left / RowWidth;
    item.TrimEnd = right / RowWidth;
}

void TimelineWindow::Pull(Edge edge, float touch, float barWidth, float least) {
    if (edge == Edge::Left) {
        left = std::max(from, std::clamp(touch - barWidth, 0.0F, std::max(right - least, 0.0F)));
    } else {
        // The inner minimum keeps the clamp's lower bound from passing the upper one, which
        // std::clamp doesn't allow.
        right = std::min(to, std::clamp(touch, std::min(left + least, RowWidth), RowWidth));
    }
}

void TimelineWindow::MoveTo(float place, float barWidth, bool hasMotion) {
    float latest = RowWidth - (hasMotion ? barWidth : Width());
    // Limited before anything moves, so that all that moves shifts by the same way.
    float way = std::clamp(place, 0.0F, std::max(latest, 0.0F)) - left;
    left += way;
    right += way;
    if (!hasMotion) return;
    from += way;
    to += way;
    right = std::min(right, RowWidth);
}

std::optional<float> TimelineSnap::Follow(float edge, const std::vector<float>& places) {
    constexpr int near = 7;
    auto stepOf = [](float place) { return int(place) / near; };
    // The step is kept even when no place lies in it. 351 answers 352, as both are in step 50; 354
    // is still there and answers nothing.
    int former = std::exchange(last_, stepOf(edge));
    if (former == last_) return {};
    auto found = std::ranges::find(places, last_, stepOf);
    return found == places.end() ? std::nullopt : std::optional(*found);
}

TimelineTime::TimelineTime(double time) {
    // In single precision 5.7 has seven of them.
    int all = int(float(std::max(time, 0.0)) * 10.0F);
    seconds = all / 10;
    tenths = all % 10;
}

std::string TimelineTime::Text() const {
    return std::to_string(seconds) + "." + std::to_string(tenths);
}
