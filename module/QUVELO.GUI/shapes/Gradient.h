#pragma once

#include "engine/ui/Graphic.h"

/// Two colours, one at an edge and one at the edge opposite, that may go on into the screen's margin.
class Gradient : public engine::Graphic {
public:
    enum class Edge : int32_t { Left, Right, Top, Bottom };
    /// The edge that takes `color2`.
    Edge direction = Edge::Bottom;
    bool withSafeArea = false;
    bool safeAreaIsTop = false;
    engine::Color color2{0, 0, 0, 0};

    void OnFill(engine::UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;

private:
    struct Look {
        Edge direction = Edge::Bottom;
        engine::Color color2;
        float margin = -1;
        bool operator==(const Look&) const = default;
    };
    float Margin() const;
    Look look_;
};
