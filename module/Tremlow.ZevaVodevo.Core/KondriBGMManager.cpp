#include "module/Tremlow.ZevaVodevo.Core/KondriBGMManager.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(Kondri::KondriBGMManager, "Kondri.KondriBGMManager")

namespace Kondri {

using engine::SoundListener;

void KondriBGMManager::OnStart() {
    engine::After(*this, 0.4F, [this] {
        if (!ears_) Object().Add<SoundListener>();
    });
}

void KondriBGMManager::OnLateFrame() {
    // Users may come later than the map, and begin anew when they only watch.
    if (!ears_) {
        auto* own = Object().Get<SoundListener>();
        for (SoundListener* each : engine::Scenes::All<SoundListener>())
            if (each != own) ears_ = *each;
        if (!ears_) return;
        if (own) DestroyNow(*own);
    }
    Object().SetPosition(ears_->Object().Position());
}

}  // namespace Kondri
