#pragma once

#include <string>

#include "engine/scene/Routine.h"
#include "module/QUVELO.Common/phone/NativePermission.h"

/// Asks for the permission. Who refuses reads what it is for (texts by their keys); if the phone couldn't ask, the user
/// reads that it doesn't work right now.
engine::RoutineOf<bool> MayUse(NativePermission::Type type, std::string reason,
                               std::string title = {});
