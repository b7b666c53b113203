/*
 * Limits a preferred length to a minimum and maximum picked by axis, 0 for the width pair and
 * anything else for the height pair.
 */
#include "module/QUVELO.GUI/widgets/ConstraintSizeFitter.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"

namespace VezeZurozu::Net {

float ConstraintSizeFitter::Length(int axis, float preferred) const {
    if (!Fitter::Fits(axis)) return preferred;
    // The maximum is applied last, so it wins over a larger minimum; left at its default of 0 it
    // allows no length above 0.
    return axis == 0 ? std::min(widthMax, std::max(widthMin, preferred))
                     : std::min(heightMax, std::max(heightMin, preferred));
}

}  // namespace VezeZurozu::Net

ENGINE_COMPONENT(VezeZurozu::Net::ConstraintSizeFitter, "VezeZurozu.Net.ConstraintSizeFitter",
                 width, widthMin, widthMax, height, heightMin, heightMax)
