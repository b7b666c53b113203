#pragma once

#include <span>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Image.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// Cameras that take pictures of avatars see only this layer.
constexpr int StudioLayer = 30;
/// A sun behind the camera, which goes with it; none where the scene has light.
engine::Ref<engine::SceneObject> AddSunIfDark(engine::Camera& camera);
/// Whatever else shines.
engine::SceneObject& AddSun(engine::Camera& camera);

/// For each picture of an avatar that is kept or sent: waits until the avatar shows what its description says, as a rule
/// below the usual overlay. False when that takes too long: what is taken then may be shown, and no more.
engine::RoutineOf<bool> PictureReady(engine::Ref<QuveloContext> avatar, bool hasOverlay = true);

/// While it lives, the camera sees nothing but the avatar, lit and not hidden. What it holds or has on for a while is only
/// seen when that is wished for.
class AvatarStudio {
public:
    AvatarStudio(QuveloContext& avatar, engine::Camera& camera, bool showsThings = false);
    ~AvatarStudio();
    AvatarStudio(const AvatarStudio&) = delete;

private:
    QuveloContext& avatar_;
    engine::Camera& camera_;
    int layer_;
    int cameraLayers_;
    bool wasVisible_;
    engine::Ref<engine::SceneObject> sun_;
};

/// A picture of avatars alone, taken at once. They may be hidden.
struct AvatarPicture {
    int width = 256;
    int height = 256;
    /// On the avatar, in metres above its feet, in the picture's middle.
    float middle = 0.55F;
    /// What the picture's height shows.
    float metres = 1.25F;
    engine::Color background{1, 1, 1, 1};
    /// Behind the avatar, or only the part of it that the window names.
    engine::Shared<engine::Texture> backdrop{};
    engine::Rect window{0, 0, 1, 1};
    /// Metres by which the middle lies beside the avatar's feet.
    float aside = 0;

    engine::Image Take(QuveloContext& avatar) const;
    /// For what is only shown, and small: it stays on the GPU, and its edges are smoothed in place of having samples,
    /// which takes a third of the work.
    engine::Shared<engine::Texture> Show(QuveloContext& avatar) const;
    /// Of several, from before a place; they stay where they are.
    engine::Shared<engine::RenderTarget> Take(std::span<QuveloContext* const> avatars,
                                              engine::SceneObject& place) const;
};

}  // namespace Quvelo
