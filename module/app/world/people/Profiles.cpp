/*
 * Guards the opening of people's cards in the world and closes an open card when a touch lands on
 * no character. Both ways of opening end in WorldUserProfilePopup::Show, and a request the current
 * mode forbids is dropped without a message.
 */
#include "module/app/world/people/Profiles.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/TouchArea.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/outfit/Outfits.h"
#include "module/app/world/people/WorldUserProfilePopup.h"

ENGINE_COMPONENT(QuveloWorld::Profiles, "QuveloWorld.Profiles")

namespace QuveloWorld {

void Profiles::Init() {
    auto* touches = engine::Scenes::First<VezeZurozu::Net::TouchArea>();
    if (!touches) return;
    touches->OnHit.Add(*this, [](engine::Collider* character) {
        if (!character) WorldBasePopup::CloseActive<WorldUserProfilePopup>();
    });
}

void Profiles::OpenUser(const std::string& user) {
    // The user must still be in the player registry, so a request for someone who has left does
    // nothing.
    bool isHere = WorldPlayerRegistry::Get(user) != nullptr && !Outfits::IsCoordiMode();
    if (isHere && !WorldFlags::Is(isMannequinMode) && WorldFlags::Is(isCameraOff))
        WorldUserProfilePopup::Show(user);
}

void Profiles::OpenNPC(const std::string& user, const std::string& npcKey,
                       const std::string& description, const std::string& disabledButtonMessage) {
    // Either flag alone is enough to refuse, so one-to-one blocks this card though OpenUser does
    // not test for it.
    bool isFree = !WorldFlags::Now().HasAny(isMannequinMode | isOneToOne);
    if (!user.empty() && isFree && WorldFlags::Is(isCameraOff))
        WorldUserProfilePopup::Show(
            user, WorldUserProfilePopup::Character{npcKey, description, disabledButtonMessage});
}

}  // namespace QuveloWorld
