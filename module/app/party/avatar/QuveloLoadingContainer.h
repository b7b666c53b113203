#pragma once

#include <string_view>
#include <vector>

#include "module/app/room-common/AvatarContainer.h"

namespace QuveloParty {

/// Where a player's avatar stands in a party. What is missing does nothing. Gestures: `AvatarMotions`, beside it.
class QuveloLoadingContainer : public VezeZurozu::Net::AvatarContainer {
public:
    /// It stands there from now on, as tall as all others.
    void PutOn(engine::SceneObject& place) const;
    /// Those of a game, until `ResetQuvelo`.
    void UseMotions(engine::Shared<engine::MotionGraph> graph,
                    std::vector<engine::ClipOverride> overrides = {}) const;
    void PlayAnimation(std::string_view state) const;
    void ShowShadow(bool show) const;
    /// Over the head.
    void ShowArrow(bool show) const;
    /// On a dark stage: an arrow that shines by itself takes its place.
    void OnArrowLightAffected(bool isAffected) const;
    /// As the lobby wants it: seen, at rest, with the party's motions, without shadow and arrow.
    void ResetQuvelo() const;

    void OnLateFrame() override;

protected:
    Kind GetKind() const override;
};

}  // namespace QuveloParty
