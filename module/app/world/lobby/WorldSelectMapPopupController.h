#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/master-data/MapWidgets.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

using World::Map;
using World::MapInfoRegistry;
using World::Maps;

/// Where maps come from.
enum class MapSelectType : int32_t { Official, Custom, RecentlyVisit };

struct MapChoice {
    MapSelectType type = MapSelectType::Official;
    /// One, or as many as one likes; none are all of that kind.
    std::vector<std::string> codes;
};

/// Maps in three tabs, each of which remembers what is chosen in it.
class WorldSelectMapPopupController : public WorldPopupOf<MapChoice> {
public:
    engine::Ref<WorldList> list;
    /// By `MapSelectType`.
    engine::Ref<engine::Toggle> toggleOfficial;
    engine::Ref<engine::Toggle> toggleCustom;
    engine::Ref<engine::Toggle> toggleRecent;

    void Show(const MapChoice& choice, bool several);
    bool IsSelected(const std::string& code) const;
    /// Of a map that can't be entered it is told why; a deleted one may leave the favourites.
    void Select(const Map& map);
    void OnConfirm() override;

private:
    std::vector<std::string>& Codes() { return codes_[size_t(type_)]; }
    void Load();
    void ShowTab(MapSelectType type);
    void Refresh();
    static engine::Routine TellInvalid(Map map);

    MapSelectType type_ = MapSelectType::Official;
    std::array<std::vector<std::string>, 3> codes_;
    bool several_ = false;
    /// Every list of maps has come, or won't.
    bool isSettled_ = false;
};

/// A map's picture, or a plain ground without one.
void ShowThumbnail(engine::Picture& picture, const Map& map);

/// A map to choose.
class WorldMapCellView : public Quvelo::UI::CollectionViewCellOf<Map> {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::SceneObject> selectedMark;
    engine::Ref<engine::SceneObject> newMark;
    engine::Ref<engine::SceneObject> eventMark;
    engine::Ref<engine::SceneObject> recommendMark;
    engine::Ref<engine::SceneObject> favoriteMark;
    engine::Ref<engine::Label> mapTitleText;
    engine::Ref<World::WorldMapLikeRatioUI> likeRatio;
    engine::Ref<World::WorldMapPlayInfoUI> playInfo;

    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
    void OnClick(const engine::PointerEvent& event) override;
};

}  // namespace QuveloWorld
