#include "module/app/master-data/MapWidgets.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/Strings.h"

ENGINE_COMPONENT(VezeZurozu::Net::World::WorldMapLikeRatioUI,
                 "VezeZurozu.Net.World.WorldMapLikeRatioUI", textRataio)
ENGINE_COMPONENT(VezeZurozu::Net::World::WorldMapPlayInfoUI,
                 "VezeZurozu.Net.World.WorldMapPlayInfoUI", iconVisitor, iconPlay, iconPlayer, text)

namespace VezeZurozu::Net::World {

void WorldMapLikeRatioUI::OnStart() {
    engine::Watch(
        *this, [this] { return map_ ? map_->LikeRatio() : 0; },
        [this](int32_t ratio) { textRataio->text = std::to_string(ratio) + "%"; });
}

void WorldMapPlayInfoUI::OnStart() {
    if (iconVisitor) iconVisitor->SetActive(true);
    if (iconPlay) iconPlay->SetActive(false);
    if (iconPlayer) iconPlayer->Object().SetActive(false);
    engine::Watch(
        *this, [this] { return map_ ? map_->RecentVisitors() : 0; },
        [this](int64_t count) {
            text->text = Strings::EllipsisString(
                *text, Localization::Get("QW_Lobby_Main_RecentVisit", MapInfo::Formatted(count)));
        });
}

}  // namespace VezeZurozu::Net::World
