#pragma once

#include <cstdint>

#include "engine/graphics/Texture.h"

namespace QuveloWorld {

/// The feature that takes pictures of the world and shows them to the user.
class ICapture {
public:
    enum class ContentType : int32_t {
        Camera,
        Selfie,
        Fishing,
        Collection,
        Quest,
        ArmWrestling,
        SkiJump,
        SkiJump_Ranking,
        Shooting,
        Shooting_Ranking,
        /// How one ended, in a party.
        PartyGame
    };

    virtual ~ICapture() = default;
    virtual void ShowResult(engine::Shared<engine::Texture> picture, ContentType type) = 0;
    virtual void CaptureScreen(ContentType type) = 0;
    virtual bool IsOpen() const = 0;
};

}  // namespace QuveloWorld
