#include "module/QUVELO.API/FilterableContent.h"

#include "engine/base/Date.h"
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
    uint64_t frame = UINT64_MAX;
    int64_t now = 0;
};
engine::Global<Clock> known;
}  // namespace

int64_t FilterableContent::NowDate() {
    if (known->frame != engine::Time::Frame()) {
        known->frame = engine::Time::Frame();
        known->now = (engine::Date::Now() - engine::Date(1970, 1, 1)).Ticks() / 10000;
    }
    return known->now;
}

bool FilterableContent::IsValid() const {
    int64_t now = NowDate();
    return startDate <= now && (endDate == 0 || now <= endDate);
}

bool MessageBoxContent::HasNoTexts() const {
    return title.empty() && description.empty() && okButton.empty() && cancelButton.empty() &&
           linkButton.empty();
}
