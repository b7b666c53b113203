#pragma once

#include <memory>

#include "engine/scene/Routine.h"
#include "module/QUVELO/description/QuveloMetadata.h"

/// What the user wears for good, on its way to whoever keeps it. Begins where the description is taken: from then on
/// nothing older is sent after it, however long its own way is.
class LookSave {
public:
    LookSave();

    /// Before each time that it is sent: waits until no other one is. False when a newer one is kept, and nothing is left
    /// to do.
    engine::RoutineOf<bool> Turn();
    /// It goes once more later. Others may go first.
    void Pause() { turn_.reset(); }
    /// Whoever enters a room is dressed by it.
    void Keep(Quvelo::QuveloMetadata look) const;

private:
    int number_;
    /// Held while it is being sent.
    std::shared_ptr<const bool> turn_;
};
