#pragma once

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <optional>
#include <vector>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "module/app/world/movement/CharacterMovementBase.h"

namespace QuveloWorld {

/// For tests: where one gets on foot from some place, round what stands there and without a jump.
class Paths {
public:
    explicit Paths(engine::Vector3 from) {
        Cell first{int(std::round(from.x / wide)), int(std::round(from.z / wide))};
        places_[first] = {first, from};
        for (std::deque<Cell> open{first}; !open.empty(); open.pop_front()) {
            Cell here = open.front();
            for (auto [x, z] : {Cell{1, 0}, {0, 1}, {-1, 0}, {0, -1}}) {
                Cell next{here.first + x, here.second + z};
                if (places_.contains(next)) continue;
                auto reached = Step(places_[here].at, next);
                if (!reached) continue;
                places_[next] = {here, *reached};
                open.push_back(next);
            }
        }
    }

    /// The shortest way into a shape, its end first; empty without one.
    std::vector<engine::Vector3> Into(engine::Collider& shape) const {
        engine::Bounds bounds = shape.Bounds();
        std::vector<engine::Vector3> best;
        for (const auto& [cell, place] : places_) {
            engine::Vector3 off = glm::abs(place.at - bounds.center) - bounds.extents;
            if (std::max(off.x, off.z) > -0.3F || off.y > 0) continue;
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

    std::vector<engine::Vector3> From(Cell cell) const {
        std::vector<engine::Vector3> way;
        for (;;) {
            const Place& place = places_.at(cell);
            way.push_back(place.at);
            if (place.before == cell) return way;
            cell = place.before;
        }
    }

    /// Over edges of 12 centimetres and up slopes; null where something is in the way.
    static std::optional<engine::Vector3> Step(engine::Vector3 from, Cell to) {
        constexpr int samples = 5;
        constexpr float highest = 0.125F;
        engine::Vector3 end(float(to.first) * wide, from.y, float(to.second) * wide);
        engine::Vector3 at = from;
        for (int i = 1; i <= samples; ++i) {
            engine::Vector3 next = glm::mix(from, end, float(i) / samples);
            next.y = at.y + 0.3F;
            auto ground = CharacterMovementBase::GroundBelow(next);
            if (!ground || std::abs(ground->y - at.y) > highest) return {};
            at = *ground;
        }
        for (float height : {0.35F, 0.75F, 1.1F}) {
            for (const auto& shape :
                 engine::Physics::Overlaps(at + engine::Vector3(0, height, 0), 0.2F)) {
                if (!shape->trigger && !shape->Body()) return {};
            }
        }
        return at;
    }

    std::map<Cell, Place> places_;
};

}  // namespace QuveloWorld
