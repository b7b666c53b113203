#pragma once

#include "engine/base/Answer.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Template.h"
#include "module/QUVELO/body/BoneStore.h"
#include "module/QUVELO/body/FastKDTree.h"
#include "module/QUVELO/body/QuveloBlendShapes.h"

namespace Quvelo {

/// What all avatars share: the body with its shapes, the places of make-up on its skin, and what is worn when
/// nothing else is. Loaded once, when the first avatar needs it.
class QuveloBaseModel {
public:
    engine::Shared<engine::Template> model;
    /// With all shapes.
    engine::Shared<engine::Mesh> mesh;
    /// -1 for those that it lacks.
    QuveloBlendShapeMap<int32_t> shapeIndexes{};
    /// How each bone of the body stands.
    std::vector<LocalPose> restPose;
    /// The corners of its mesh.
    engine::Shared<FastKDTree> vertexTree;
    engine::Shared<engine::Mesh> skinLayout;
    engine::Shared<engine::Mesh> eyebrowLayout;
    engine::Shared<engine::Mesh> eyeLayout;
    engine::Shared<engine::Mesh> lipsLayout;
    engine::Shared<engine::Material> eyes;
    engine::Shared<engine::Material> lashes;
    engine::Shared<engine::Texture> skin;
    engine::Shared<engine::Texture> skinDetail;
    engine::Shared<engine::Template> defaultTop;
    engine::Shared<engine::Template> defaultBottom;

    /// The same answer for all; after a failure the next call tries again.
    static engine::Answer<const QuveloBaseModel*> Load();
};

}  // namespace Quvelo
