/*
 * Carries an eye's shader values inside a PNG chunk of their own and brings them back. `Create`
 * reads the chunk as JSON and decodes the same bytes as the picture, `MakeMaterial` lays both over
 * a copy of a given material, and `ToChunk` writes the values out again. The JSON text is stored
 * back to front, so reader and writer must both reverse it.
 */
#include "module/QUVELO.Assets/QuveloEye.h"

#include <algorithm>
#include <stdexcept>

using engine::Json;
using Quvelo::APNG::APNGEncoder;

namespace {

constexpr const char* chunkType = "qEYE";

struct Value {
    const char* name;
    bool isColor;
};
// Decides what `ToChunk` writes: a colour becomes an object of four channels, the rest a plain
// number. The spellings, `_RefletionPower` among them, are the keys looked up in `values` and
// written to the chunk.
constexpr Value allValues[] = {
    {"_UseLens", false},
    {"_Odd", false},
    {"_Multiply", false},
    {"_Overlay", false},
    {"_Screen", false},
    {"_LensBlend", false},
    {"_LensDepth", false},
    {"_IrisSize", false},
    {"_IrisEdge", false},
    {"_IrisShadow", false},
    {"_IrisShadowSize", false},
    {"_IrisShadowEdge", false},
    {"_Color", true},
    {"_PupilColorR", true},
    {"_ShadowColorR", true},
    {"_EdgeColorR", true},
    {"_IrisColorL", true},
    {"_PupilColorL", true},
    {"_ShadowColorL", true},
    {"_EdgeColorL", true},
    {"_HighlightColorTop", true},
    {"_HighlightColorBtm", true},
    {"_HighlightColorBalance", false},
    {"_RefletionPower", false},
    {"_RefletionColor", true},
    {"_ScleraColor", true},
    {"_Depth", false},
};

}  // namespace

engine::Shared<QuveloEye> QuveloEye::Create(std::span<const uint8_t> png) {
    std::optional<std::vector<uint8_t>> chunk;
    try {
        chunk = APNGEncoder::Chunk::GetChunk(chunkType, png);
    } catch (const std::logic_error&) {
        return {};  // no whole PNG
    }
    if (!chunk) return {};
    // Reading from the last byte to the first undoes the reversal in `ToChunk`: `{"a":1}` stands
    // in the chunk as `}1:"a"{`.
    auto values = Json::Parse(std::string(chunk->rbegin(), chunk->rend()));
    auto image = engine::DecodeImage(png);
    if (!values || !values->IsObject() || !image) return {};
    auto eye = engine::Make<QuveloEye>();
    eye->texture = engine::Make<engine::Texture>(std::move(*image));
    eye->values = std::move(*values);
    return eye;
}

engine::Shared<engine::Material> QuveloEye::MakeMaterial(const engine::Material& usual) const {
    auto material = usual.Copy();
    // Goes by what the file holds, not by `allValues`, so a name outside that table is set too.
    // Members that are neither number nor object are skipped.
    for (const auto& [name, value] : values.Members()) {
        if (value.IsNumber()) {
            material->SetNumber(name, value.AsFloat());
        } else if (value.IsObject()) {
            material->SetColor(name, {value["r"].AsFloat(), value["g"].AsFloat(),
                                      value["b"].AsFloat(), value["a"].AsFloat()});
        }
    }
    material->SetTexture("_MainTex", texture);
    return material;
}

APNGEncoder::Chunk QuveloEye::ToChunk() const {
    Json json = Json::Object();
    for (const auto& [name, isColor] : allValues) {
        const Json& value = values[name];
        if (!isColor) {
            json.Set(name, value.AsFloat());
            continue;
        }
        Json color = Json::Object();
        for (const char* channel : {"r", "g", "b", "a"})
            color.Set(channel, value[channel].AsFloat());
        json.Set(name, std::move(color));
    }
    std::string text = json.Write();
    return {chunkType, {text.rbegin(), text.rend()}};
}
