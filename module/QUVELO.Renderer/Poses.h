#pragma once

#include <functional>
#include <string_view>

#include "engine/scene/Routine.h"
#include "module/QUVELO.Renderer/QuveloRenderMessage.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// How the avatars of one type of message stand on their picture.
struct PoseType {
    /// Poses the avatar with that number, whose bones stand at rest.
    using Pose = std::function<void(QuveloContext& avatar, size_t number)>;

    const char* name;
    /// Loads what it needs, and tells what is wrong with the message.
    engine::RoutineOf<engine::Result<Pose>> (*prepare)(const QuveloRenderMessage& message);

    /// Null for none.
    static const PoseType* Find(std::string_view name);
};

}  // namespace Quvelo
