/*
 * Loads what avatars share and keeps it in one global state. A call to `Load` gets the finished
 * model if there is one, and otherwise waits for the routine that puts it together. That routine
 * stores its result as its last step, so an early failure leaves the state without a model.
 */
#include "module/QUVELO/body/QuveloBaseModel.h"

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Files.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.Common/text/Joined.h"
#include "module/QUVELO/description/BlendShapeDefinitions.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"

namespace Quvelo {

using engine::Error;
using engine::Resources;
using engine::Result;

namespace {

struct State {
    std::unique_ptr<QuveloBaseModel> model;
    Joined<int, const QuveloBaseModel*> loading;
};
engine::Global<State> state;

/// All of the skin's texture.
engine::Shared<engine::Mesh> SkinLayout() {
    engine::Geometry quad;
    // Two triangles from -1 to 1 with texture coordinates from 0 to 1, so that the whole texture
    // maps onto the whole square.
    quad.positions = {{-1, -1, 0}, {1, -1, 0}, {-1, 1, 0}, {1, 1, 0}};
    quad.uv = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    quad.parts = {{0, 2, 1, 2, 3, 1}};
    return engine::Make<engine::Mesh>(std::move(quad));
}

engine::RoutineOf<Result<const QuveloBaseModel*>> Bring() {
    const std::string folder = "quvelo/QuveloBaseModel";
    auto made = std::make_unique<QuveloBaseModel>();
    made->model = *co_await Resources::LoadLater<engine::Template>(folder);
    auto* body = made->model ? made->model->Root().GetBelow<engine::SkinnedModel>(true) : nullptr;
    if (!body || !body->mesh) co_return Error{"there is no base model"};
    // A missing bone still gets a default pose. This keeps the list as long as the bones and in
    // their order, which BoneStore needs to apply it.
    for (const auto& bone : body->bones) {
        made->restPose.push_back(bone ? LocalPose::Of(*bone) : LocalPose());
    }
    auto shapes = co_await BlendShapeDefinitions::Load(body->mesh->Read().positions.size());
    if (!shapes) co_return shapes.Error();
    // The shapes are rebuilt on a copy, so the template's own mesh keeps the ones it came with.
    // The mesh's shapes are gathered before they are cleared, and they follow the loaded ones;
    // where both have the same known name, the later one wins the index.
    made->mesh = body->mesh->Copy();
    // Its own are its shadow's.
    for (size_t i = 0; i < made->mesh->ShapeCount(); ++i) shapes->push_back(made->mesh->ShapeAt(i));
    made->mesh->ClearShapes();
    made->shapeIndexes.fill(-1);
    for (engine::Shape& shape : *shapes) {
        auto known = QuveloBlendShapeNames::ParseMeshShape(shape.name);
        // The count before adding is the number that the shape is about to get: with three shapes
        // present it becomes 3. Shapes with unknown names are added as well, but have no entry
        // here.
        if (known) made->shapeIndexes[*known] = int32_t(made->mesh->ShapeCount());
        // No look of the body needs them, and they are a third of all.
        shape.tangents = std::vector<engine::Vector3>();
        made->mesh->AddShape(std::move(shape));
    }
    // Whatever the names led to, Unknown must not point to a shape.
    made->shapeIndexes[QuveloBlendShapes::Unknown] = -1;
    made->vertexTree = Resources::Load<FastKDTree>("quvelo/body_kdtree");
    made->skinLayout = SkinLayout();
    made->eyebrowLayout = Resources::Load<engine::Mesh>(folder + "/eyebrow_uv");
    made->eyeLayout = Resources::Load<engine::Mesh>(folder + "/eyemakeup_uv");
    made->lipsLayout = Resources::Load<engine::Mesh>(folder + "/lips_uv");
    made->eyes = Resources::Load<engine::Material>(folder + "/eye");
    made->lashes = Resources::Load<engine::Material>(folder + "/eyelash");
    made->skin = Resources::Load<engine::Texture>(folder + "/skin");
    made->skinDetail = Resources::Load<engine::Texture>(folder + "/detail");
    made->defaultTop = *co_await Resources::LoadLater<engine::Template>("quvelo/TOP_00");
    made->defaultBottom = *co_await Resources::LoadLater<engine::Template>("quvelo/BTM_00");
    // The state owns the model from here on, and callers get a plain pointer that is good as long
    // as it stays there.
    state->model = std::move(made);
    co_return state->model.get();
}

}  // namespace

engine::Answer<const QuveloBaseModel*> QuveloBaseModel::Load() {
    if (state->model) return Result<const QuveloBaseModel*>(state->model.get());
    return state->loading.Ask(0, Bring);
}

}  // namespace Quvelo
