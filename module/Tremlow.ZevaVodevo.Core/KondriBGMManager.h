#pragma once

#include "engine/audio/SoundSource.h"

namespace Kondri {

/// Holds a map's music: it is where sounds are heard from, and hears them itself while nobody else does.
class KondriBGMManager : public engine::Component {
public:
    void OnStart() override;
    void OnLateFrame() override;

private:
    engine::Ref<engine::SoundListener> ears_;
};

}  // namespace Kondri
