#pragma once

/// For headers that only name what this folder has.
namespace engine {

namespace detail {
class Gpu;
}

class Camera;
class DrawList;
class Light;
class Material;
class Mesh;
class Model;
class RenderTarget;
class Shader;
class SkinnedModel;
class Texture;

}  // namespace engine
