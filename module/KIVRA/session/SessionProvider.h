#pragma once

#include <memory>

#include "engine/scene/SceneObject.h"
#include "module/KIVRA/ACConfig.h"
#include "module/KIVRA/ACData.h"
#include "module/KIVRA/session/IReplay.h"

namespace KIVRA {

/// Where the pictures of a session come from; they come until it ends.
class SessionProvider {
public:
    virtual ~SessionProvider() = default;

    /// Brings the frame up to date. False: nothing is to be seen yet, and the frame stays as it was.
    virtual bool GetFrame(ACData::CameraFrame& frame) = 0;
    /// Answered once the first picture can be shown, or why there will be none.
    virtual engine::Answer<> Prepared() const { return engine::Result<>(engine::Nothing()); }
    /// Null for a camera.
    virtual IReplay* Replay() const { return nullptr; }

    /// Players stand below that object.
    static std::unique_ptr<SessionProvider> Begin(const Media& media, engine::SceneObject& place);
};

}  // namespace KIVRA
