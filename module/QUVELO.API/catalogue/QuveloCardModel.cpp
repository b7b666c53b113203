/*
 * Lists the fields that the engine's records know of a card and turns its textual colour into an
 * engine colour on demand.
 */
#include "module/QUVELO.API/catalogue/QuveloCardModel.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/QuveloColor.h"

ENGINE_RECORD(QuveloCardModelBase::Size, width, height)
ENGINE_DERIVED(QuveloCardModelBase, FilterableContent, id, header, title, type, eventKey,
               description, textColor, thumbnail, thumbnailSize, primaryButton, primaryButtonLink,
               dataSource, options, images, videos, video)
ENGINE_DERIVED(QuveloCardModel, QuveloCardModelBase, references)

engine::Color QuveloCardModelBase::TextColor() const {
    // Parsed at the first call only; a later change of `textColor` doesn't reach this card's
    // colour.
    if (!parsedTextColor_) parsedTextColor_ = QuveloColor::ParseColor(textColor);
    return *parsedTextColor_;
}
