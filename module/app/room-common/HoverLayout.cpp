/*
 * Finds places on the screen for boxes over heads and things. LayOut sorts them by claim and
 * nearness and hands them, group by group, to one Layout, whose `taken_` collects every place
 * given, so later groups step aside for earlier ones. Within a group the boxes are first stacked
 * and lowered into the free part, then each looks for the shortest way to a free place. The result
 * is in `edge`, `way`, `size` and `hasPlace`; LayOut doesn't write `before`, so the caller has to
 * fill it from the last frame.
 */
#include "module/app/room-common/HoverLayout.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <span>
#include <tuple>
#include <utility>

namespace VezeZurozu::Net {

namespace {

using engine::Rect;
using engine::Vector2;
using Claim = HoverBox::Claim;

float Right(const Rect& rect) { return rect.x + rect.width; }
// Up is the larger y throughout.
float Top(const Rect& rect) { return rect.y + rect.height; }

Rect Moved(const Rect& rect, Vector2 way) {
    return {rect.x + way.x, rect.y + way.y, rect.width, rect.height};
}

/// What stands above somebody is still theirs, beside them it may be a neighbour's.
float Length(Vector2 way) { return glm::length(way * Vector2(2, 1)); }

class Layout {
public:
    explicit Layout(const HoverSpace& space)
        : free_(space.free.x + space.gap, space.free.y + space.gap,
                space.free.width - 2 * space.gap, space.free.height - 2 * space.gap),
          taken_(space.taken),
          smallFaces_(space.smallFaces),
          gap_(space.gap) {
        taken_.insert(taken_.end(), space.faces.begin(), space.faces.end());
    }

    /// All that hangs over one head or thing.
    void Place(std::span<HoverBox*> stack) {
        taken_.push_back(stack.front()->face);
        // Counts the face just added as well. Cutting back to this size drops the places of a
        // first try and keeps the face, which is the entry at others - 1 that goes at the end.
        const size_t others = taken_.size();
        PlaceFromBelow(stack);
        auto isMissing = [](const HoverBox* box) { return box->isButton && !box->hasPlace; };
        if (std::ranges::any_of(stack, isMissing)) {
            taken_.resize(others);
            // It comes first, beside the face if need be.
            for (HoverBox* each : stack) each->leavesTop |= each->isButton;
            // Reorders LayOut's vector, but just inside this group, so the bounds of the groups
            // still hold.
            std::ranges::sort(stack, {}, [](const HoverBox* box) {
                return std::pair(!box->isButton, box->kind);
            });
            PlaceFromBelow(stack);
        }
        // Farther people's names may lie on a small one.
        taken_.erase(taken_.begin() + ptrdiff_t(others) - 1);
    }

private:
    void PlaceFromBelow(std::span<HoverBox* const> stack) {
        Stack(stack);
        float least = std::numeric_limits<float>::lowest();
        for (HoverBox* each : stack) {
            HoverBox& box = *each;
            box.way = {};
            // What is below may have stepped up.
            box.edge.y = std::max(box.edge.y, least);
            const Rect stacked = box.edge;
            box.hasPlace = StayBelowTop(box);
            // An effect stays where it was stacked: it looks for no way, and nobody steps aside
            // for it.
            if (!box.hasPlace || box.isEffect) continue;
            const bool isOwnWords = box.claim == Claim::Own && box.leavesTop;
            std::optional<Vector2> way = isOwnWords ? WayOfOwnWords(box, stacked) : WayFrom(box);
            // The camera is so near that there is room only below the face.
            if (!way && (box.claim == Claim::Reach || box.leavesTop)) way = WayFrom(box, true);
            // What can be touched is shown even if no way was found; then it stays at its edge and
            // may lie on others.
            box.hasPlace = way || box.claim == Claim::Reach;
            if (!box.hasPlace) continue;
            box.way = way.value_or(Vector2());
            Rect place = Moved(box.edge, box.way);
            least = Top(place) + gap_;
            taken_.push_back(place);
        }
    }

    /// One on the other, and as low as it takes to see the highest.
    void Stack(std::span<HoverBox* const> stack) const {
        float top = std::numeric_limits<float>::lowest();
        float highest = top;
        for (HoverBox* each : stack) {
            HoverBox& box = *each;
            // Starts from `home` again, so that a second try isn't lowered twice.
            box.edge = box.home;
            box.edge.y = std::max(box.edge.y, top);
            if (box.isEffect) continue;
            top = Top(box.edge) + gap_;
            highest = Top(box.edge);
        }
        // The whole stack moves by one amount, which the next two steps can only reduce. With the
        // top at 800 and the highest box at 860 it is 60; a first box at 700 over a face that ends
        // at 660, with a gap of 10, allows 30; ground seen at 780 allows 20.
        float lower = std::max(highest - Top(free_), 0.0F);
        const HoverBox& first = *stack.front();
        if (IsSeen(first.face)) {
            lower = std::min(lower, std::max(first.edge.y - Top(first.face) - gap_, 0.0F));
        }
        if (first.claim != Claim::Reach) {
            lower = std::min(lower, std::max(Top(free_) - first.foot, 0.0F));
        }
        for (HoverBox* each : stack) {
            HoverBox& box = *each;
            box.edge.y -= lower;
            // The inner maximum is for boxes wider than the free part: `clamp` needs bounds in
            // order, and such a box begins at the left edge.
            box.edge.x =
                std::clamp(box.edge.x, free_.x, std::max(free_.x, Right(free_) - box.edge.width));
        }
    }

    bool IsSeen(const Rect& face) const { return face.height > 0 && face.y < Top(free_); }

    /// False for texts that would come down to somebody who isn't seen.
    bool StayBelowTop(HoverBox& box) const {
        float lower = std::max(Top(box.edge) - Top(free_), 0.0F);
        box.edge.y -= lower;
        if (box.claim == Claim::Reach) box.edge.y = std::max(box.edge.y, free_.y);
        // A text 40 high may come down by 20 without a face in sight, not by more.
        return lower <= box.edge.height / 2 || box.isEffect || box.claim == Claim::Reach ||
               IsSeen(box.face);
    }

    bool IsFree(const Rect& place) const {
        // Places are computed to lie exactly one gap away, and rounding must not make them
        // collide. With a gap of 10, 9.5 is enough. Rects without height, as the faces of things,
        // block nothing.
        constexpr float rounding = 0.5F;
        const float between = gap_ - rounding;
        return std::ranges::none_of(taken_, [&](const Rect& other) {
            return other.height > 0 && place.x < Right(other) + between &&
                   other.x < Right(place) + between && place.y < Top(other) + between &&
                   other.y < Top(place) + between;
        });
    }

    /// Whether it still is where people look for it.
    bool IsNear(const HoverBox& box, const Rect& place) const {
        if (place.x < free_.x || Right(place) > Right(free_) || Top(place) > Top(free_) + 1 ||
            place.y < free_.y)
            return false;
        if (box.claim == Claim::Reach) return true;
        float aside = box.home.width / 2;
        float lowest = box.edge.y;
        if (box.leavesTop) {
            // Wide enough to stand beside the face with a gap to spare: a box of 40 at a face of
            // 60, with a gap of 10, may go 70 aside.
            aside = std::max(box.home.width, (box.home.width + box.face.width) / 2 + 2 * gap_);
            lowest = std::min(lowest, box.face.y - box.home.height - 2 * gap_);
        }
        return std::abs(place.x - box.home.x) <= aside && place.y >= lowest &&
               place.y <= box.edge.y + box.home.height + gap_;
    }

    /// The shortest one to a free place, above or beside: below are faces.
    std::optional<Vector2> WayFrom(const HoverBox& box, bool mayGoDown = false) const {
        const Rect& from = box.edge;
        if (IsNear(box, from) && IsFree(from)) return Vector2();
        // The shortest way ends either where it began or one gap from a neighbour, so these shifts
        // are the ones to try. Neighbours more than two box sizes away add none, though IsFree
        // still looks at them.
        std::vector<float> columns{0};
        std::vector<float> rows{0};
        const float wide = from.width * 2;
        const float high = from.height * 2;
        for (const Rect& other : taken_) {
            if (other.x > Right(from) + wide || Right(other) < from.x - wide ||
                other.y > Top(from) + high || Top(other) < from.y - high)
                continue;
            columns.push_back(Right(other) + gap_ - from.x);
            columns.push_back(other.x - gap_ - Right(from));
            rows.push_back(Top(other) + gap_ - from.y);
            if (mayGoDown) rows.push_back(other.y - gap_ - Top(from));
        }
        std::optional<Vector2> best;
        float least = std::numeric_limits<float>::max();
        for (float column : columns) {
            for (float row : rows) {
                Vector2 way(column, row);
                // Ways aside count double, and so does leaving the last place. 30 aside costs 60
                // and 50 up costs 50, so up wins at first. If the box was 30 aside before, staying
                // costs 60 and going up about 128.
                float cost = Length(way) + Length(way - box.before);
                Rect place = Moved(from, way);
                if (cost >= least || !IsNear(box, place) || !IsFree(place)) continue;
                least = cost;
                best = way;
            }
        }
        return best;
    }

    /// They hide nobody: rather they are smaller, above the head if that is enough.
    std::optional<Vector2> WayOfOwnWords(HoverBox& box, const Rect& whole) {
        constexpr float step = 0.9F;
        constexpr float least = 0.5F;
        const size_t count = taken_.size();
        // Small faces block for this search alone and are taken out again below.
        taken_.insert(taken_.end(), smallFaces_.begin(), smallFaces_.end());
        const float largest = box.size;
        std::optional<Vector2> way;
        for (bool mayGoDown : {false, true}) {
            // From 1 this tries seven sizes down to 0.53, first above the face, then all of them
            // again with ways down. It begins at the present size, so words don't grow again. If
            // nothing fits, the last size stays and PlaceFromBelow tries once more without the
            // small faces.
            for (float size = largest; !way && size >= least; size *= step) {
                box.size = size;
                box.edge = {whole.x + whole.width * (1 - size) / 2, whole.y, whole.width * size,
                            whole.height * size};
                if (StayBelowTop(box)) way = WayFrom(box, mayGoDown);
            }
        }
        taken_.resize(count);
        return way;
    }

    Rect free_;
    std::vector<Rect> taken_;
    std::vector<Rect> smallFaces_;
    float gap_;
};

}  // namespace

void LayOut(std::vector<HoverBox>& all, const HoverSpace& space) {
    std::vector<HoverBox*> order;
    for (HoverBox& box : all) order.push_back(&box);
    std::ranges::sort(order, {}, [](const HoverBox* box) {
        return std::tuple(box->claim, box->distance, box->over, box->kind);
    });
    Layout layout(space);
    for (auto begin = order.begin(); begin != order.end();) {
        // Just neighbours in the order are joined, so boxes with the same `over` need the same
        // claim and distance; otherwise another group may come between and split their stack.
        auto end = std::find_if(begin, order.end(),
                                [&](const HoverBox* box) { return box->over != (*begin)->over; });
        layout.Place({begin, end});
        begin = end;
    }
}

}  // namespace VezeZurozu::Net
