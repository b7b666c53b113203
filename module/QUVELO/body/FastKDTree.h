#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Math.h"

namespace Quvelo {

/// Finds the body's corner that is nearest to a point. Loaded ready-made.
class FastKDTree : public engine::Asset {
public:
    /// Fails for nodes that don't form a tree.
    static engine::Result<engine::Shared<FastKDTree>> Read(std::span<const uint8_t> file);

    /// -1 when none is nearer than the root of `squaredDistance`, which becomes that of the one found.
    int FindNearest(engine::Vector3 point, float& squaredDistance) const;

private:
    struct Node {
        engine::Vector3 pivot;
        uint16_t corner;
        uint8_t axis;
        int16_t left;
        int16_t right;
    };
    static bool IsTree(const std::vector<Node>& nodes);
    std::vector<Node> nodes_;
};

}  // namespace Quvelo
