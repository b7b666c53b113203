#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"

namespace engine {

namespace gpu {
struct Program;
}

/// A shader with values. Names that the shader doesn't know are kept, for another shader; what was never
/// set reads as the shader's own value.
class Material : public Asset {
public:
    explicit Material(Shared<engine::Shader> shader);
    /// By the shader's name; throws when there is none.
    explicit Material(std::string_view shader);

    Shared<Material> Copy() const;
    /// Takes over values, keywords and queue; the shader stays.
    void TakeValues(const Material& other);

    const Shared<engine::Shader>& Shader() const { return shader_; }
    void SetShader(Shared<engine::Shader> shader);

    bool Has(Property property) const;
    /// What was set, in that order.
    std::vector<Property> Properties() const;
    const std::vector<std::string>& Keywords() const { return keywords_; }
    float Number(Property property) const { return Vector(property).x; }
    void SetNumber(Property property, float value) { SetVector(property, {value, 0, 0, 0}); }
    engine::Color Color(Property property = "_Color") const;
    void SetColor(Property property, engine::Color value);
    Vector4 Vector(Property property) const;
    void SetVector(Property property, Vector4 value);

    Shared<engine::Texture> Texture(Property property = "_MainTex") const;
    void SetTexture(Property property, Shared<engine::Texture> texture);
    Vector2 TextureScale(Property property = "_MainTex") const;
    void SetTextureScale(Property property, Vector2 scale);
    Vector2 TextureOffset(Property property = "_MainTex") const;
    void SetTextureOffset(Property property, Vector2 offset);

    bool Keyword(std::string_view keyword) const;
    void SetKeyword(std::string_view keyword, bool on = true);

    /// The shader's unless set.
    int Queue() const;
    void SetQueue(std::optional<int> queue) { queue_ = queue; }

    /// What the shader's `stencil` line compares with and writes.
    uint8_t stencil = 0;
    /// Whether what is nearer hides it, even if its shader doesn't ask.
    bool hiddenByNearer = false;

    /// Makes the pass what GL draws with; null when it can't be built. `source` stands in for _MainTex.
    /// For drawing code.
    gpu::Program* Use(size_t pass, engine::Texture* source = nullptr, bool onlySun = false);

private:
    struct Value {
        Property property;
        Vector4 vector{0, 0, 0, 0};
        Shared<engine::Texture> texture;
        /// Scale and offset.
        Vector4 window{1, 1, 0, 0};
    };
    const Value* Find(Property property) const;
    Value& Write(Property property);
    void SendValues(gpu::Program& program) const;

    Shared<engine::Shader> shader_;
    std::vector<Value> values_;
    std::vector<std::string> keywords_;
    std::optional<int> queue_;
    uint32_t changes_ = 1;
};

}  // namespace engine
