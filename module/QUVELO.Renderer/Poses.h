#pragma once

#include <functional>
#include <string_view>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// How the avatars of one type of message stand on their picture.
struct PoseType {
    /// Poses the avatar with that number, whose bones stand at rest.
    using Pose = std::function<void(QuveloContext& avatar, size_t number)>;

    const char* name;
    /// Loads what the message's `renderData` asks for, and tells what is wrong with it.
    engine::RoutineOf<engine::Result<Pose>> (*prepare)(engine::Json renderData, size_t avatars);

    /// Null for none.
    static const PoseType* Find(std::string_view name);
};

}  // namespace Quvelo
