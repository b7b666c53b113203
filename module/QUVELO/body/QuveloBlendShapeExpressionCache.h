#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/graphics/SkinnedModel.h"
#include "module/QUVELO/body/QuveloBlendShapes.h"

namespace Quvelo {

/// What follows from an avatar's shapes: corrections where two of them meet, and face bones that move with the
/// face's form and the look of the eyes. Writes only what has changed.
class QuveloBlendShapeExpressionCache {
public:
    /// Where a figure has each shape: its number there, or this and a number in the weights that were saved
    /// when it was merged. -1 for those that it lacks.
    using Indexes = QuveloBlendShapeMap<int32_t>;
    static constexpr int32_t Baked = 10000;
    using FindBone = std::function<engine::SceneObject*(const std::string& name)>;

    void Build(engine::SkinnedModel& figure, const FindBone& bone, const Indexes& indexes,
               std::vector<float> bakedWeights = {});
    void Execute();

private:
    /// 1 is the whole shape.
    void ReadWeights();
    void WriteCorrections();
    void MoveBones();

    enum Slot : uint8_t {
        Nose,
        HeadUpper,
        JBone,
        HairAll,
        ForeHead,
        Mouth,
        ScaleL,
        ScaleR,
        EyeL,
        EyeR,
        LineInL,
        LineInR,
        LineOutL,
        LineOutR,
        SlotCount
    };
    struct Bone {
        engine::Ref<engine::SceneObject> object;
        engine::Quaternion rest{1, 0, 0, 0};
    };
    void Scale(Slot slot, engine::Vector3 scale);
    void Turn(Slot slot, engine::Vector3 degrees);

    engine::Ref<engine::SkinnedModel> figure_;
    Indexes indexes_{};
    std::vector<float> bakedWeights_;
    QuveloBlendShapeMap<float> weights_{};
    std::array<Bone, SlotCount> bones_;
};

}  // namespace Quvelo
