#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/RenderTarget.h"

namespace engine {

class Camera;

/// From where a picture is taken. The plain one leaves vertices where they are: in clip space.
struct View {
    Matrix4 toView{1};
    Matrix4 toClip{1};
    Vector3 eye{0, 0, 0};
    /// Those of the camera.
    int layers = -1;
    /// The part of the target that it fills, 0 to 1.
    Rect viewport{0, 0, 1, 1};
    /// Of the picture. Things that are small in it are drawn from fewer triangles; 0: never.
    float pixelHeight = 0;
    /// Facing inward: left, right, bottom, top, near, far.
    std::array<Plane, 6> planes{};

    View() = default;
    View(const Matrix4& toView, const Matrix4& projection, Vector3 eye);

    bool Sees(const Bounds& box) const;
    /// How large a metre appears there.
    float PixelsOfMetre(Vector3 at) const;
};

/// A vertex of what is built anew each frame: interface graphics, particles.
struct FlatVertex {
    Vector3 position;
    Color32 color;
    Vector4 uv;
};

/// Drawing on demand, at any time. Main thread only.
class Draw {
public:
    /// Makes a target the one that is drawn into, and puts the former one back in the end.
    class Into {
    public:
        explicit Into(RenderTarget& target, const View& view = {});
        Into(const Into&) = delete;
        Into& operator=(const Into&) = delete;
        ~Into();

    private:
        Ref<RenderTarget> former_;
        View formerView_;
    };
    /// Null outside of every `Into` and camera.
    static RenderTarget* Target();

    /// All that the view fills; without a colour only its depth.
    static void Clear(std::optional<Color> color, bool depth = true);

    /// All parts. Pass -1 is every pass of the material.
    static void Mesh(engine::Mesh& mesh, Material& material, int pass = 0,
                     const Matrix4& placement = Matrix4(1));
    /// Three indices a triangle.
    static void Triangles(std::span<const FlatVertex> vertices, std::span<const uint32_t> indices,
                          Material& material, int pass = 0, const Matrix4& placement = Matrix4(1));

    /// Fills the target with the source, or with the part of it that `window` names (0 to 1). The material
    /// finds the source as _MainTex. Source and target may be the same: then it is copied first.
    static void Blit(Texture& source, RenderTarget& target, Material* material = nullptr,
                     int pass = 0, const Rect& window = {0, 0, 1, 1});

    /// Borrows a camera: its target, mask, clearing, place and enabled flag come back in the end. Leases
    /// nest.
    class Lease {
    public:
        explicit Lease(Camera& camera);
        Lease(const Lease&) = delete;
        Lease& operator=(const Lease&) = delete;
        ~Lease();

    private:
        struct Saved;
        std::unique_ptr<Saved> saved_;
    };

    /// Every active camera's picture by order, then what lies over them. The World's step.
    static void Frame();
    /// Told in each frame between the cameras and the overlays: the screen is the target, vertices are in its
    /// pixels.
    static Event<>& OverCameras();

private:
    static void Cameras();
};

}  // namespace engine
