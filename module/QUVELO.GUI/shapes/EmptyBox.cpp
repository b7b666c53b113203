/*
 * Records the component under its name, with `touchable` as its one listed field.
 */
#include "module/QUVELO.GUI/shapes/EmptyBox.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_COMPONENT(EmptyBox, "EmptyBox", touchable)
