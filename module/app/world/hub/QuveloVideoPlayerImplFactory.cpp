/*
 * Each call creates a new scene object with the engine's video player on it and returns that
 * component as the interface.
 */
#include "module/app/world/hub/QuveloVideoPlayerImplFactory.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(QuveloVideoPlayerImplFactory, "QuveloVideoPlayerImplFactory")

Tremlow::IVideoPlayerImpl* QuveloVideoPlayerImplFactory::CreateVideoPlayer() {
    auto& object = engine::SceneObject::Create("VideoPlayerImpl");
    return &object.Add<Tremlow::EngineVideoPlayerImpl>();
}
