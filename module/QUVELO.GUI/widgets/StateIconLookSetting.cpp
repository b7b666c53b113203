/*
 * Registers the asset's type under its dotted name with its three fields.
 */
#include "module/QUVELO.GUI/widgets/StateIconLookSetting.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_COMPONENT(VezeZurozu::Net::StateIconLookSetting, "VezeZurozu.Net.StateIconLookSetting",
                 iconSprite, iconColor, bgColor)
