/*
 * Registers the HUD's position and size tweens, which run in real time.
 */
#include "module/app/world/screen/WorldTweens.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorldTweenAnchoredPosition, "QuveloWorldTweenAnchoredPosition")
ENGINE_COMPONENT(QuveloWorldTweenSizeDelta, "QuveloWorldTweenSizeDelta")
