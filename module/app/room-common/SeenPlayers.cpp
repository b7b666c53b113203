/*
 * Remembers the players whose avatar was once seen dressed, so that they stay seen while avatars
 * are swapped. Has looks into the set first, then at the present figure, and adds the player at
 * the first success.
 */
#include "module/app/room-common/SeenPlayers.h"

#include <set>

#include "module/app/room-common/AvatarContainer.h"

namespace VezeZurozu::Net {

namespace {

/// An avatar is given back and another one taken, again and again. The player stays.
engine::Global<std::set<engine::Ref<const engine::SceneObject>>> seen;

bool HasFigure(const AvatarContainer& player) {
    const Quvelo::QuveloContext* avatar = player.context();
    return avatar ? SeenPlayers::IsDressed(*avatar) : bool(player.quvelo());
}

}  // namespace

bool SeenPlayers::IsDressed(const Quvelo::QuveloContext& avatar) {
    return avatar.WasShown() && avatar.IsVisible();
}

bool SeenPlayers::Has(const engine::SceneObject& player) {
    const auto* avatar = player.Get<AvatarContainer>();
    const engine::Ref<const engine::SceneObject> key(player);
    if (!avatar || seen->contains(key)) return true;
    if (!HasFigure(*avatar)) return false;
    // Objects that are gone are dropped whenever somebody new is added, which keeps the set small.
    std::erase_if(*seen, [](const auto& each) { return !each; });
    seen->insert(key);
    return true;
}

bool SeenPlayers::Await(const engine::SceneObject& player) {
    // Has is true without a container, so the pointer is never null here.
    return !Has(player) && player.Get<AvatarContainer>()->detail() != DETAIL::NONE;
}

}  // namespace VezeZurozu::Net
