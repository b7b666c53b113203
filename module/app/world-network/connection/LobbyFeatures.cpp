/*
 * Gives access to the shared lobby features, fills in the standard question, and recognises the
 * home screen by its scene's name.
 */
#include "module/app/world-network/connection/LobbyFeatures.h"

#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

namespace VezeZurozu::Net::World {

using MasterData::WorldLocalization;

namespace {
engine::Global<LobbyFeatures> features;
}

LobbyFeatures& LobbyFeatures::Now() { return *features; }

Question Question::Of(std::string text, std::function<void(bool)> answered) {
    // Only the title and the buttons are looked up here; the caller passes a text that is ready to
    // show.
    return {WorldLocalization::Get("QW_ALERT_WAIT"), std::move(text), WorldLocalization::OK(),
            WorldLocalization::Cancel(), std::move(answered)};
}

bool LobbyFeatures::IsAtHome() {
    const std::string scene = engine::Text::Lower(engine::Scenes::Active().Name());
    // After the start its first scene shows the home.
    return scene == "home" || scene == "start";
}

}  // namespace VezeZurozu::Net::World
