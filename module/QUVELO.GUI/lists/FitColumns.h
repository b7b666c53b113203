#pragma once

#include "module/QUVELO.GUI/lists/CollectionView.h"

namespace Quvelo::UI {

/// Gives a grid as many columns as there is room for, in its middle. At least the margin stays free at both sides.
void FitColumns(CollectionView& grid, float margin = 0);

}  // namespace Quvelo::UI
