#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO/description/QuveloMetadata.h"

/// As the user looks now, saved or not. None: the module doesn't know the user.
std::optional<Quvelo::QuveloMetadata> OwnLook();

/// More than clothes has become the user's: a room, which keeps apart what is only tried on, changes its own copy, too.
using LookChange = std::function<void(Quvelo::QuveloMetadata&)>;
engine::Event<const LookChange&>& OwnLookChanged();

/// How each of them looks; for the user's own avatar nobody needs to be asked. None: they can't be had, which is told.
engine::RoutineOf<std::optional<std::vector<Quvelo::QuveloMetadata>>> LooksOf(
    std::vector<QuveloPhotoBoothCharacter> members);
