/*
 * Derives the column count from the grid's width and centres the columns by equal side padding,
 * calling Resize only if either has changed.
 */
#include "module/QUVELO.GUI/lists/FitColumns.h"

#include <algorithm>

namespace Quvelo::UI {

void FitColumns(CollectionView& grid, float margin) {
    float cell = grid.cellSize.x + grid.spacing.x;
    // One gap more than the width, as the last column needs none: width 300 with cells of 90 and
    // gaps of 10 gives 310, thus 3 columns and 5 at each side.
    float room = engine::UiRect::Of(grid.Object()).Width() + grid.spacing.x;
    int columns = std::max(int((room - 2 * margin) / cell), 1);
    float side = (room - float(columns) * cell) / 2;
    if (columns == grid.gridConstraint && side == grid.padding.x) return;
    grid.gridConstraint = columns;
    grid.padding.x = grid.padding.z = side;
    grid.Resize(true);
}

}  // namespace Quvelo::UI
