#pragma once

#include "engine/ui/Layout.h"

/// Children in rows that break where the width ends.
class AutoSizeFlowLayout : public engine::LayoutGroup {
public:
    engine::Vector2 spacing{0, 0};

    engine::LayoutSize WidthWish() const override { return Wish(0); }
    engine::LayoutSize HeightWish() const override { return Wish(1); }
    void PlaceWidths() override { Arrange(true); }
    void PlaceHeights() override { Arrange(true); }
    void Sign(engine::Signature& signature) const override;

private:
    engine::LayoutSize Wish(int axis) const {
        float size = Arrange(false)[axis];
        return {size, size, size};
    }
    /// The size that the rows take.
    engine::Vector2 Arrange(bool places) const;
};
