#pragma once

#include <string>

#include "engine/scene/Routine.h"
#include "module/QUVELO/description/QuveloMetadata.h"

/// What the application does with an avatar besides showing it.
class QuveloExtension {
public:
    /// Makes the description the user's own at the service, without new pictures; with `json` that is sent in its place.
    /// False when the service hasn't taken it.
    static engine::RoutineOf<bool> SaveMetadata(Quvelo::QuveloMetadata metadata, std::string json);
};
