#pragma once

#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/world-protocol/Forward.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// All about the map of this room: who has made it, how people like it, and what the user thinks.
class WorldMenuMapInfoController : public WorldBasePopup {
public:
    engine::Ref<engine::Label> mapTitleText, keywordText, mapDescText;
    engine::Ref<engine::Label> mapVisitCountText, mapVoteCountText, mapLikeRateText;
    engine::Ref<engine::Label> mapIdText, createdAtText, updatedAtText;
    engine::Ref<PersonView> creator;
    /// In their own colour while that is the user's vote.
    engine::Ref<engine::Picture> likeButton, dislikeButton;
    /// Only for maps that a user has built.
    engine::Ref<engine::Picture> favoriteButton;

    void Show(const qwcommonpb::RoomInfo& room);
    void OnClickMapID();
    void OnClickLike() { Vote(VezeZurozu::Net::World::MapLike::LikeTypes::LikeMap); }
    void OnClickDislike() { Vote(VezeZurozu::Net::World::MapLike::LikeTypes::HateMap); }
    void OnClickFavorite();
    void OnClickReport();

private:
    using Map = VezeZurozu::Net::World::Map;

    engine::Routine FindMap(std::string code);
    engine::Routine CountMapsOfCreator(std::string userId);
    void Refresh();
    void ShowCreator();
    void OnSent(bool isDone);
    void Vote(VezeZurozu::Net::World::MapLike::LikeTypes vote);

    Map map_;
    /// Of a map that a user has built; rooms and reports name it so.
    std::string mapId_;
    /// For a map that the service doesn't describe.
    std::string roomTitle_;
    /// By its creator; none until it is known.
    std::optional<size_t> mapCount_;
    bool isSending_ = false;
};

}  // namespace QuveloWorld
