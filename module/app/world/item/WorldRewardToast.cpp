/*
 * Registers the toast and its two icons; its behaviour is that of `WorldBasePopup`.
 */
#include "module/app/world/item/WorldRewardToast.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldRewardToast, "QuveloWorld.WorldRewardToast", iconCoin, iconVokk)
