#pragma once

#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/movement/CharacterSeat.h"

namespace QuveloWorld {

/// Sits at a map object, which nobody else can tap meanwhile.
class TakenPlace : public CharacterSeat {
public:
    /// Free again at the end, unless somebody else has it by then.
    engine::Ref<WorldObjectArea> area;

    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace QuveloWorld
