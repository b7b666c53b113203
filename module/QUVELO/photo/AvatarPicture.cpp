/*
 * Takes pictures of avatars with a camera made for the one shot. Each avatar is moved to a studio
 * layer that is the only one the camera sees, so the rest of the scene stays out, and a sun is
 * added if no light reaches that layer. AvatarStudio makes these changes and undoes them when
 * destroyed, so it must live until the drawing is done. PictureReady is the wait for an avatar to
 * be up to date before that.
 */
#include "module/QUVELO/photo/AvatarPicture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <optional>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Cover.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/camera/SoftEdges.h"
#include "module/QUVELO.Common/content/ObjectPool.h"
#include "module/QUVELO.GUI/screen/Loading.h"

namespace Quvelo {

using engine::SceneObject;

// A light that is disabled or shares no layer with the camera doesn't count. The result is empty
// if one shines already; otherwise the caller has to destroy the sun.
engine::Ref<SceneObject> AddSunIfDark(engine::Camera& camera) {
    auto shines = [&camera](const engine::Light* light) {
        return light->Enabled() && (light->layers & camera.layers) != 0;
    };
    if (std::ranges::any_of(engine::Scenes::All<engine::Light>(), shines)) return {};
    return engine::Ref(AddSun(camera));
}

SceneObject& AddSun(engine::Camera& camera) {
    SceneObject& sun = SceneObject::Create("Sun", camera.Object());
    sun.SetLocalAngles({35, 25, 0});
    sun.Add<engine::Light>().layers = camera.layers;
    return sun;
}

// False if the avatar is destroyed or still not up to date after 10 seconds of real time. The
// overlay appears only if there is something to wait for, and lasts until the routine ends.
engine::RoutineOf<bool> PictureReady(engine::Ref<QuveloContext> avatar, bool hasOverlay) {
    constexpr double limit = 10;
    auto isReady = [&avatar] { return avatar && avatar->IsUpToDate(); };
    if (isReady()) co_return true;
    std::optional<Loading::LoadingScope> overlay;
    if (hasOverlay) overlay = Loading::Create();
    co_await engine::While([&, until = engine::Time::Real() + limit] {
        return avatar && !isReady() && engine::Time::Real() < until;
    });
    co_return isReady();
}

AvatarStudio::AvatarStudio(QuveloContext& avatar, engine::Camera& camera, bool showsThings)
    : avatar_(avatar),
      camera_(camera),
      layer_(avatar.Object().Layer()),
      cameraLayers_(camera.layers),
      wasVisible_(avatar.IsVisible()) {
    avatar.Object().SetLayers(StudioLayer);
    // Things lent to the avatar go back to its former layer, where the studio camera doesn't look.
    for (ObjectData* lent : avatar.Object().GetAllBelow<ObjectData>()) {
        if (!showsThings && &lent->Object() != &avatar.Object()) lent->Object().SetLayers(layer_);
    }
    avatar.SetVisible(true);
    camera.layers = 1 << StudioLayer;
    // Must follow the change of the camera's layers, which both the search for a light and the new
    // sun go by.
    sun_ = AddSunIfDark(camera);
}
AvatarStudio::~AvatarStudio() {
    if (sun_) DestroyNow(*sun_);
    camera_.layers = cameraLayers_;
    avatar_.Object().SetLayers(layer_);
    avatar_.SetVisible(wasVisible_);
}

engine::Image AvatarPicture::Take(QuveloContext& avatar) const {
    return Take(std::array{&avatar}, avatar.Object())->Read();
}

engine::Shared<engine::Texture> AvatarPicture::Show(QuveloContext& avatar) const {
    AvatarPicture picture = *this;
    // All is multiplied by its alpha there.
    for (float* channel : {&picture.background.r, &picture.background.g, &picture.background.b})
        *channel *= background.a;
    // Has to exist before Take, which asks IsNow to choose its way of smoothing edges.
    engine::gpu::LiveFrame frame;
    return picture.Take(std::array{&avatar}, avatar.Object());
}

engine::Shared<engine::RenderTarget> AvatarPicture::Take(std::span<QuveloContext* const> avatars,
                                                         SceneObject& place) const {
    constexpr float distance = 4;
    SceneObject& eye = SceneObject::Create("Photographer", place);
    eye.SetLocalPosition({aside, middle, distance});
    eye.SetLocalAngles({0, 180, 0});
    auto& camera = eye.Add<engine::Camera>();
    camera.background = background;
    camera.near = 0.1F;
    // Makes the view span `metres` at the avatar's distance: for 2 it is 2 * atan(0.25), about 28
    // degrees.
    camera.angle = glm::degrees(2 * std::atan(metres / 2 / distance));
    bool isLive = engine::gpu::LiveFrame::IsNow();
    engine::TargetOptions options{.samples = isLive ? 1 : 4};
    if (isLive) eye.Add<SoftEdges>();
    auto target = engine::RenderTarget::Borrow(width, height, options);
    camera.target = target;
    if (backdrop) {
        // Holds references to this call's target and picture, so the camera must be gone before
        // they are.
        auto draw = [this, &target] { engine::Draw::Blit(*backdrop, *target, nullptr, 0, window); };
        camera.Add(engine::CommandMoment::BeforeOpaque,
                   std::make_shared<engine::CommandList>(engine::CommandList{"Backdrop", {draw}}));
    }
    // Each studio remembers the camera's layers as it found them, and from the second on that is
    // already the studio layer. They are therefore taken down last to first, so that the first
    // one's original value is restored at the end.
    std::vector<std::unique_ptr<AvatarStudio>> studios;
    for (QuveloContext* avatar : avatars)
        studios.push_back(std::make_unique<AvatarStudio>(*avatar, camera));
    camera.DrawNow();
    while (!studios.empty()) studios.pop_back();
    DestroyNow(eye);
    return target;
}

}  // namespace Quvelo
