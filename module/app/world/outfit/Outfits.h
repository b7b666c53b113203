#pragma once

#include <string>

#include "engine/base/Json.h"
#include "module/app/world/outfit/Outfit.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// What the user wears from now on: of somebody else's clothes, of saved outfits and of mannequins' clothes. The room
/// sees it first, then the service keeps it.
class Outfits : public WorldFeature {
public:
    /// The other player's clothes, to try on and to buy.
    void OnClickCooriView(const std::string& user);
    /// The user's own saved outfits.
    void OnClickCooriCollection();
    /// One of the two is open.
    static bool IsCoordiMode();
    /// For statistics: what the user does there.
    static void Tell(const std::string& what, engine::Json data);

    /// `isShown`: the room has been told already that the user tries it on.
    void Keep(const Outfit& outfit, bool isShown) { Start(KeepOn(outfit, isShown)); }

private:
    engine::Routine TryOn(std::string user);
    engine::Routine ChooseSaved();
    engine::Routine KeepOn(Outfit outfit, bool isShown);
    engine::RoutineOf<bool> Freeze(Outfit outfit, bool isShown);
};

}  // namespace QuveloWorld
