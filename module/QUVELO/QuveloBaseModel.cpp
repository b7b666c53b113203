/*
 * Loads the body model that avatars share and keeps it for the whole program. Bring reads and
 * unpacks the blend shapes in a job, loads the template and adds the shapes to a copy of its mesh,
 * then gathers the textures, layouts and default clothes. The model goes into the shared state as
 * the last step, so Load can't hand out a half-filled one.
 */
#include "module/QUVELO/QuveloBaseModel.h"

#include <zlib.h>

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.Assets/QuveloFile.h"
#include "module/QUVELO.Common/Joined.h"
#include "module/QUVELO/QVLFile.h"
#include "module/QUVELO/QuveloBlendShapeNames.h"

namespace Quvelo {

using engine::Error;
using engine::Resources;
using engine::Result;

namespace {

// Owns the model; the pointers that Load gives out point into it.
struct State {
    std::unique_ptr<QuveloBaseModel> model;
    Joined<int, const QuveloBaseModel*> loading;
};
engine::Global<State> state;

/// 32 bytes, then a packed file of blocks.
Result<std::vector<uint8_t>> Unpack(std::span<const uint8_t> file) {
    constexpr size_t prefix = 32;
    // Bounds what a small packed file can grow to in memory.
    constexpr size_t most = 256U << 20;
    // From here on at least one packed byte is left.
    if (file.size() <= prefix) return Error{"the shapes are cut short"};
    z_stream stream{};
    // 15 is zlib's largest window, and adding 16 makes it expect a gzip header.
    constexpr int gzip = 15 + 16;
    inflateInit2(&stream, gzip);
    stream.next_in = const_cast<uint8_t*>(file.data() + prefix);
    stream.avail_in = uInt(file.size() - prefix);
    std::vector<uint8_t> bytes;
    int result = Z_OK;
    // Each pass adds up to 4 MiB and begins below the limit, so the result stays under 260 MiB.
    while (result == Z_OK && bytes.size() < most) {
        size_t done = bytes.size();
        bytes.resize(done + (4U << 20));
        stream.next_out = bytes.data() + done;
        stream.avail_out = uInt(bytes.size() - done);
        result = inflate(&stream, Z_NO_FLUSH);
        // Cuts off what wasn't filled, so that the next pass goes on right behind the last byte.
        bytes.resize(bytes.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    // Damaged data, a file that ends early and one that reaches the limit all leave the loop
    // without the stream's end.
    if (result != Z_STREAM_END) return Error{"the shapes can't be unpacked"};
    return bytes;
}

Result<QVLFile> ReadShapes(const std::filesystem::path& path) {
    auto file = engine::Files::Read(path);
    if (!file) return file.Error();
    auto blocks = Unpack(*file);
    return blocks ? QVLFile::Read(*blocks) : blocks.Error();
}

/// All of the skin's texture.
engine::Shared<engine::Mesh> SkinLayout() {
    engine::Geometry quad;
    // The corners go from -1 to 1 while the texture coordinates go from 0 to 1, so the quad covers
    // the whole target.
    quad.positions = {{-1, -1, 0}, {1, -1, 0}, {-1, 1, 0}, {1, 1, 0}};
    quad.uv = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    quad.parts = {{0, 2, 1, 2, 3, 1}};
    return engine::Make<engine::Mesh>(std::move(quad));
}

engine::RoutineOf<Result<const QuveloBaseModel*>> Bring() {
    const std::string folder = "quvelo/QuveloBaseModel";
    auto made = std::make_unique<QuveloBaseModel>();
    // The path is fetched while the job is being made; reading and unpacking happen inside it.
    auto shapes = co_await engine::Jobs::Run(
        [path = QuveloStreamingAssets::GetAssetPath("QuveloBlendShape.dat")] {
            return ReadShapes(path);
        });
    if (!shapes) co_return shapes.Error();
    made->model = *co_await Resources::LoadLater<engine::Template>(folder);
    auto* body = made->model ? made->model->Root().GetBelow<engine::SkinnedModel>(true) : nullptr;
    if (!body || !body->mesh) co_return Error{"there is no base model"};
    // A missing bone gets an entry too, so that a pose has the same index as its bone.
    for (const auto& bone : body->bones) {
        made->restPose.push_back(bone ? LocalPose::Of(*bone) : LocalPose());
    }
    // The shapes are replaced on a copy, and the template's mesh keeps its own.
    made->mesh = body->mesh->Copy();
    made->mesh->ClearShapes();
    // -1 stands for a shape that the file doesn't have.
    made->shapeIndexes.fill(-1);
    for (QVLFile::Block& block : shapes->Blocks) {
        if (block.type != QVLFile::BlockType::BlendShape) continue;
        constexpr size_t prefix = 7;
        std::string name = engine::Text::Lower(block.name);
        // The first 7 letters are a prefix and not part of the name: "abcdefgsmile" becomes
        // "smile".
        name.erase(0, prefix);
        // The count before adding is the new shape's index, so this line must stay ahead of
        // AddShape.
        made->shapeIndexes[QuveloBlendShapeNames::Parse(name)] = int32_t(made->mesh->ShapeCount());
        made->mesh->AddShape(std::move(block.shape));
    }
    // A name that parses to Unknown has left its index there, and looking up Unknown would find
    // that shape.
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
    state->model = std::move(made);
    co_return state->model.get();
}

}  // namespace

engine::Answer<const QuveloBaseModel*> QuveloBaseModel::Load() {
    if (state->model) return Result<const QuveloBaseModel*>(state->model.get());
    // There is one model, so one key serves for all who ask.
    return state->loading.Ask(0, Bring);
}

}  // namespace Quvelo
