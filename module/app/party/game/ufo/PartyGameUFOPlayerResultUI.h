#pragma once

#include "engine/ui/UiRect.h"
#include "module/app/party/game/ResultCard.h"

namespace QuveloParty {

/// The picture that a player took, and how far off the middle the object was.
class PartyGameUFOPlayerResultUI : public ResultCard {
public:
    engine::Ref<engine::SceneObject> success, fail;
    engine::Ref<engine::Label> distanceText;
    /// The crosshair, and a line from it to where the object was.
    engine::Ref<engine::UiRect> dotCrosshair, dotLine;

    /// Both places are seen from the picture's middle, in its pixels.
    void ShowSuccess(float distance, engine::Vector2 crosshair, engine::Vector2 object) const;
    void ShowFail() const;
    void Clear() override;
};

}  // namespace QuveloParty
