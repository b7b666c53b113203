/*
 * Holds the values, keywords and queue that a material lays over its shader, and makes a pass of
 * that shader what GL draws with. Getters for values look in the material's own list first, then
 * fall back to the shader or a default. Changes to values, keywords or the shader raise a counter,
 * which Use compares with the one kept in the GL program to see whether uniforms must be sent
 * again. Use puts the program in place before SendValues runs, since glUniform calls write to the
 * program in use.
 */
#include "engine/graphics/Material.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/base/Type.h"
#include "engine/graphics/ShaderContent.h"

ENGINE_TYPE(engine::Material, "Material")

namespace engine {

Material::Material(Shared<engine::Shader> shader) : shader_(std::move(shader)) {
    if (!shader_) throw std::invalid_argument("a material needs a shader");
    name = shader_->name;
}

Material::Material(std::string_view shader) : shader_(engine::Shader::Find(shader)) {
    if (!shader_) throw std::invalid_argument("there is no shader " + std::string(shader));
    name = shader_->name;
}

Shared<Material> Material::Copy() const {
    auto copy = Make<Material>(shader_);
    copy->name = name;
    copy->TakeValues(*this);
    return copy;
}

void Material::TakeValues(const Material& other) {
    values_ = other.values_;
    keywords_ = other.keywords_;
    queue_ = other.queue_;
    stencil = other.stencil;
    // Raised even if the values are equal, as nothing here compares them; the next Use then sends
    // the uniforms again.
    ++changes_;
}

void Material::SetShader(Shared<engine::Shader> shader) {
    if (!shader) throw std::invalid_argument("a material needs a shader");
    shader_ = std::move(shader);
    // The values stay, because they are kept by property and not by a place in the shader.
    // SendValues goes by the program's places, so values the new shader lacks are passed over.
    ++changes_;
}

// The pointer is good only until Write appends a value, which may move the list.
const Material::Value* Material::Find(Property property) const {
    auto found = std::ranges::find(values_, property, &Value::property);
    return found == values_.end() ? nullptr : &*found;
}

// Counts the change before the caller makes it, so the reference is to be written at once and not
// held past another Write. A new entry begins with what Vector reads from the shader: setting only
// a texture or a scale thus leaves the shader's number or colour as it was, instead of turning it
// to zero.
Material::Value& Material::Write(Property property) {
    ++changes_;
    if (const Value* present = Find(property)) return const_cast<Value&>(*present);
    return values_.emplace_back(property, Vector(property));
}

bool Material::Has(Property property) const {
    return Find(property) || shader_->HasValue(property);
}

std::vector<Property> Material::Properties() const {
    std::vector<Property> properties;
    for (const Value& value : values_) properties.push_back(value.property);
    return properties;
}

Vector4 Material::Vector(Property property) const {
    if (const Value* value = Find(property)) return value->vector;
    const gpu::ShaderValue* declared = shader_->Inside().Find(property);
    return declared ? declared->initial : Vector4();
}

void Material::SetVector(Property property, Vector4 value) {
    const Value* present = Find(property);
    // An equal value that is already there isn't written, which spares sending the uniforms again.
    // A first value is written even if it equals the shader's own, so Properties lists it.
    if (!present || present->vector != value) Write(property).vector = value;
}

Color Material::Color(Property property) const {
    Vector4 value = Vector(property);
    return {value.x, value.y, value.z, value.w};
}

void Material::SetColor(Property property, engine::Color value) {
    SetVector(property, {value.r, value.g, value.b, value.a});
}

Shared<Texture> Material::Texture(Property property) const {
    const Value* value = Find(property);
    return value ? value->texture : nullptr;
}

void Material::SetTexture(Property property, Shared<engine::Texture> texture) {
    Write(property).texture = std::move(texture);
}

Vector2 Material::TextureScale(Property property) const {
    const Value* value = Find(property);
    return value ? Vector2(value->window) : Vector2(1);
}

void Material::SetTextureScale(Property property, Vector2 scale) {
    // The window has the scale in x and y and the offset in z and w: a scale of (2, 2) set on (1,
    // 1, 0.5, 0) gives (2, 2, 0.5, 0).
    Vector4& window = Write(property).window;
    window = {scale, window.z, window.w};
}

Vector2 Material::TextureOffset(Property property) const {
    const Value* value = Find(property);
    return value ? Vector2(value->window.z, value->window.w) : Vector2();
}

void Material::SetTextureOffset(Property property, Vector2 offset) {
    Vector4& window = Write(property).window;
    window = {window.x, window.y, offset};
}

bool Material::Keyword(std::string_view keyword) const {
    return std::ranges::count(keywords_, keyword) > 0;
}

void Material::SetKeyword(std::string_view keyword, bool on) {
    // Leaving early keeps a keyword from being listed twice and the counter from rising for
    // nothing.
    if (Keyword(keyword) == on) return;
    ++changes_;
    if (on) {
        keywords_.emplace_back(keyword);
    } else {
        std::erase(keywords_, keyword);
    }
}

int Material::Queue() const { return queue_.value_or(shader_->Queue()); }

gpu::Program* Material::Use(size_t pass, engine::Texture* source, bool onlySun) {
    static const Property mainTexture = "_MainTex";
    engine::Shader::Content& shader = shader_->Inside();
    if (pass >= shader.passes.size()) return nullptr;
    uint64_t keywords = keywords_.empty() ? 0 : shader.Bits(keywords_);
    if (shader.premultiplied) {
        const Value* main = Find(mainTexture);
        // The texture that will stand in _MainTex decides about the keyword: the caller's if
        // given, else the material's own. In the second case `replaced` below becomes true as
        // well, but binds the same texture that would have been bound anyway.
        if (!source && main) source = main->texture.Get();
        if (source && source->Premultiplied()) keywords |= shader.premultiplied;
    }
    gpu::Program& program = shader.ProgramFor(shader.passes[pass], keywords, onlySun);
    if (!program.name) return nullptr;

    gpu::PassState state = shader.passes[pass].state;
    // The state is a copy, so the shader's pass keeps its own test. Only GL_ALWAYS is replaced;
    // any other test stays.
    if (hiddenByNearer && state.depthTest == GL_ALWAYS) state.depthTest = GL_LEQUAL;
    gpu::UseState(state, stencil);
    gpu::UseProgram(program.name);
    for (const auto& place : program.places) {
        if (place.value->kind != gpu::ValueKind::Texture) continue;
        const Value* value = Find(place.value->property);
        bool replaced = source && place.value->property == mainTexture;
        // An entry may exist with just a vector or a window, so its texture is tested too before
        // the shader's own is taken.
        const auto& own = value && value->texture ? value->texture : place.value->texture;
        gpu::UseTexture(place.unit, replaced ? *source : *own);
    }
    // GL keeps uniforms in the program, which materials of one shader can share, so both the
    // material and its count must match. Drawn twice in a row with one program, an unchanged
    // material sends its values once; if another used the program in between, it sends them again.
    if (program.material != Id() || program.changes != changes_) {
        program.material = Id();
        program.changes = changes_;
        SendValues(program);
    }
    return &program;
}

void Material::SendValues(gpu::Program& program) const {
    for (const auto& place : program.places) {
        const Value* value = Find(place.value->property);
        Vector4 vector = value ? value->vector : place.value->initial;
        switch (place.value->kind) {
            case gpu::ValueKind::Number: glUniform1f(place.location, vector.x); break;
            case gpu::ValueKind::Color:
            case gpu::ValueKind::Vector: glUniform4fv(place.location, 1, &vector.x); break;
            case gpu::ValueKind::Texture: {
                Vector4 window = value ? value->window : Vector4(1, 1, 0, 0);
                // The texture itself was bound in Use; what goes out here is its scale and offset,
                // if the program has a place for them.
                if (place.window >= 0) glUniform4fv(place.window, 1, &window.x);
                break;
            }
        }
    }
}

}  // namespace engine
