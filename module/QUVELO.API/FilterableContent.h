#pragma once

#include <cstdint>

/// What a catalogue shows for a while only.
class FilterableContent {
public:
    /// Milliseconds since 1970 on the user's clock; 0 is no bound.
    int64_t startDate = 0;
    int64_t endDate = 0;

    virtual ~FilterableContent() = default;
    virtual bool IsValid() const;

    /// The same all through a frame.
    static int64_t NowDate();
};
