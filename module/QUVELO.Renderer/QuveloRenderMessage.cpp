/*
 * Reads a message from JSON. The record's list covers the plain fields; the render data and the
 * bones are read by hand in Parse. The id isn't read, so a sent one has no effect. Described
 * avatars are counted here before they are converted, hash codes only by the renderer.
 */
#include "module/QUVELO.Renderer/QuveloRenderMessage.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"

using Quvelo::QuveloRenderMessage;

ENGINE_RECORD(QuveloRenderMessage, type, ignoreRootTransform, ignoreDeformations, width, height,
              characterIds, characterHashCodes, characterMetadatas, metadataOverrides)

namespace Quvelo {

using engine::Json;

namespace {

std::optional<engine::Vector3> ReadVector(const Json& json) {
    // Nothing, rather than zeros, tells the renderer to leave that part of the bone alone.
    if (!json.IsObject()) return std::nullopt;
    return engine::Vector3(json["x"].AsFloat(), json["y"].AsFloat(), json["z"].AsFloat());
}

}  // namespace

QuveloRenderMessage::QuveloRenderMessage() : messageId(engine::Random::Id()) {
    std::erase(messageId, '-');
}

engine::Result<QuveloRenderMessage> QuveloRenderMessage::Parse(std::string_view text) {
    auto json = Json::Parse(text);
    if (!json) return json.Error();
    if (!json->IsObject()) return engine::Error{"a message is an object"};
    // A short text may hold millions, and each one is large once it is read.
    if ((*json)["characterMetadatas"].Size() > MostAvatars)
        return engine::Error{"too many avatars"};
    auto message = engine::FromJson<QuveloRenderMessage>(*json);
    message.renderData = (*json)["renderData"];
    for (const Json& avatar : (*json)["bones"]) {
        // Added even for an avatar without bones, so that the position in the list stays the
        // avatar's number: [[], [a bone]] moves only avatar 1.
        auto& bones = message.bones.emplace_back();
        for (const Json& bone : avatar) {
            bones.push_back({.name = bone["name"].AsText(),
                             .position = ReadVector(bone["position"]),
                             .rotation = ReadVector(bone["rotation"]),
                             .scale = ReadVector(bone["scale"]),
                             .relative = bone["relative"].AsBool(true)});
        }
    }
    return message;
}

}  // namespace Quvelo
