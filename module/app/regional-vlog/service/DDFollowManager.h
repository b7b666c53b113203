#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/session/UserModels.h"

namespace QuveloHesparo {

/// Whom the signed-in user follows, as it was when the lists were asked for. Code outside of the module calls it.
class DDFollowManager {
public:
    static DDFollowManager& Instance();

    /// Asks for both lists, below the loading overlay.
    engine::Routine InitFollowData();
    /// Forgets the lists, also those that are being asked for.
    void Dispose();
    bool Initialized() const { return isInitialized_; }
    /// Nobody before the lists are there.
    bool CheckIsFollowing(std::string_view userId) const;
    /// Whether it went well. The lists stay as they are.
    static engine::RoutineOf<bool> Following(std::string userId);

private:
    QuveloFollow data_;
    bool isInitialized_ = false;
    uint32_t question_ = 0;
};

}  // namespace QuveloHesparo
