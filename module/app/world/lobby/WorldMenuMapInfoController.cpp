/*
 * Fills the popup about a room's map and sends the user's vote, favourite and report. Show takes
 * what the registry has at once and looks up the rest; changes in the registry, a watch on the
 * counters and each finished request lead back to Refresh, which writes all labels but the
 * creator's anew from map_. The creator is drawn apart by ShowCreator, since the name and the
 * number of maps can come from requests of their own. Votes and favourites share isSending_, so
 * one has to be answered before the next is sent.
 */
#include "module/app/world/lobby/WorldMenuMapInfoController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Clipboard.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/lobby/WorldSearchRoomResultController.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldMenuMapInfoController, "QuveloWorld.WorldMenuMapInfoController",
                 mapTitleText, keywordText, mapDescText, mapVisitCountText, mapVoteCountText,
                 mapLikeRateText, mapIdText, createdAtText, updatedAtText, creator, likeButton,
                 dislikeButton, favoriteButton)
ENGINE_CALLS(QuveloWorld::WorldMenuMapInfoController, OnClickMapID, OnClickLike, OnClickDislike,
             OnClickFavorite, OnClickReport)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Account;
using VezeZurozu::Net::Misc;
using VezeZurozu::Net::WorldContents;
using namespace VezeZurozu::Net::World;
using LikeTypes = MapLike::LikeTypes;

namespace {

void Tell(const char* event, QuveloAnalyticsExtensions::Parameters parameters) {
    QuveloAnalyticsExtensions::SendAnalytics(event, parameters, AnalyticsType::Ferrow);
}

}  // namespace

// --- What is known ---------------------------------------------------------------------------------

void WorldMenuMapInfoController::Show(const qwcommonpb::RoomInfo& room) {
    mapId_ = room.mapid();
    const std::string& code = room.mapcode();
    // The last part of the code serves as a title: "a/b/Garden" gives "Garden". Without a slash
    // rfind gives npos, and npos + 1 wraps to 0, so the whole code is taken.
    roomTitle_ = room.title().empty() ? code.substr(code.rfind('/') + 1) : room.title();
    auto& maps = MapInfoRegistry::Instance();
    map_ = maps.GetMapInfo(room.mapcode());
    // From here on map_ is never null, which the other methods rely on. An entry made from the
    // code alone is replaced by FindMap if the service knows the map.
    if (!map_) map_ = std::make_shared<MapInfo>(room.mapcode());
    maps.Changed().Add(*this, [this] { Refresh(); });
    if (!map_->IsOfficial()) std::ignore = maps.LoadDatas({MapInfoRegistry::DATA::FAVORITE});
    if (!map_->IsKnown()) engine::Dispatcher::Start(FindMap(map_->MapCode), *this);
    // Its counters come without an event.
    engine::Watch(
        *this,
        [this] {
            // Reads map_ anew each time, so the watch follows the map that FindMap puts there
            // later.
            return std::tuple(map_->SubInfo() != nullptr, map_->Visitors(), map_->TotalVote(),
                              map_->LikeType());
        },
        [this](const auto&) { Refresh(); });
    ShowCreator();
}

// Takes the code by value, as the routine goes on after its caller has returned. If nothing is
// found the room's title stays as the name.
engine::Routine WorldMenuMapInfoController::FindMap(std::string code) {
    auto found = co_await MapInfoRegistry::Instance().FindMapInfo(code);
    if (!found) co_return;
    map_ = found;
    Refresh();
    ShowCreator();
}

void WorldMenuMapInfoController::Refresh() {
    const auto& about = map_->About();
    bool isOfficial = map_->IsOfficial();
    mapTitleText->text = about.name.empty() ? roomTitle_ : about.name;
    std::vector<std::string> keywords;
    for (const std::string& key : about.keywords) keywords.push_back(WorldLocalization::Get(key));
    // GetTagString begins with a space, meant to part the tags from a name before them; here they
    // stand alone.
    keywordText->text = engine::Text::Trim(WorldRoomCellView::GetTagString(keywords));
    keywordText->Object().SetActive(!keywords.empty());
    mapDescText->text = about.text;
    mapDescText->Object().SetActive(!about.text.empty());

    // Nobody knows them before the service tells.
    bool isCounted = map_->SubInfo() != nullptr;
    auto count = [isCounted](int64_t number) {
        return isCounted ? MapInfo::Formatted(number) : std::string("–");
    };
    mapVisitCountText->text = count(map_->Visitors());
    mapVoteCountText->text =
        WorldLocalization::Get("QW_Lobby_MapInfo_Totalvote", count(map_->TotalVote()));
    mapLikeRateText->text = isCounted ? std::to_string(map_->LikeRatio()) + "%" : "–";
    static const engine::Color plain = *engine::Color::Parse("#EEF1F8");
    static const engine::Color chosen = *engine::Color::Parse("#FFD3DC");
    auto vote = map_->LikeType();
    likeButton->color = vote == LikeTypes::LikeMap ? chosen : plain;
    dislikeButton->color = vote == LikeTypes::HateMap ? chosen : plain;
    favoriteButton->Object().SetActive(!isOfficial);
    // The star is coloured by the registry's own list, not by the map, so it is right only once
    // the favourites that Show asks for are loaded.
    bool isFavorite = MapInfoRegistry::Instance().IsFavorite(map_->MapCode);
    favoriteButton->color = *engine::Color::Parse(isFavorite ? "#FFC94D" : "#C9CCDA");

    mapIdText->text =
        isOfficial ? WorldLocalization::Get("QW_Lobby_Mapinfo_officialmapid") : map_->MapCode;
    for (auto [label, date] :
         {std::pair(createdAtText, &about.createDate), {updatedAtText, &about.updateDate}}) {
        // The parent goes with the label, so that an empty date leaves no caption behind.
        label->text = *date;
        label->Object().Parent()->SetActive(!date->empty());
    }
}

// --- Who has made it -------------------------------------------------------------------------------

void WorldMenuMapInfoController::ShowCreator() {
    const auto& about = map_->About();
    // Hidden first, because the official account may be told only later; show brings it back once
    // there is a name.
    creator->Object().SetActive(false);
    auto show = [this](const std::string& name, const std::string& picture) {
        creator->Object().SetActive(!name.empty());
        std::string count =
            mapCount_ ? WorldLocalization::Get("QW_Lobby_Mapinfo_Mapcount", *mapCount_) : "";
        creator->Show(name, count, picture);
    };
    if (map_->IsOfficial()) {
        mapCount_ = WorldContents::GetValidMaps().size();
        // The answer may come when the popup is gone. So self is tested before show is called,
        // which holds nothing but the bare this.
        Misc::GetOfficialAccount([show, self = engine::Ref(this)](const Misc::Account& account) {
            if (self && account) show(account->name, account->profilePic);
        });
        return;
    }
    if (Account::IsMe(about.userId)) {
        const QuveloUserInfo& me = QuveloUserInfo::Instance();
        show(me.NameWithoutEmoji(), me.profilePic);
    } else {
        show(about.userName, about.profilePic);
    }
    // CountMapsOfCreator calls ShowCreator again, but only after it has set mapCount_, so this
    // doesn't ask in a circle. If the search fails the count just stays empty.
    if (!mapCount_ && !about.userId.empty()) {
        engine::Dispatcher::Start(CountMapsOfCreator(about.userId), *this);
    }
}

engine::Routine WorldMenuMapInfoController::CountMapsOfCreator(std::string userId) {
    auto& maps = MapInfoRegistry::Instance();
    MapSearch search{.type = MapSearch::Type::CreatorUserId, .text = userId};
    if (!co_await maps.Search(search)) co_return;
    // The result is kept under the search itself, so the same object has to be used for asking and
    // for reading.
    mapCount_ = maps.GetSearchResult(search).size();
    ShowCreator();
}

// --- Buttons ---------------------------------------------------------------------------------------

void WorldMenuMapInfoController::OnClickMapID() {
    if (map_->IsOfficial()) {
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Mapinfo_Officialcopy");
    }
    engine::Clipboard::Copy(map_->MapCode);
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Mapinfo_Customcopy", map_->MapCode);
}

// The end of both votes and favourites. The flag has to fall on failure, too, else the buttons
// would stay dead; Refresh then shows what the registry holds now.
void WorldMenuMapInfoController::OnSent(bool isDone) {
    isSending_ = false;
    Refresh();
    if (!isDone) WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_NETWORK");
}

void WorldMenuMapInfoController::Vote(LikeTypes vote) {
    // The exchange gives the former value: true means that a vote or a favourite is still on its
    // way, and this click is dropped.
    if (std::exchange(isSending_, true)) return;
    // Pressing the present vote again takes it back. With LikeMap set, a click on like sends
    // NoneType and tells "cancel_good", while a click on dislike sends HateMap and tells "bad". It
    // is read before SetLike, which is there to change it.
    bool takesBack = map_->LikeType() == vote;
    std::string told = vote == LikeTypes::LikeMap ? "good" : "bad";
    MapInfoRegistry::Instance()
        .SetLike(map_, takesBack ? LikeTypes::NoneType : vote)
        .Then(*this, [this](const auto& answer) { OnSent(bool(answer)); });
    Tell("quveloworld.like", {{"maptype", map_->IsOfficial() ? "official" : "custom"},
                              {"vote", (takesBack ? "cancel_" : "") + told},
                              {"place", map_->MapCode}});
}

void WorldMenuMapInfoController::OnClickFavorite() {
    if (std::exchange(isSending_, true)) return;
    auto& maps = MapInfoRegistry::Instance();
    bool wasFavorite = maps.IsFavorite(map_->MapCode);
    // Shared by both callbacks, since they can run after this method has returned and its locals
    // are gone.
    auto isFull = std::make_shared<bool>();
    auto tellFull = [isFull] {
        *isFull = true;
        WorldToast::Show(TOAST_PRESET::ERROR, "QW_Lobby_Favorite_Alert");
    };
    // A full list has had its own message from tellFull. Counting it as done keeps OnSent from
    // adding the network error to it.
    maps.SetFavorite(map_->MapCode, !wasFavorite, tellFull)
        .Then(*this, [this, isFull](const auto& answer) { OnSent(bool(answer) || *isFull); });
    Tell("quveloworld.favorite",
         {{"favorite", wasFavorite ? "cancel" : "select"}, {"place", map_->MapCode}});
}

void WorldMenuMapInfoController::OnClickReport() {
    using VezeZurozu::Net::IReports;
    auto* reports = VezeZurozu::Net::RoomController::Find<IReports>();
    if (!reports) return;
    // The name is the one on the label, so the report names the creator as the user sees them.
    reports->Report({.kind = VezeZurozu::Net::UserReportData::Kind::Map,
                     .suspect = {map_->About().userId, creator->name->text},
                     .mapCode = map_->MapCode,
                     .mapId = mapId_});
}

}  // namespace QuveloWorld
