#pragma once

#include "engine/ui/Layout.h"

namespace MiniGame {

/// A row that becomes a column while the screen is higher than wide.
class RowOrColumn : public engine::LineLayout {
public:
    void OnCreate() override;
};

}  // namespace MiniGame
