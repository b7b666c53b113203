/*
 * Takes a still picture of a booth with avatars in its places. RenderContent opens a stage,
 * creates the avatars on it, waits until each is ready, builds the booth around them and draws
 * once into a borrowed target. The stage belongs to the routine and goes with it on each way out,
 * unless the finished picture's options ask to keep it.
 */
#include "module/QUVELO/photo/QuveloPhotoBooth.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloBooth.h"

ENGINE_COMPONENT(Quvelo::QuveloPhotoBooth, "Quvelo.QuveloPhotoBooth")

namespace Quvelo {

using engine::Ref;
using engine::SceneObject;

namespace {

/// Goes with the routine.
struct Stage {
    Ref<SceneObject> base{QuveloBooth::OpenStage()};
    bool stays = false;

    Stage() = default;
    Stage(const Stage&) = delete;
    Stage& operator=(const Stage&) = delete;
    ~Stage() {
        // The base may have gone meanwhile, for instance with its scene.
        if (base && !stays) engine::Destroy(*base);
    }
};

}  // namespace

engine::RoutineOf<QuveloBoothRenderer::Picture> QuveloPhotoBooth::RenderContent(
    engine::Shared<engine::Template> content, RenderOptions options) {
    Stage stage;
    auto overrides = LoadOverrideMetadatas(options.metadataOverride);
    QuveloBooth::Avatars avatars;
    size_t places = QuveloBooth::Figures(content->Root()).size();
    // Three characters for two places give two avatars; the third is left out.
    size_t count = std::min(options.characters.size(), places);
    for (size_t i = 0; i < count; ++i) {
        // The overrides work on a clone, so the caller's description stays as it was.
        QuveloMetadata description = options.characters[i].Clone();
        if (i < overrides.size()) description.Apply(overrides[i]);
        description.SetAllDirty();
        avatars.emplace_back(QuveloContext::Create(stage.base.Get(), std::move(description)));
        avatars.back()->SetVisible(false);
    }
    // A loop of its own: the avatars have all been created by now and can load side by side.
    for (size_t i = 0; i < count; ++i) {
        if (!co_await PictureReady(avatars[i], false)) {
            engine::Log::Warning("not all of an avatar can be had for its picture");
            co_return nullptr;
        }
        if (options.progress) options.progress(float(i + 1) / float(count));
    }
    engine::Camera* camera = QuveloBooth::Build(*content, *stage.base, avatars).MainCamera();
    if (!camera) {
        engine::Log::Error("a booth has no camera");
        co_return nullptr;
    }
    AddSunIfDark(*camera);
    camera->background = options.backgroundColor;
    // Without a height the picture is square: size 64 and height 0 give 64 by 64.
    int height = options.height > 0 ? options.height : options.size;
    camera->target =
        engine::RenderTarget::Borrow(options.size, height, engine::TargetOptions{.samples = 4});
    Picture picture = camera->target;
    // Drawn here and now, because the camera goes with the stage when the routine returns.
    camera->DrawNow();
    // Set last, so that the returns above still clear the stage away.
    stage.stays = !options.destroyWhenCreated;
    co_return picture;
}

}  // namespace Quvelo
