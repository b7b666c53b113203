/*
 * Binds a mesh to a new set of bones by distance alone. Each corner is taken into the world, gets
 * four weights there that add up to one, and the bind poses are then made from how the bones stand
 * at this moment.
 */
#include "module/QUVELO/body/MeshExtensions.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "engine/scene/SceneObject.h"

namespace Quvelo {

namespace {

// A bone scores 1 at its own place and falls evenly to 0 at the radius. The best four count: a sum
// above 1 is scaled down to 1. Otherwise the weakest entry is handed to the first bone along with
// what is missing, so 0.5 and 0.2 become 0.5, 0.3 for the first bone, and 0.2.
engine::BoneWeights WeightsAt(engine::Vector3 place,
                              const std::vector<engine::Ref<engine::SceneObject>>& bones,
                              float radius) {
    std::vector<std::pair<float, uint16_t>> scores;
    for (size_t i = 0; i < bones.size(); ++i) {
        float score = 1 - glm::distance(bones[i]->Position(), place) / radius;
        scores.emplace_back(std::max(score, 0.0F), uint16_t(score > 0 ? i : 0));
    }
    auto byScore = [](const auto& a, const auto& b) { return a.first > b.first; };
    std::ranges::stable_sort(scores, byScore);
    scores.resize(4);
    float sum = 0;
    for (const auto& [score, bone] : scores) sum += score;
    if (sum > 1) {
        for (auto& each : scores) each.first /= sum;
    } else {
        auto least = std::ranges::min_element(scores);
        *least = {1 - sum + least->first, 0};
    }
    std::ranges::stable_sort(scores, byScore);
    engine::BoneWeights weights;
    for (size_t i = 0; i < scores.size(); ++i) {
        weights.weights[i] = scores[i].first;
        weights.bones[i] = scores[i].second;
    }
    return weights;
}

}  // namespace

void MeshExtensions::BindBones(engine::SkinnedModel& target,
                               const std::vector<engine::Ref<engine::SceneObject>>& bones,
                               float radius) {
    if (bones.size() < 4 || radius <= 0) throw std::invalid_argument("too few bones");
    engine::Geometry geometry = target.mesh->Read();
    const engine::Matrix4& toWorld = target.Object().ToWorld();
    geometry.weights.clear();
    for (const engine::Vector3& corner : geometry.positions) {
        engine::Vector3 place(toWorld * engine::Vector4(corner, 1));
        geometry.weights.push_back(WeightsAt(place, bones, radius));
    }
    geometry.bindPoses.clear();
    // Leads from the mesh's space through the world into the bone's, so binding by itself doesn't
    // move a corner.
    for (const auto& bone : bones) geometry.bindPoses.push_back(bone->ToLocal() * toWorld);
    target.mesh->Write(std::move(geometry));
    target.mesh->UpdateNormals();
    target.bones = bones;
}

}  // namespace Quvelo
