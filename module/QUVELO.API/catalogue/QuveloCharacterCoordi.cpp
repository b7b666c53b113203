/*
 * Names the fields of saved outfits for the engine's records, from one colour up to the whole
 * list.
 */
#include "module/QUVELO.API/catalogue/QuveloCharacterCoordi.h"

#include "engine/base/Record.h"

ENGINE_RECORD(QuveloCharacterCoordiColor, property, color)
ENGINE_RECORD(QuveloCharacterCoordiDetail, items, colors)
ENGINE_RECORD(QuveloCharacterCoordiModel, coordiPic, coordiSlotId, coordi)
ENGINE_RECORD(QuveloCharacterCoordi, maxCoordiSlot, coordiList)
