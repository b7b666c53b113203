/*
 * Carries stickers between PNG files and avatars. A sticker's JSON sits in a chunk of its own
 * inside the picture: EncodeWithQVLSChunk puts it there and DecodeWithQVLSChunk takes it out
 * again. Load fetches such a file, decodes it in a job and turns the JSON into a sticker, which
 * ApplyPoseAndBlendShapes then puts on an avatar.
 */
#include "module/QUVELO/wardrobe/QuveloSticker.h"

#include "engine/base/Record.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Ask.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.Assets/Apng.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"

using Quvelo::QuveloSticker;

ENGINE_RECORD(QuveloSticker::Decoration, image, x, y, w, h, rotation, flipped)
ENGINE_RECORD(QuveloSticker, id, name, blendShapes, position, rotation, muscles, bodyPosition,
              bodyRotation, background, decorations)

namespace Quvelo {

using APNG::APNGEncoder;
using engine::Result;
using Bytes = std::vector<uint8_t>;

namespace {

// In PNG a lowercase first letter marks a chunk that readers may skip if they don't know it, so
// the file still opens as an ordinary picture.
constexpr const char* chunkType = "qVLs";

engine::RoutineOf<Result<QuveloSticker::Loaded>> Bring(std::string id, std::string url,
                                                       bool loadTexture) {
    auto bytes = co_await QuveloAssetRequest::Create(url, QuveloAssetRequest::AssetType::Bytes);
    if (!bytes) co_return bytes.Error();
    if (!bytes->bytes) co_return engine::Error{"there is no sticker"};
    auto decoded = co_await engine::Jobs::Run(
        [png = bytes->bytes] { return QuveloSticker::DecodeWithQVLSChunk(*png); });
    if (!decoded) co_return decoded.Error();
    QuveloSticker::Loaded loaded;
    // Text that isn't a JSON object is no error: the sticker stays empty and the texture can still
    // be had.
    if (auto json = engine::Json::Parse(decoded->json); json && json->IsObject()) {
        loaded.sticker = engine::FromJson<QuveloSticker>(*json);
        // An id in the file wins; the one passed in just fills the gap.
        if (loaded.sticker->id.empty()) loaded.sticker->id = id;
    }
    if (loadTexture) loaded.texture = engine::Make<engine::Texture>(std::move(decoded->picture));
    co_return loaded;
}

}  // namespace

// --- Files -----------------------------------------------------------------------------------------

Bytes QuveloSticker::EncodeWithQVLSChunk(const engine::ImageView& picture, std::string_view json) {
    // The size of the closing IEND chunk: 4 bytes each for length, type and checksum, and no data.
    // It is cut off and written again after the new chunk, because IEND has to come last.
    constexpr size_t endLength = 12;
    Bytes png = engine::EncodePng(picture);
    png.resize(png.size() - endLength);
    APNGEncoder::Chunk{chunkType, {json.begin(), json.end()}}.Write(png);
    APNGEncoder::Chunk{"IEND", {}}.Write(png);
    return png;
}

Result<QuveloSticker::Decoded> QuveloSticker::DecodeWithQVLSChunk(std::span<const uint8_t> png) {
    try {
        auto chunk = APNGEncoder::Chunk::GetChunk(chunkType, png);
        auto picture = engine::DecodeImage(png);
        if (!picture) return picture.Error();
        Decoded decoded{.picture = std::move(*picture)};
        if (chunk) decoded.json.assign(chunk->begin(), chunk->end());
        return decoded;
    } catch (const std::logic_error& error) {
        return engine::Error{error.what()};
    }
}

engine::Answer<QuveloSticker::Loaded> QuveloSticker::Load(std::string id, std::string_view url,
                                                          bool loadTexture) {
    // The url is copied, since the routine can outlast the view it came in.
    return engine::Ask(Bring(std::move(id), std::string(url), loadTexture));
}

// --- On an avatar ----------------------------------------------------------------------------------

void QuveloSticker::ApplyPoseAndBlendShapes(QuveloContext& context, const QuveloSticker* sticker,
                                            bool poseOnly, bool applyRootTransform) {
    // The face comes before the check for a humanoid, so it changes even if the body has none yet.
    if (!poseOnly) {
        context.ApplyFacialExpressions(sticker ? sticker->blendShapes
                                               : std::vector<QuveloMetadata::BlendShapeItem>());
    }
    engine::Humanoid* humanoid = QuveloCustomAvatarBuilder::Humanoid(context);
    if (!sticker || !humanoid) return;
    // Starting from the current pose keeps its muscles when the sticker's list has another length.
    engine::HumanPose pose = humanoid->Pose();
    pose.bodyPosition = sticker->bodyPosition;
    pose.bodyRotation = sticker->bodyRotation;
    if (sticker->muscles.size() == pose.muscles.size()) pose.muscles = sticker->muscles;
    humanoid->SetPose(pose);
    // The sticker's place goes to the parent of the body, while bodyPosition and bodyRotation are
    // part of the pose.
    engine::SceneObject* holder = humanoid->Object().Parent();
    if (!applyRootTransform || !holder) return;
    holder->SetLocalPosition(sticker->position);
    holder->SetLocalRotation(sticker->rotation);
}

}  // namespace Quvelo
