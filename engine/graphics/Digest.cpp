/*
 * Boils what a material shows down to one number. LooksOf gives up on a shader that reads the
 * time; otherwise it feeds a Digest with the material's own settings, its keywords and those
 * properties that some program of the shader takes. Textures count with their content as it stands
 * after preparing.
 */
#include "engine/graphics/Digest.h"

#include <xxhash.h>

#include <algorithm>

#include "engine/graphics/ShaderContent.h"

namespace engine::gpu {

void Digest::Add(const void* bytes, size_t size) {
    // The former value is the seed, so order counts: A then B gives another number than B then A.
    value_ = XXH3_64bits_withSeed(bytes, size, value_);
}

void Digest::AddTexture(Texture* texture) {
    // Null still counts, as four zero bytes, so taking a texture away changes the number.
    if (!texture) return Add(0);
    // Has to come before the list, as the changes are looked up by the name that Prepare returns.
    uint32_t name = texture->Prepare();
    const uint32_t parts[] = {texture->Id(),
                              name,
                              ChangesOf(name),
                              uint32_t(texture->filter),
                              uint32_t(texture->wrap),
                              uint32_t(texture->mipmaps),
                              uint32_t(texture->Premultiplied())};
    Add(parts);
}

std::optional<uint64_t> LooksOf(const Material& material) {
    const Shader::Content& shader = material.Shader()->Inside();
    if (shader.readsTime) return std::nullopt;
    // What no program takes needn't be on the GPU.
    auto isShown = [&shader](Property property) {
        return std::ranges::any_of(shader.passes, [property](const Pass& pass) {
            return std::ranges::any_of(pass.programs, [property](const auto& program) {
                return std::ranges::any_of(program->places, [property](const auto& place) {
                    return place.value->property == property;
                });
            });
        });
    };
    Digest all;
    const uint32_t own[] = {material.Shader()->Id(), uint32_t(material.Queue()), material.stencil,
                            uint32_t(material.hiddenByNearer)};
    all.Add(own);
    for (const std::string& keyword : material.Keywords()) all.Add(keyword.data(), keyword.size());
    for (Property property : material.Properties()) {
        if (!isShown(property)) continue;
        all.Add(property);
        all.Add(material.Vector(property));
        all.Add(material.TextureScale(property));
        all.Add(material.TextureOffset(property));
        all.AddTexture(material.Texture(property).Get());
    }
    return all.Value();
}

}  // namespace engine::gpu
