#pragma once

#include "module/app/master-data/RoomSetting.h"
#include "module/app/world/lobby/RoomChoices.h"
#include "module/app/world/lobby/WorldSelectMapPopupController.h"

namespace QuveloWorld {

/// What the user is looking for, as the service is asked.
struct RoomSearch {
    int32_t maxUserCount = 0;
    MapChoice maps;
    bool watches = false;
    std::vector<std::string> tags;
    /// "" for any subject.
    std::string title;
};

/// Asks which rooms the user is looking for.
class WorldSearchRoomPopupController : public WorldPopupOf<RoomSearch> {
public:
    engine::Ref<RoomChoices> choices;
    engine::Ref<engine::Label> mapText;

    /// As the last search was.
    void Show();
    void PickMaps() { Start(AskMaps()); }
    void OnClickResetSettings();
    void OnClickSearchRoom();

private:
    void SetMaps(MapChoice maps);
    void LoadMaps();
    engine::Routine AskMaps();

    MapChoice maps_;
    bool hasChosenMaps_ = false;
};

}  // namespace QuveloWorld
