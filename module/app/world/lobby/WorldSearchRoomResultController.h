#pragma once

#include "engine/ui/Picture.h"
#include "module/app/world/lobby/WorldSearchRoomPopupController.h"
#include "module/app/world/screen/WhyEmpty.h"

namespace QuveloWorld {

using World::TempDivisionInfo;
using World::WorldRoomMapInfo;

/// The rooms that were found, the fullest first. Gives the one that the user taps.
class WorldSearchRoomResultController : public WorldPopupOf<TempDivisionInfo> {
public:
    engine::Ref<WorldList> list;

    void Show(RoomSearch search);
    /// Asks the service anew.
    void OnClickRefresh();
    void Take(const TempDivisionInfo& room) { Choose(room); }

private:
    engine::Routine Load();
    void Tell(Arrival arrival);

    RoomSearch search_;
    engine::RoutineHandle loading_;
};

class WorldRoomCellView : public Quvelo::UI::CollectionViewCellOf<WorldRoomMapInfo> {
public:
    engine::Ref<engine::Picture> mapThumb;
    engine::Ref<engine::Label> roomTitleLabel;
    engine::Ref<engine::Label> tagsLabel;
    engine::Ref<engine::Label> playerNumLabel;

    /// " # a # b"
    static std::string GetTagString(const std::vector<std::string>& tags);
    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
};

}  // namespace QuveloWorld
