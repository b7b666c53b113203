#pragma once

#include <vector>

#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Label.h"

namespace QuveloParty {

/// "+ 3" over a player who has won points: `PartyGame/AddScore`.
class AddScorePanel : public engine::Component {
public:
    /// By slot.
    std::vector<engine::Color> colors;
    engine::Ref<engine::Label> text;
    /// The same behind it.
    engine::Ref<engine::Label> outlineText;
    /// Shows it and lets it fade.
    engine::Ref<engine::ClipPlayer> anim;

    /// Hidden until there are points.
    void Init(int slot);
    void SetScore(int score);
};

}  // namespace QuveloParty
