#include "tools/make-content/common/Content.h"

#include <stdexcept>

#include "engine/assets/AssetFormat.h"
#include "engine/assets/Bundle.h"
#include "engine/base/Files.h"
#include "engine/graphics/Texture.h"

using engine::Json;

namespace {

std::filesystem::path target;

}  // namespace

void SetTarget(std::filesystem::path folder) { target = std::move(folder); }
const std::filesystem::path& Target() { return target; }

void Write(const std::string& path, std::string_view text) {
    if (!engine::Files::Write(target / path, text)) throw std::runtime_error("can't write " + path);
}
void Write(const std::string& path, std::span<const uint8_t> bytes) {
    Write(path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}
void Save(const std::string& path, const engine::Asset& asset) {
    Write(path, engine::AssetFormat::Find(path)->write(asset));
}

void SavePicture(const std::string& path, engine::Image image) {
    Save(path, *engine::Make<engine::Texture>(std::move(image)));
}

void SaveBundle(const std::string& path, const std::vector<std::string>& files) {
    engine::BundleWriter bundle;
    for (const std::string& file : files) {
        auto bytes = engine::Files::Read(target / file);
        if (!bytes) throw std::runtime_error("no " + file + " to pack");
        bundle.Add(file, std::span<const uint8_t>(*bytes));
    }
    Write(path, std::span<const uint8_t>(bundle.Write(path)));
}

void SaveMaterial(const std::string& path, const std::string& shader, float wrap, float rim,
                  const std::string& shade) {
    Json texture;
    texture.Set("texture", path);
    Json material;
    material.Set("shader", shader)
        .Set("_MainTex", std::move(texture))
        .Set("_Wrap", wrap)
        .Set("_Rim", rim)
        .Set("_Shade", shade);
    Write(path + ".material", material.WritePretty());
}
