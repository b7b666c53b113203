#pragma once

#include "module/app/room-common/AvatarContainer.h"

namespace VezeZurozu::Net {

/// What the player's avatar measures without its scale, in metres; the capsule beside it is as tall. All of it is known
/// once the avatar is dressed.
class AvatarBody : public engine::Component, public AvatarPart {
public:
    static constexpr float DefaultHeight = 1.2F;

    float Height() const { return height_; }
    /// How far its soles lift it, and how far they turn its feet outwards, in degrees.
    float ShoesHeight() const { return shoes_.height; }
    float FootAngle() const { return shoes_.angle; }

    void OnAvatarBound(AvatarContainer& container) override;
    void OnAvatarUnbound(AvatarContainer& container) override;

private:
    struct Shoes {
        float height = 0;
        float angle = 0;
    };
    static Shoes Measure(const Quvelo::QuveloContext& avatar);
    engine::Routine MeasureHeight(engine::Ref<Quvelo::QuveloContext> avatar);
    void SetHeight(float height);

    float height_ = DefaultHeight;
    Shoes shoes_;
    /// Of the present avatar.
    engine::Scope avatar_;
};

}  // namespace VezeZurozu::Net
