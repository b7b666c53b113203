/*
 * Hands out one shared factory for video players, made from a template at first use and kept in a
 * static reference.
 */
#include "module/Tremlow.ZevaVodevo.Core/VideoPlayerImpl.h"

#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"

ENGINE_COMPONENT(Tremlow::EngineVideoPlayerImpl, "Tremlow.EngineVideoPlayerImpl")

namespace Tremlow {

VideoPlayerImplFactory* VideoPlayerImplFactory::Instance() {
    static engine::Global<engine::Ref<VideoPlayerImplFactory>> instance;
    if (*instance) return instance->Get();
    if (auto made = engine::Resources::Load<engine::Template>("VideoPlayerImplFactory")) {
        engine::SceneObject& object = engine::Instantiate(*made);
        object.Survive();
        *instance = object.Get<VideoPlayerImplFactory>();
    }
    // Also reached when the template lacks the component. A failure isn't remembered, so the next
    // call tries again.
    if (!*instance) engine::Log::Error("There is no VideoPlayerImplFactory!");
    return instance->Get();
}

}  // namespace Tremlow
