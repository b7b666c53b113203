#pragma once

#include <cstdint>

#include "engine/base/Date.h"

/// What a catalogue shows for a while only.
class FilterableContent {
public:
    /// Milliseconds since 1970 UTC; 0 is no bound.
    int64_t startDate = 0;
    int64_t endDate = 0;

    virtual ~FilterableContent() = default;
    virtual bool IsValid() const;

    engine::Date StartDate() const { return engine::Date::Utc(startDate); }
    /// Far away for what never ends.
    engine::Date EndDate() const;
    /// It began within the last eight days.
    bool IsNew() const;
    /// It ends within the next eight days.
    bool IsExpireSoon() const;

    /// The same all through a frame.
    static int64_t NowDate();
};
