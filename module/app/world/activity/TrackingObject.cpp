/*
 * Registers two component types by name, each together with the fields listed for it.
 */
#include "module/app/world/activity/TrackingObject.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::TrackingObject, "QuveloWorld.TrackingObject", kind)
ENGINE_COMPONENT(QuveloWorld::QuestTrackingObject, "QuveloWorld.QuestTrackingObject", kind,
                 collider, cameraDistance)
