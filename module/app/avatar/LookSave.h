#pragma once

#include <memory>
#include <optional>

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
    /// The user wears it already, and it is sent until it is kept: so rooms that are entered meanwhile show it.
    void Wear(const Quvelo::QuveloMetadata& look);
    /// From now on it is the user's; false when a newer one is.
    bool Keep(Quvelo::QuveloMetadata look) const;

    /// By which whoever enters a room is dressed. None: the module doesn't know the user.
    static std::optional<Quvelo::QuveloMetadata> Worn();

private:
    int number_;
    /// Held while it is being sent.
    std::shared_ptr<const bool> turn_;
    std::shared_ptr<const Quvelo::QuveloMetadata> worn_;
};
