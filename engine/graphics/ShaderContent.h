#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"

namespace engine {

namespace gpu {

enum class ValueKind : uint8_t { Number, Color, Vector, Texture };

/// A value that a shader declares.
struct ShaderValue {
    Property property;
    ValueKind kind;
    Vector4 initial{0, 0, 0, 0};
    /// Where a material has no texture: one plain colour.
    Shared<Texture> texture;
};

/// One pass, built for one set of keywords, and where surfaces are lit for the lights that shine on them.
struct Program {
    struct Place {
        const ShaderValue* value;
        int location;
        /// Textures only: where scale and offset go, and the unit.
        int window;
        uint32_t unit;
    };
    uint64_t keywords = 0;
    bool onlySun = false;
    /// 0: it can't be built, which was logged.
    uint32_t name = 0;
    int placement = -1;
    int lights = -1;
    std::vector<Place> places;
    /// The material whose values it holds at the moment.
    uint32_t material = 0;
    uint32_t changes = 0;
};

/// What every shader of a stage begins with: content/shaders/Common.glsl.
const std::string& CommonCode(uint32_t stage);

struct Pass {
    std::string name;
    PassState state;
    std::string vertex;
    std::string fragment;
    bool isLit = false;
    std::vector<std::unique_ptr<Program>> programs;
};

}  // namespace gpu

struct Shader::Content {
    std::string name;
    std::string text;
    int queue = Queue::Opaque;
    std::vector<std::string> keywords;
    /// The bit of the keyword PREMULTIPLIED, if there is one.
    uint64_t premultiplied = 0;
    /// Shows something else in each frame.
    bool readsTime = false;
    std::vector<gpu::ShaderValue> values;
    std::vector<gpu::Pass> passes;

    const gpu::ShaderValue* Find(Property property) const;
    /// A bit for each of the shader's keywords that is listed.
    uint64_t Bits(const std::vector<std::string>& on) const;
    gpu::Program& ProgramFor(gpu::Pass& pass, uint64_t keywords, bool onlySun);
};

}  // namespace engine
