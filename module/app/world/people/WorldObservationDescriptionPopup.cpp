/*
 * Ties the popup's class to its name and its one label.
 */
#include "module/app/world/people/WorldObservationDescriptionPopup.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldObservationDescriptionPopup,
                 "QuveloWorld.WorldObservationDescriptionPopup", description)
