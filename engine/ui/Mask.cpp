/*
 * Records both components by name, the fade with its three fields.
 */
#include "engine/ui/Mask.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(engine::Mask, "engine.Mask")
ENGINE_COMPONENT(engine::Fade, "engine.Fade", alpha, interactable, touchable)
