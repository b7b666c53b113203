#pragma once

#include <vector>

#include "engine/graphics/SkinnedModel.h"

namespace Quvelo {

class QuveloContext;

/// Figures on one skeleton as a single one: the first is the body. The form of its face becomes part of the mesh, its
/// expressions stay, and what cloth does when its wearer sits.
class FigureMerger {
public:
    explicit FigureMerger(const engine::SkinnedModel& body);
    void Add(const engine::SkinnedModel& figure);
    /// Shows what was added.
    void Finish(engine::SkinnedModel& into);

    struct Source {
        engine::Ref<const engine::SkinnedModel> figure;
        size_t shape;
    };
    /// For each shape of the merged figure the one that it takes after.
    const std::vector<Source>& Sources() const { return sources_; }

private:
    void AddCorners(const engine::SkinnedModel& figure);
    void AddWeights(const engine::SkinnedModel& figure);
    void AddParts(const engine::SkinnedModel& figure);
    uint16_t AddBone(engine::Ref<engine::SceneObject> bone, const engine::Matrix4& bindPose);

    const engine::SkinnedModel& body_;
    std::vector<Source> sources_;
    std::vector<engine::Shape> laps_;
    engine::Geometry geometry_;
    std::vector<engine::Ref<engine::SceneObject>> bones_;
    std::vector<engine::Shared<engine::Material>> materials_;
};

/// Shows an avatar with all that it wears as one figure, which is quicker to draw. The parts stay, hidden, and lead it.
class QuveloContextCombiner {
public:
    explicit QuveloContextCombiner(QuveloContext& context) : context_(context) {}

    void Execute();
    /// Shows the parts again; nothing when nothing was merged.
    void Restore();
    /// Takes over the body's expression, or none for an avatar whose face nobody sees; in each frame.
    void FollowExpressions();

private:
    QuveloContext& context_;
    engine::Ref<engine::SkinnedModel> combined_;
    std::vector<engine::Ref<engine::SkinnedModel>> parts_;
    std::vector<FigureMerger::Source> sources_;
};

}  // namespace Quvelo
