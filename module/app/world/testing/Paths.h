/*
 * Floods the walkable ground breadth-first from one place, over a grid of half-metre cells, to
 * tell tests where one gets on foot. The constructor does the whole search, with `Step` judging
 * the way from one cell to its neighbour. What it reaches stays in `places_`, with the cell it
 * came from, and the public methods just read that. `CaughtOutside` starts further searches of the
 * same kind, which may also fall, to see whether a place leads back.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "module/app/world/movement/CharacterMovementBase.h"

namespace QuveloWorld {

/// How far each step leads up and down: on foot, without a jump.
struct Legs {
    // Limits between two samples of a step, not between cells: with five samples, a slope may rise
    // up to 0.625 from one cell to the next.
    float up = 0.125F;
    float down = 0.125F;
};

/// For tests: where one gets from some place, round what stands there.
class Paths {
public:
    /// No farther than to where `isEnough` is true.
    explicit Paths(engine::Vector3 from, Legs legs = {},
                   const std::function<bool(engine::Vector3 place)>& isEnough = {})
        : legs_(legs) {
        Cell first = CellOf(from);
        // The first cell is its own predecessor, which is how `From` knows where to stop.
        places_[first] = {first, from};
        for (std::deque<Cell> open{first}; !open.empty() && !hasEnded_; open.pop_front()) {
            Cell here = open.front();
            for (auto [x, z] : {Cell{1, 0}, {0, 1}, {-1, 0}, {0, -1}}) {
                Cell next{here.first + x, here.second + z};
                // The first arrival stays, and has the fewest steps. A cell so has one height: a
                // second floor above it isn't recorded.
                if (places_.contains(next)) continue;
                auto reached = Step(places_[here].at, next);
                if (!reached) continue;
                places_[next] = {here, *reached};
                open.push_back(next);
                // The start itself is never asked about, and the other neighbours of this cell are
                // still taken in before the search ends.
                hasEnded_ = hasEnded_ || (isEnough && isEnough(*reached));
            }
        }
    }

    bool Has(engine::Vector3 place) const {
        auto found = places_.find(CellOf(place));
        // The cell alone isn't enough: a bridge over a reached floor shares its cell, but not its
        // height.
        return found != places_.end() && std::abs(found->second.at.y - place.y) < 0.3F;
    }
    /// From where neither steps nor falls lead to these places: one of each group.
    std::vector<engine::Vector3> CaughtOutside(const Paths& places) const {
        std::vector<engine::Vector3> caught;
        std::set<Cell> known;
        std::set<Cell> free;
        auto isFree = [&](engine::Vector3 at) {
            return places.Has(at) || free.contains(CellOf(at));
        };
        for (const auto& [cell, place] : places_) {
            if (known.contains(cell) || isFree(place.at)) continue;
            // Up stays at the default, whatever legs this search had; down is so large that falls
            // count as ways.
            Paths away(place.at, {.down = 100}, isFree);
            // Where the search met a free place, its cells count as free, which ends later
            // searches sooner. Otherwise it has seen all it can reach, so none of these cells
            // needs a search of its own.
            for (const auto& [passed, reached] : away.places_) {
                (away.hasEnded_ ? free : known).insert(passed);
            }
            if (!away.hasEnded_) caught.push_back(place.at);
        }
        return caught;
    }

    /// The shortest way into a shape, its end first; empty without one.
    std::vector<engine::Vector3> Into(engine::Collider& shape) const {
        engine::Bounds bounds = shape.Bounds();
        std::vector<engine::Vector3> best;
        for (const auto& [cell, place] : places_) {
            // Negative inside the bounds. With an extent of 1, a place 0.6 from the centre gives
            // -0.4 and counts; one at 0.8 gives -0.2 and is too close to the side.
            engine::Vector3 off = glm::abs(place.at - bounds.center) - bounds.extents;
            if (std::max(off.x, off.z) > -0.3F || off.y > 0) continue;
            // Bounds may be roomier than the shape, so a small ball above the feet has to touch
            // the shape itself.
            auto touched = engine::Physics::Overlaps(place.at + engine::Vector3(0, 0.6F, 0), 0.05F);
            if (std::ranges::none_of(touched, [&](const auto& each) { return each == &shape; }))
                continue;
            auto way = From(cell);
            if (best.empty() || way.size() < best.size()) best = std::move(way);
        }
        return best;
    }

private:
    using Cell = std::pair<int, int>;
    struct Place {
        Cell before;
        engine::Vector3 at;
    };
    static constexpr float wide = 0.5F;
    static Cell CellOf(engine::Vector3 at) {
        // Cells are centred on multiples of `wide`: x = 0.8 gives 1.6, rounded to 2, whose centre
        // is at 1.0.
        return {int(std::round(at.x / wide)), int(std::round(at.z / wide))};
    }

    std::vector<engine::Vector3> From(Cell cell) const {
        std::vector<engine::Vector3> way;
        for (;;) {
            const Place& place = places_.at(cell);
            way.push_back(place.at);
            if (place.before == cell) return way;
            cell = place.before;
        }
    }

    /// Null where something is in the way.
    std::optional<engine::Vector3> Step(engine::Vector3 from, Cell to) const {
        constexpr int samples = 5;
        engine::Vector3 end(float(to.first) * wide, from.y, float(to.second) * wide);
        engine::Vector3 at = from;
        for (int i = 1; i <= samples; ++i) {
            engine::Vector3 next = glm::mix(from, end, float(i) / samples);
            // Looks from a little above the last ground, 0.3 with default legs, so that a ceiling
            // or bridge higher up isn't taken for the floor.
            next.y = at.y + 0.175F + legs_.up;
            auto ground = CharacterMovementBase::GroundBelow(next);
            if (!ground || ground->y - at.y > legs_.up || at.y - ground->y > legs_.down) return {};
            at = *ground;
        }
        // Three balls of radius 0.2 cover a standing body from 0.15 to 1.3 above the ground, at
        // the end of the step. Triggers and shapes with a `Body` don't block.
        for (float height : {0.35F, 0.75F, 1.1F}) {
            for (const auto& shape :
                 engine::Physics::Overlaps(at + engine::Vector3(0, height, 0), 0.2F)) {
                if (!shape->trigger && !shape->Body()) return {};
            }
        }
        return at;
    }

    Legs legs_;
    // True when `isEnough` stopped the search; false means that `places_` holds all that could be
    // reached.
    bool hasEnded_ = false;
    std::map<Cell, Place> places_;
};

}  // namespace QuveloWorld
