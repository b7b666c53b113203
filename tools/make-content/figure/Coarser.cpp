#include "tools/make-content/figure/Coarser.h"

#include <algorithm>
#include <cmath>

#include <meshoptimizer.h>

#include "tools/make-content/common/Content.h"
#include "tools/make-content/figure/Body.h"
#include "tools/make-content/figure/Lap.h"

namespace {

/// What is looked at most counts as if it were larger, and so keeps its form.
std::vector<engine::Vector3> WithLargeFaces(std::vector<engine::Vector3> positions) {
    constexpr float reach = 0.04F;
    const engine::Vector3 centers[] = {MouthCenter(), EyeCenter(false), EyeCenter(true)};
    for (engine::Vector3& position : positions) {
        engine::Vector3 shift{};
        for (const engine::Vector3& center : centers) {
            engine::Vector3 away = position - center;
            shift += away * 3.0F * std::exp(-glm::dot(away, away) / (reach * reach));
        }
        position += shift;
    }
    return positions;
}

}  // namespace

std::vector<engine::Vector3> FormOf(const engine::Geometry& geometry,
                                    const std::vector<engine::Shape>& shapes) {
    std::vector<engine::Vector3> form = WithLargeFaces(geometry.positions);
    const std::vector<engine::Vector3> seated = SeatedPositions(geometry, shapes);
    // Halfway between both, a bend of either is one.
    for (size_t i = 0; i < form.size(); ++i) form[i] += (seated[i] - geometry.positions[i]) * 0.5F;
    if (std::ranges::find(shapes, "strideLeft", &engine::Shape::name) == shapes.end()) return form;
    // What goes ahead in one stride stays behind in the other: their difference bends where either does.
    const std::vector<engine::Vector3> left = StridingPositions(geometry, shapes, false);
    const std::vector<engine::Vector3> right = StridingPositions(geometry, shapes, true);
    for (size_t i = 0; i < form.size(); ++i) {
        const engine::Vector3& at = geometry.positions[i];
        form[i] += (left[i] - at) * 0.5F - (right[i] - at) * 0.25F;
    }
    return form;
}

std::vector<uint32_t> Coarser(const std::vector<uint32_t>& triangles,
                              const std::vector<engine::Vector3>& form, size_t count) {
    // In shares of the mesh's size: where a form needs more triangles, it keeps them.
    constexpr float largestError = 0.02F;
    std::vector<uint32_t> coarser(triangles.size());
    coarser.resize(meshopt_simplify(coarser.data(), triangles.data(), triangles.size(), &form[0].x,
                                    form.size(), sizeof(engine::Vector3), count / 3 * 3,
                                    largestError));
    return coarser;
}

namespace {

/// With a half, a fifth and a tenth of its triangles; none for small meshes.
std::vector<engine::Geometry::Parts> CoarserLevelsOf(const engine::Geometry& geometry,
                                                     const std::vector<engine::Vector3>& form) {
    constexpr size_t fewest = 500 * 3;
    // Lashes and mouths are small and looked at: they stay whole for longer.
    constexpr double small = 5000 * 3;
    constexpr double shares[] = {1 / 2.0, 1 / 4.5, 1 / 10.0};
    std::vector<engine::Geometry::Parts> levels;
    size_t all = 0;
    for (const auto& part : geometry.parts) all += part.size();
    if (all < fewest) return levels;
    for (double share : shares) {
        // Made of the level before, so that it needs none but its vertices.
        engine::Geometry::Parts level = levels.empty() ? geometry.parts : levels.back();
        for (size_t i = 0; i < level.size(); ++i) {
            // The level before may have gone below what this one wants.
            auto wanted = size_t(std::max(double(geometry.parts[i].size()), small) * share);
            size_t count = std::min(wanted, level[i].size());
            level[i] = Coarser(level[i], form, count);
        }
        levels.push_back(std::move(level));
    }
    return levels;
}

}  // namespace

void SaveBoned(const std::string& path, const engine::Mesh& mesh,
               const std::vector<engine::Vector3>& form) {
    auto leveled = mesh.Copy();
    leveled->Write(&engine::Geometry::coarser, CoarserLevelsOf(mesh.Read(), form));
    Save(path, *leveled);
}
