#pragma once

#include "engine/ui/UiRect.h"
#include "module/app/party/game/ResultCard.h"

namespace QuveloParty {

/// The picture that a player took, and how far off the middle the object was.
class PartyGameUFOPlayerResultUI : public ResultCard {
public:
    engine::Ref<engine::SceneObject> success, fail;
    engine::Ref<engine::Label> distanceText;
    /// A line from the crosshair to where the object was.
    engine::Ref<engine::UiRect> dotLine;

    struct Shot {
        float distance;
        /// Where on its way the object was, and which part of that one could see.
        float at, least, most;
        /// Of the way: half its width and height, and its direction in degrees.
        float horizontal, vertical, angle;
    };
    void ShowSuccess(const Shot& shot) const;
    void ShowFail() const;
    void Clear() override;
};

}  // namespace QuveloParty
