#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/scene/Routine.h"

/// What people have made in a place and would lose with it: for screens that aren't a `Popup` and so go with their place.
class UnsavedWork {
public:
    virtual ~UnsavedWork() = default;
    virtual bool HasUnsavedWork() const = 0;
    /// The question, by its key.
    virtual std::string LossText() const { return changesLost; }
    static constexpr const char* changesLost = "FEED_ACTION_CANCEL_UPLOAD";
    static constexpr const char* filmLost = "CC_ALERT_FILM_LOST";

    /// Asks when somebody has some. True: the place may be left.
    static engine::RoutineOf<bool> MayLeavePlace();
    /// With a yes that drops it; none once nothing is unsaved any more, so that nobody needs to answer. It stands there
    /// once: who asks meanwhile gets the same answer, without a text only then.
    static engine::RoutineOf<std::optional<bool>> MayDrop(std::string text,
                                                          std::function<bool()> isUnsaved);
    /// Covers make way for the question: what they wait for may be the very thing that is being saved.
    static bool IsAsking();

protected:
    /// The user was asked, and would rather lose it.
    bool isDropped_ = false;
};
