#pragma once

#include <string>
#include "module/QUVELO.GUI/screen/QuveloText.h"

/// Keeps the font that its screen gives it.
class QuveloCustomFontText : public QuveloText {
protected:
    std::string GetDefaultFont() const override { return font; }
};
