/*
 * Keeps what is known of one map and asks for the rest when it is read. Descriptions come from
 * WorldContents for official maps and from Describe for built ones. Reading a counter or the vote
 * returns what is there and, if it is missing, hands the map to MapInfoRegistry, which later
 * stores the answer here; an AskAgain for each of the two keeps requests from overlapping and
 * spaces them out after failures. SortMaps orders maps by these same values, so sorting may start
 * requests too.
 */
#include "module/app/master-data/MapInfo.h"

#include <algorithm>
#include <limits>

#include "engine/base/Date.h"
#include "engine/base/Math.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/room-common/Misc.h"

using VezeZurozu::Net::World::MapLike;
using VezeZurozu::Net::World::MapSortType;
using VezeZurozu::Net::World::MapSubInfo;
using VezeZurozu::Net::World::MapSubInfos;

ENGINE_RECORD(MapSubInfo, mapCode, like, hate, visitors, recentVisitors, userCount,
              isDisableSpectator)
ENGINE_RECORD(MapSubInfos, maps)
ENGINE_ENUM(MapLike::LikeTypes, NoneType, LikeMap, HateMap)
ENGINE_RECORD(MapLike, Type)
ENGINE_ENUM(MapSortType, NoneType, Newest, Like, Visitors, UserCount)

namespace VezeZurozu::Net::World {

namespace {
constexpr const char* dateFormat = "yyyy.MM.dd";
}

bool AskAgain::Begin() {
    if (isUnderWay_ || engine::Time::Real() < next_) return false;
    return isUnderWay_ = true;
}

void AskAgain::End(bool succeeded) {
    constexpr double firstPause = 10;
    isUnderWay_ = false;
    // The pause doubles with each failure in a row: 10 seconds after the first, 20 after the
    // second, 40 after the third. The cap of 10 failures keeps it at 10 * 512 = 5120 seconds and
    // the shift small. One success clears both values.
    failures_ = succeeded ? 0 : std::min(failures_ + 1, 10);
    next_ = succeeded ? 0 : engine::Time::Real() + firstPause * (1 << (failures_ - 1));
}

// --- What it is ------------------------------------------------------------------------------------

namespace {

MapInfo::Description Describe(const WorldContentMap& map) {
    auto published = engine::Date::Read(map.updateDate(), dateFormat);
    return {.name = map.displayName,
            .text = map.description,
            .thumbnail = map.thumbnailWideImage(),
            .createDate = map.creationDate(),
            .updateDate = map.updateDate(),
            .publishedTick = published ? published->Ticks() : 0,
            .userId = std::string(Misc::GetOfficialAccountSupportCode()),
            .screenshots = map.screenshotImages(),
            .keywords = map.keywords,
            .isNew = map.Is(WorldContent::Flag::NEW),
            .isEvent = map.Is(WorldContent::Flag::EVENT),
            .isValid = true};
}

}  // namespace

const MapInfo::Description& MapInfo::About() const {
    if (!IsOfficial()) return description_;
    auto source = WorldContents::FindAny(MapCode);
    // The description is built again only when WorldContents hands out another object for this
    // code, so drawing each frame doesn't copy all the strings. When the map is no longer found,
    // the description becomes empty.
    if (source != source_) {
        source_ = std::move(source);
        description_ = source_ ? World::Describe(*source_) : Description();
    }
    return description_;
}

bool MapInfo::IsKnown() const {
    // Called for its side effect: it brings source_ up to date before the next line reads it.
    About();
    return isDescribed_ || (source_ && !source_->disable);
}

bool MapInfo::IsRecommended() const {
    return std::ranges::count(WorldContents::recommendedMaps(), MapCode) > 0;
}

std::string MapInfo::FeedMapCode() const {
    return IsOfficial() ? WorldContents::GetFeedMapCode(MapCode) : MapCode;
}

void MapInfo::Describe(const Tremlow::InspectorMapInfo& record, const std::string& profilePic) {
    Tremlow::PlayMapMeta map = record.ToPlayMapMeta();
    auto dateOf = [](const engine::Date& date) {
        // A date of 0 ticks counts as unset and gives an empty text instead of a day in the
        // distant past.
        return date.Ticks() == 0 ? "" : date.ToLocal().Text(dateFormat);
    };
    description_ = {.name = map.name,
                    .text = map.publishedContent,
                    .thumbnail = map.thumbnailResize.empty() ? map.thumbnail : map.thumbnailResize,
                    .createDate = dateOf(map.createDateTime),
                    .updateDate = dateOf(map.publishedDateTime),
                    .publishedTick = map.publishedDateTime.Ticks(),
                    .mapId = map.id,
                    .userId = map.userId,
                    .userName = map.userName,
                    .profilePic = profilePic,
                    .minVersion = record.version(),
                    .screenshots = map.screenshot,
                    .keywords = map.keywords,
                    .isBlocked = map.contentStatus == "BLOCKED",
                    .isDeleted = map.deleted,
                    .isValid = !map.deleted && map.contentStatus == "LAUNCH"};
    std::erase(description_.screenshots, "");
    isDescribed_ = true;
    // A fresh record takes back an earlier SetInvalid; from here on the record's own isValid
    // decides.
    isEnterable_ = true;
}

// --- Counters --------------------------------------------------------------------------------------

const MapSubInfo* MapInfo::SubInfo() {
    if (subInfo_) return &*subInfo_;
    // Begin comes last because it marks the request as under way, and only SetSubInfo or the
    // registry's End(false) frees it again. A map without a code never asks.
    if (!MapCode.empty() && counters_.Begin()) {
        MapInfoRegistry::Instance().ReserveMapSubInfo(shared_from_this());
    }
    return nullptr;
}

int32_t MapInfo::LikeRatio() {
    if (!SubInfo()) return likeRatio_;
    // At least 1, so that a map without votes gives 0 instead of dividing by zero. 3 likes and 1
    // hate give 300 / 4 = 75.
    float total = std::max(float(TotalVote()), 1.0F);
    return int32_t(engine::RoundEven(float(Like()) * 100 / total));
}

std::string MapInfo::Formatted(int64_t count) {
    auto [number, unit] = Strings::EvalCountAndUnit(count);
    return number + unit;
}

void MapInfo::SetSubInfo(MapSubInfo subInfo) {
    subInfo_ = std::move(subInfo);
    counters_.End(true);
}

void MapInfo::SetPopular(const MapSubInfo& roughly) {
    userCount_ = roughly.userCount;
    // Here `like` carries a percentage, so it must not reach subInfo_, where it would be taken for
    // a number of votes.
    likeRatio_ = int32_t(roughly.like);
    visitors_ = roughly.visitors;
    if (subInfo_) subInfo_->visitors = std::max<int64_t>(roughly.visitors, 0);
}

// --- The vote --------------------------------------------------------------------------------------

std::optional<MapLike::LikeTypes> MapInfo::LikeType() {
    if (!vote_ && votes_.Begin()) MapInfoRegistry::Instance().AskVote(shared_from_this());
    return vote_;
}

void MapInfo::SetLikeType(MapLike::LikeTypes vote) {
    using enum MapLike::LikeTypes;
    auto before = std::exchange(vote_, vote);
    // Counters move only when the earlier vote is known; otherwise nobody can tell whether they
    // already contain it. Going from LikeMap to HateMap turns 5 likes and 2 hates into 4 and 3.
    if (!before || before == vote || !subInfo_) return;
    auto count = [before, vote](int64_t& votes, MapLike::LikeTypes type) {
        votes = std::max<int64_t>(votes + int(vote == type) - int(before == type), 0);
    };
    count(subInfo_->like, LikeMap);
    count(subInfo_->hate, HateMap);
}

// --- Order -----------------------------------------------------------------------------------------

void SortMaps(Maps& maps, MapSortType order) {
    if (order == MapSortType::NoneType) return;
    auto keyOf = [order](MapInfo& map) -> int64_t {
        switch (order) {
            case MapSortType::Newest: return map.About().publishedTick;
            case MapSortType::Like: return map.LikeRatio();
            case MapSortType::Visitors: return map.Visitors();
            case MapSortType::UserCount: return map.UserCount();
            default: return 0;
        }
    };
    std::vector<std::pair<int64_t, Map>> keyed;
    // Each key is read once, before sorting, so an answer or a new description can't change the
    // order halfway. The maps are moved out and put back below; none may be null.
    for (Map& map : maps) keyed.emplace_back(keyOf(*map), std::move(map));
    std::ranges::stable_sort(keyed, std::greater(), [](const auto& each) { return each.first; });
    for (size_t i = 0; i < maps.size(); ++i) maps[i] = std::move(keyed[i].second);
}

}  // namespace VezeZurozu::Net::World
