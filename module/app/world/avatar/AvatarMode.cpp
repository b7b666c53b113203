#include "module/app/world/avatar/AvatarMode.h"

#include "engine/base/Record.h"
#include "module/app/world/hub/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::AvatarMode, "QuveloWorld.AvatarMode", user)

namespace QuveloWorld {

using VezeZurozu::Net::AvatarMotions;

void AvatarMode::OnEnable() {
    if (auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user))
        motions->AddMode(*this, mode);
}

void AvatarMode::OnDisable() {
    if (auto* motions = WorldPlayerRegistry::Get<AvatarMotions>(user)) motions->RemoveMode(*this);
}

}  // namespace QuveloWorld
