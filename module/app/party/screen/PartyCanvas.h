#pragma once

#include "engine/scene/Component.h"

namespace QuveloParty {

/// Beside a canvas: what stands on it has the same size on a phone held upright or wide, and all of it is seen.
class PartyCanvas : public engine::Component {
public:
    void OnCreate() override;
};

}  // namespace QuveloParty
