#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace QuveloWorld {

/// On what stands at the screen's upper edge for long, such as a clock or a row of players.
class UpperEdge : public engine::Component {};

/// On what hangs there for a while: it stays below whatever is `UpperEdge`.
class MakesWay : public engine::Component {
public:
    /// Nor does it cover open panels, which are read meanwhile.
    bool besidePanels = false;

    void OnEnable() override { isNew_ = true; }
    void OnLateFrame() override;

private:
    engine::Vector2 Way() const;

    /// From its place in the template, in design units, and where it is by that.
    engine::Vector2 moved_;
    engine::Vector2 place_;
    bool isNew_ = true;
};

}  // namespace QuveloWorld
