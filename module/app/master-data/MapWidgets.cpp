/*
 * Keeps two labels in step with the counters of a map, which may arrive long after the widget has
 * started. Each OnStart sets up a watch with one function that reads the number and one that
 * writes the text, so SetData only has to store the map. Reading also makes the map ask for
 * counters it lacks.
 */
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

// Nobody knows the counters before the service tells: -1 stands for that.

void WorldMapLikeRatioUI::OnStart() {
    engine::Watch(
        *this,
        [this] {
            int32_t ratio = map_ ? map_->LikeRatio() : 0;
            // A ratio of 0 is ambiguous: with counters it is a real "0%", without a map or its
            // counters it becomes -1 and shows the dash.
            return ratio == 0 && !(map_ && map_->SubInfo()) ? -1 : ratio;
        },
        [this](int32_t ratio) {
            textRataio->text = ratio < 0 ? "–" : std::to_string(ratio) + "%";
        });
}

void WorldMapPlayInfoUI::OnStart() {
    if (iconVisitor) iconVisitor->SetActive(true);
    if (iconPlay) iconPlay->SetActive(false);
    if (iconPlayer) iconPlayer->Object().SetActive(false);
    engine::Watch(
        *this, [this] { return map_ && map_->SubInfo() ? map_->RecentVisitors() : -1; },
        [this](int64_t count) {
            std::string shown = count < 0 ? "–" : MapInfo::Formatted(count);
            text->text = Strings::EllipsisString(
                *text, Localization::Get("QW_Lobby_Main_RecentVisit", shown));
        });
}

}  // namespace VezeZurozu::Net::World
