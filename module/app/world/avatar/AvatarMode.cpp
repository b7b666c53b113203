/*
 * Gives a player a motion mode while the component is enabled and takes it back afterwards, with
 * the component itself as the key for both. OnEnable reads the user, the mode and the wish for
 * free hands, so they have to be set before it runs.
 */
#include "module/app/world/avatar/AvatarMode.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::AvatarMode, "QuveloWorld.AvatarMode", user, freesHands)

namespace QuveloWorld {

using VezeZurozu::Net::AvatarMotions;

std::vector<engine::ClipOverride> AvatarMode::Clips(
    std::initializer_list<std::pair<std::string_view, engine::Shared<engine::Clip>>> clips) {
    std::vector<engine::ClipOverride> overrides;
    for (const auto& [name, clip] : clips) {
        auto usual = engine::Resources::Load<engine::Clip>("figures/" + std::string(name));
        // A pair with either clip missing is left out.
        if (usual && clip) overrides.push_back({usual, clip});
    }
    return overrides;
}

void AvatarMode::OnEnable() {
    if (auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user))
        motions->AddMode(*this, mode);
    auto* hands = WorldPlayerRegistry::Get<AvatarHands>(user);
    if (hands && freesHands) hands->Free(*this, true);
}

void AvatarMode::OnDisable() {
    if (auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user)) motions->RemoveMode(*this);
    // Given back whatever freesHands says now, so a change of it meanwhile leaves no hands hidden.
    if (auto* hands = WorldPlayerRegistry::Get<AvatarHands>(user)) hands->Free(*this, false);
}

}  // namespace QuveloWorld
