#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "module/Tremlow.ZevaVodevo.Core/PlayMapMeta.h"
#include "module/app/master-data/WorldContents.h"

namespace VezeZurozu::Net::World {

/// How a map does, as the service counts.
struct MapSubInfo {
    std::string mapCode;
    int64_t like = 0;
    int64_t hate = 0;
    int64_t visitors = 0;
    int64_t recentVisitors = 0;
    int32_t userCount = 0;
    bool isDisableSpectator = false;
};
struct MapSubInfos {
    std::vector<MapSubInfo> maps;
};

/// What the user thinks of a map.
struct MapLike {
    enum class LikeTypes : int32_t { NoneType, LikeMap, HateMap };
    LikeTypes Type = LikeTypes::NoneType;
};

/// Orders of maps, the greatest first. The numbers are the service's; it knows no `UserCount`.
enum class MapSortType : int32_t { NoneType, Newest, Like, Visitors, UserCount };

/// When something that the service didn't tell may be asked again: after 10 seconds, then later and later.
class AskAgain {
public:
    /// False while it must wait.
    bool Begin();
    void End(bool succeeded);

private:
    bool isUnderWay_ = false;
    int failures_ = 0;
    double next_ = 0;
};

/// A map as lists and pages show it: an official one, which the service's settings describe, or one that a user has
/// built, described by a record of its own. Counters and the user's vote are asked for by reading them, for all maps
/// of a frame together, so read them whenever a screen draws. Main thread.
class MapInfo : public std::enable_shared_from_this<MapInfo> {
public:
    explicit MapInfo(std::string mapCode) : MapCode(std::move(mapCode)) {}

    const std::string MapCode;

    static bool IsOfficialMapCode(std::string_view code) { return code.starts_with("map/"); }
    bool IsOfficial() const { return IsOfficialMapCode(MapCode); }

    // --- What it is; empty until the service has described it

    struct Description {
        std::string name;
        std::string text;
        std::string thumbnail;
        /// "yyyy.MM.dd", both.
        std::string createDate;
        std::string updateDate;
        int64_t publishedTick = 0;
        /// By which rooms name a map that a user has built.
        std::string mapId;
        std::string userId;
        std::string userName;
        std::string profilePic;
        std::string minVersion = "0.0.0";
        std::vector<std::string> screenshots;
        std::vector<std::string> keywords;
        bool isNew = false;
        bool isEvent = false;
        bool isBlocked = false;
        bool isDeleted = false;
        /// Whether it can be entered.
        bool isValid = false;
    };
    const Description& About() const;
    /// False for official ones that no list shows, though they are described.
    bool IsKnown() const;
    const std::string& Name() const { return About().name; }
    const std::string& Thumbnail() const { return About().thumbnail; }
    bool IsValid() const { return isEnterable_ && About().isValid; }
    bool IsRecommended() const;
    /// By which posts name it.
    std::string FeedMapCode() const;

    /// The service's record of a map that a user has built.
    void Describe(const Tremlow::InspectorMapInfo& record, const std::string& profilePic);
    /// A room has told that nobody comes in any more.
    void SetInvalid() { isEnterable_ = false; }

    // --- Counters; 0 until they are known, unless a list has told them roughly

    /// Null until then.
    const MapSubInfo* SubInfo();
    int64_t Like() { return SubInfo() ? subInfo_->like : 0; }
    int64_t Hate() { return SubInfo() ? subInfo_->hate : 0; }
    int64_t TotalVote() { return Like() + Hate(); }
    /// In percent.
    int32_t LikeRatio();
    int64_t Visitors() { return SubInfo() ? subInfo_->visitors : visitors_; }
    int64_t RecentVisitors() { return SubInfo() ? subInfo_->recentVisitors : 0; }
    bool IsDisableSpectator() { return SubInfo() && subInfo_->isDisableSpectator; }
    /// Players there, as the last list told.
    int32_t UserCount() const { return userCount_; }
    /// 12,345 is "12.3K".
    static std::string Formatted(int64_t count);

    void SetSubInfo(MapSubInfo subInfo);
    /// Of a popular map lists tell only how many are there, and the ratio in place of the likes.
    void SetPopular(const MapSubInfo& roughly);

    // --- The user's vote

    /// None until it is known.
    std::optional<MapLike::LikeTypes> LikeType();
    /// Also counts it.
    void SetLikeType(MapLike::LikeTypes vote);

private:
    friend class MapInfoRegistry;

    mutable Description description_;
    /// What an official map's description was made of.
    mutable WorldContents::Map source_;
    bool isDescribed_ = false;
    bool isEnterable_ = true;

    std::optional<MapSubInfo> subInfo_;
    int32_t userCount_ = 0;
    int64_t visitors_ = 0;
    int32_t likeRatio_ = 0;
    std::optional<MapLike::LikeTypes> vote_;
    AskAgain counters_;
    AskAgain votes_;
};

using Map = std::shared_ptr<MapInfo>;
using Maps = std::vector<Map>;

/// Equal ones stay as they stand.
void SortMaps(Maps& maps, MapSortType order);

}  // namespace VezeZurozu::Net::World
