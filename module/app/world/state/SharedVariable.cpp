/*
 * Registers the shared variables and the text event with the engine, the variables with their
 * initial value.
 */
#include "module/app/world/state/SharedVariable.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

using namespace VezeZurozu::Net;

ENGINE_COMPONENT(BoolVariable, "VezeZurozu.Net.BoolVariable", initialValue)
ENGINE_COMPONENT(StringVariable, "VezeZurozu.Net.StringVariable", initialValue)
ENGINE_COMPONENT(LocalEvent, "VezeZurozu.Net.LocalEvent")
