/*
 * Tells whether content with a time span is valid, new or about to end, by comparing its bounds
 * with a clock that is read once a frame. Checks within one frame therefore agree with each other.
 * The fields of the content and of message boxes are registered here too.
 */
#include "module/QUVELO.API/FilterableContent.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/MessageBoxContent.h"

ENGINE_RECORD(FilterableContent, startDate, endDate)
ENGINE_DERIVED(MessageBoxContent, FilterableContent, id, title, name, description, okButton,
               okButtonURL, cancelButton, linkButton, linkButtonURL, linkButtonOnImage, images,
               isFullScreen, isVideo, imageWidth, imageHeight, imageBackground, showCloseButton,
               dontShowAgainKey, showOncePerSession, transparentBackground)

namespace {
struct Clock {
    // Stands for no frame yet, so that the first call reads the clock.
    uint64_t frame = UINT64_MAX;
    int64_t now = 0;
};
engine::Global<Clock> known;

// Eight days are 691,200,000 ms, and exactly that many is already too far. A negative span, not
// begun or already over, is false.
bool IsWithinEightDays(int64_t ms) { return ms >= 0 && ms < int64_t(8) * 24 * 60 * 60 * 1000; }
}  // namespace

int64_t FilterableContent::NowDate() {
    if (known->frame != engine::Time::Frame()) {
        known->frame = engine::Time::Frame();
        known->now = engine::Time::UtcMs();
    }
    return known->now;
}

bool FilterableContent::IsValid() const {
    int64_t now = NowDate();
    // Both bounds belong to the span. A start of 0 needs no check of its own, since the present is
    // later.
    return startDate <= now && (endDate == 0 || now <= endDate);
}

engine::Date FilterableContent::EndDate() const {
    if (endDate != 0) return engine::Date::Utc(endDate);
    return engine::Date(2099, 1, 1, 0, 0, 0, engine::Date::Zone::Utc);
}

bool FilterableContent::IsNew() const { return IsWithinEightDays(NowDate() - startDate); }
// Without an end, endDate is 0 and the difference negative, so it never expires soon.
bool FilterableContent::IsExpireSoon() const { return IsWithinEightDays(endDate - NowDate()); }

bool MessageBoxContent::HasNoTexts() const {
    return title.empty() && description.empty() && okButton.empty() && cancelButton.empty() &&
           linkButton.empty();
}
