/*
 * Fills a box with texts and shows progress as a ring and a percentage, closing with true when the
 * user cancels.
 */
#include "module/app/popup/ProgressBox.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

ENGINE_COMPONENT(ProgressBox, "ProgressBox", round, percentage, titleText, messageText, warningText)
ENGINE_CALLS(ProgressBox, Cancel)

ProgressBox& ProgressBox::InitValue(const std::string& title, const std::string& message,
                                    const std::string& warning) {
    titleText->text = title;
    messageText->text = message;
    warningText->text = warning;
    return *this;
}

void ProgressBox::UpdateProgress(float progress) {
    round->fillAmount = progress;
    // The cast cuts the fraction off, so 0.999 shows 99% and 100% appears only at the full value.
    percentage->text = engine::Format("{0:00}%", int(progress * 100));
}

void ProgressBox::Cancel() { Close(true); }
