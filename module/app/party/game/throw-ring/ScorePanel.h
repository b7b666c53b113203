#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/base/Event.h"
#include "engine/ui/Label.h"

namespace QuveloParty::ThrowRing {

/// What one of the four sticks is worth, to be touched.
class ScorePanel : public engine::Component {
public:
    engine::Ref<engine::Label> scoreLabel;
    /// Around it: moves as long as one may choose.
    engine::Ref<engine::ClipPlayer> highlight;
    engine::Ref<engine::SceneObject> checkMark;
    engine::Event<> selected;

    void SetScore(int score) const;
    /// It can be chosen.
    void Show() const;
    void Select() const;
    void Hide() const;
    void OnSelectPanel() { selected.Raise(); }

    void OnCreate() override { Hide(); }
};

}  // namespace QuveloParty::ThrowRing
