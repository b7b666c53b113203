#include "module/Tremlow.ZevaVodevo.Core/KondriBGMManager.h"

#include "engine/audio/SoundSource.h"
#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(Kondri::KondriBGMManager, "Kondri.KondriBGMManager")

namespace Kondri {

void KondriBGMManager::OnStart() {
    engine::After(*this, 0.4F, [this] {
        if (auto* listener = engine::Scenes::First<engine::SoundListener>()) {
            Object().SetParent(&listener->Object(), engine::Keep::Local);
        } else {
            Object().Add<engine::SoundListener>();
        }
    });
}

}  // namespace Kondri
