/*
 * Registers the label by name; it lists no fields here.
 */
#include "module/QUVELO.GUI/screen/QuveloCustomFontText.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_COMPONENT(QuveloCustomFontText, "QuveloCustomFontText")
