/*
 * Hides a player's models and the signs over him while enabled, and brings back just those that it
 * hid.
 */
#include "module/app/world/avatar/UnseenPlayer.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"

ENGINE_COMPONENT(QuveloWorld::UnseenPlayer, "QuveloWorld.UnseenPlayer")

namespace QuveloWorld {

using VezeZurozu::Net::Hovering;

void UnseenPlayer::OnEnable() {
    for (engine::Model* model : Object().GetAllBelow<engine::Model>()) {
        // Models that are already off aren't noted, so OnDisable leaves them off.
        if (!model->Enabled()) continue;
        model->SetEnabled(false);
        models_.emplace_back(*model);
    }
    for (Hovering* sign : engine::Scenes::All<Hovering>()) {
        if (!sign->isShown || sign->over.Get() != &Object()) continue;
        sign->isShown = false;
        signs_.emplace_back(*sign);
    }
}

void UnseenPlayer::OnDisable() {
    // The list is emptied for the next OnEnable, and models gone meanwhile are passed over.
    for (const auto& model : std::exchange(models_, {})) {
        if (model) model->SetEnabled(true);
    }
    for (const auto& sign : std::exchange(signs_, {})) {
        if (sign) sign->isShown = true;
    }
}

}  // namespace QuveloWorld
