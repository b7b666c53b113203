#include "module/app/world/area/show/TemplateLightmapData.h"

#include "engine/base/Record.h"

ENGINE_RECORD(QuveloWorld::TemplateLightmapData::RendererInfo, renderer, lightmapIndex,
              lightmapOffsetScale)
ENGINE_COMPONENT(QuveloWorld::TemplateLightmapData, "QuveloWorld.TemplateLightmapData",
                 m_RendererInfo, m_Lightmaps)
