/*
 * Registers two components that hold places for scripts' actions, together with the records that
 * make up their lists.
 */
#include "module/app/world/script/ActionParameter.h"

#include "engine/base/Record.h"

using QuveloWorld::ActionObjectParameter;
using QuveloWorld::TeleportParameter;

ENGINE_RECORD(ActionObjectParameter::Parameter, actionName, actionPoint, exitPoints)
ENGINE_RECORD(TeleportParameter::Parameter, actionName, destinations)
ENGINE_COMPONENT(ActionObjectParameter, "QuveloWorld.ActionObjectParameter", parameter)
ENGINE_COMPONENT(TeleportParameter, "QuveloWorld.TeleportParameter", parameter)
