#pragma once

#include "engine/scene/Component.h"

namespace Kondri {

/// Holds a map's music: it moves to where sounds are heard from.
class KondriBGMManager : public engine::Component {
public:
    void OnStart() override;
};

}  // namespace Kondri
