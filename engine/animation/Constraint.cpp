/*
 * Places an object at the weighted mean of its sources, in one pass without knowing the sum
 * beforehand. Sources without an object or a positive weight are left out; if none remains, the
 * object stays where it is.
 */
#include "engine/animation/Constraint.h"

#include "engine/base/Record.h"

ENGINE_RECORD(engine::Constraint::Source, object, weight)
ENGINE_COMPONENT(engine::Constraint, "engine.Constraint", sources, moves, turns, offset, turn)

namespace engine {

void Constraint::Apply() {
    float sum = 0;
    Vector3 position;
    Quaternion rotation;
    for (const Source& source : sources) {
        if (!source.object || !(source.weight > 0)) continue;
        sum += source.weight;
        Quaternion facing = source.object->Rotation();
        Vector3 place = source.object->Position() + (turns ? facing * offset : offset);
        // The share that this one has among those so far.
        float share = source.weight / sum;
        // Weights 1, 1 and 2 give the shares 1, 1/2 and 1/2, which leaves 1/4, 1/4 and 1/2 in the
        // result.
        position = Blend(position, place, share);
        rotation = Blend(rotation, facing * turn, share);
    }
    if (sum <= 0) return;
    if (turns && Object().Rotation() != rotation) Object().SetRotation(rotation);
    if (moves && Object().Position() != position) Object().SetPosition(position);
}

}  // namespace engine
