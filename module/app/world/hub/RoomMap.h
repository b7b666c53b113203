#pragma once

#include <memory>
#include <string>

#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Brings the room's map as soon as the room is known, and then tells all features.
class RoomMap : public WorldFeature, public IWorldMap {
public:
    IMapLoader* mapLoader() const override { return loader_.get(); }
    int GetSelectedLevel() const override { return selectedLevel_; }

    void Init() override;
    void Term() override;

private:
    void Load(const qwcommonpb::RoomInfo& room);
    void OnLoaded(int level);
    void OnFailed(const std::string& error);
    /// With the level of the loader, else with one of the map's objects "Level Area (0)" and so on.
    void SelectLevel(int level);
    engine::Routine TellAndLeave();
    engine::Routine FadeIn();
    void Leave() const;

    std::unique_ptr<IMapLoader> loader_;
    /// The level of the map that comes.
    engine::Latest<int> coming_;
    std::string roomId_;
    int selectedLevel_ = 0;
};

}  // namespace QuveloWorld
