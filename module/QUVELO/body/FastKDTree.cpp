/*
 * Reads a ready-made search tree over the body's corners and finds the corner nearest to a point.
 * The registration at the top lets the asset system read it from ".bytes" files. Reading refuses
 * nodes that fail the check for a tree, and the search relies on this: it indexes by axis and
 * child without checking again.
 */
#include "module/QUVELO/body/FastKDTree.h"

#include <utility>

#include "engine/assets/AssetFormat.h"
#include "engine/base/Binary.h"

namespace Quvelo {

using engine::AssetFormat;
using engine::Error;
using engine::Result;
using engine::Shared;

namespace {

Result<AssetFormat::Finish> ReadTree(std::span<const uint8_t> file) {
    auto tree = std::make_shared<Result<Shared<FastKDTree>>>(FastKDTree::Read(file));
    if (!*tree) return tree->Error();
    return AssetFormat::Finish(
        [tree](auto&) -> Result<Shared<engine::Asset>> { return Shared<engine::Asset>(**tree); });
}
const AssetFormat::Register format({".bytes", typeid(FastKDTree), ReadTree, nullptr});

}  // namespace

Result<Shared<FastKDTree>> FastKDTree::Read(std::span<const uint8_t> file) {
    // 12 bytes of pivot, 2 of corner, 1 of axis and 2 for each child. Fields are read one by one
    // because the struct may have padding in memory; leftover bytes at the end are ignored.
    constexpr size_t nodeSize = 19;
    auto tree = engine::Make<FastKDTree>();
    engine::BinaryReader read(file);
    tree->nodes_.resize(file.size() / nodeSize);
    for (Node& node : tree->nodes_) {
        read(node.pivot);
        read(node.corner);
        read(node.axis);
        read(node.left);
        read(node.right);
    }
    if (!IsTree(tree->nodes_)) return Error{"the body's corners form no tree"};
    return tree;
}

/// Every node but the first has one other above it at most, so that no search runs in circles.
bool FastKDTree::IsTree(const std::vector<Node>& nodes) {
    std::vector<bool> isBelow(nodes.size());
    for (const Node& node : nodes) {
        if (node.axis > 2) return false;
        for (int16_t child : {node.left, node.right}) {
            if (child < 0) continue;
            // A negative child means none. Node 0 is the root, so nothing may point to it.
            if (child == 0 || size_t(child) >= nodes.size() || isBelow[size_t(child)]) return false;
            isBelow[size_t(child)] = true;
        }
    }
    return true;
}

int FastKDTree::FindNearest(engine::Vector3 point, float& squaredDistance) const {
    struct Step {
        int node;
        /// Nothing below the node is nearer.
        float squaredDistance;
    };
    std::vector<Step> steps{{nodes_.empty() ? -1 : 0, 0}};
    int found = -1;
    while (!steps.empty()) {
        Step step = steps.back();
        steps.pop_back();
        // The bound is tested when a step is taken up, not when it is pushed, as the best distance
        // may have shrunk since.
        if (step.node < 0 || step.squaredDistance >= squaredDistance) continue;
        const Node& node = nodes_[size_t(step.node)];
        engine::Vector3 gap = point - node.pivot;
        float distance = glm::dot(gap, gap);
        if (distance < squaredDistance) {
            squaredDistance = distance;
            found = node.corner;
        }
        float side = gap[node.axis];
        int near = side <= 0 ? node.left : node.right;
        int far = side <= 0 ? node.right : node.left;
        // The far side goes on the stack first so that the near one is searched before it. With
        // the point 0.3 from the dividing plane, the far side can hold nothing below 0.09 squared;
        // once a corner at 0.05 is found, it is skipped.
        steps.push_back({far, side * side});
        steps.push_back({near, 0});
    }
    return found;
}

}  // namespace Quvelo
