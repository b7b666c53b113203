#pragma once

#include "engine/scene/SceneObject.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace VezeZurozu::Net {

/// Whose avatar has been seen, with clothes. Nothing else of players is seen before that: no name, no shadow, no
/// sparkles. By the players' objects.
class SeenPlayers {
public:
    /// True for whatever has no avatar.
    static bool Has(const engine::SceneObject& player);
    /// They will be soon, or it isn't known yet. Who is far away has no figure at all.
    static bool Await(const engine::SceneObject& player);
    /// Nobody sees an avatar that isn't.
    static bool IsDressed(const Quvelo::QuveloContext& avatar);
};

}  // namespace VezeZurozu::Net
