#pragma once

#include <map>

#include "engine/ui/Picture.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/lobby/WorldSearchRoomPopupController.h"

namespace QuveloWorld {

using World::TempDivisionInfo;
using World::WorldRoomMapInfo;

/// The rooms that were found, the fullest first. Gives the one that the user taps; one without an id when they turn back.
class WorldSearchRoomResultController : public WorldPopupOf<TempDivisionInfo> {
public:
    engine::Ref<WorldList> list;

    void Show(RoomSearch search);
    /// Asks the service anew.
    void OnClickRefresh();
    void Take(const TempDivisionInfo& room) { Choose(room); }
    void OnCancel() override { Choose({}); }
    /// Null until known.
    const QuveloSimpleUserInfo* Owner(const std::string& userId) const;

private:
    engine::Routine Load();
    engine::Routine AskForOwners(std::vector<std::string> userIds);
    void Tell(Arrival arrival);

    RoomSearch search_;
    engine::RoutineHandle loading_;
    std::map<std::string, QuveloSimpleUserInfo> owners_;
};

class WorldRoomCellView : public Quvelo::UI::CollectionViewCellOf<WorldRoomMapInfo> {
public:
    engine::Ref<engine::Picture> mapThumb;
    engine::Ref<engine::Label> roomTitleLabel;
    engine::Ref<engine::Label> tagsLabel;
    engine::Ref<engine::Label> playerNumLabel;
    engine::Ref<engine::SceneObject> observerRoot;
    engine::Ref<engine::Label> observerCount;
    engine::Ref<engine::Graphic> ownerThumb;
    engine::Ref<engine::Label> ownerName;
    /// The badge of an official account.
    engine::Ref<engine::Graphic> iconOfficial;

    /// " # a # b"
    static std::string GetTagString(const std::vector<std::string>& tags);
    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;

private:
    void ShowOwner(const QuveloSimpleUserInfo* owner) const;
};

}  // namespace QuveloWorld
