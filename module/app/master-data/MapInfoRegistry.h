#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Event.h"
#include "engine/scene/Routine.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/app/master-data/TempDivisionInfo.h"

namespace VezeZurozu::Net::World {

/// What to look for among the maps that users have built.
struct MapSearch {
    /// The numbers are the service's.
    enum class Type : int32_t {
        NoneType,
        MapName,
        MapCode,
        QuveloCode,
        QuveloName,
        CreatorUserId,
        Keyword
    };
    MapSortType sort = MapSortType::NoneType;
    Type type = Type::MapName;
    std::string text;
    /// For `Keyword`, in place of the text.
    std::vector<std::string> keywords;

    std::string Key() const;
};

/// All maps that the worlds' screens know, and the lists in which the service presents them. A list that couldn't be
/// had is settled too: it shows what is there, and the next who needs it has it asked for again. What fails is also
/// told to the user where that helps. Main thread.
class MapInfoRegistry {
public:
    enum class DATA : int32_t {
        OFFICIAL,
        CUSTOM,
        FAVORITE,
        HOT,
        VISITED,
        OP_CREATOR,
        RECENT_FAMUS,
        HALL_OF_FAME
    };
    static constexpr size_t MAX_FAVORITE = 30;
    /// The error of one more.
    static constexpr const char* TooManyFavorites = "max favorite";

    MapInfoRegistry();
    ~MapInfoRegistry();

    static MapInfoRegistry& Instance();
    /// Forgets everything: another region has other maps.
    static void Dispose();

    // --- Lists

    /// Answers when each of them has come or failed.
    engine::Answer<> LoadDatas(const std::vector<DATA>& lists);
    /// The maps by which a season of world-building is won.
    engine::Answer<> LoadKondriRewardMaps(int32_t season);
    /// Whether it has come and nothing says that it is out of date.
    bool IsDataLoaded(DATA list) const;
    void MakeDirty(DATA list);
    Maps GetData(DATA list) const;
    /// In the service's order.
    Maps OfficialMaps() const;
    Maps GetKondriRewardMaps(int32_t season) const;
    /// The favourites among them, then popular ones.
    Maps CustomFavoriteNPopularMaps() const;
    /// A list, a favourite or a vote has changed.
    engine::Event<>& Changed() { return changed_; }

    // --- Searches

    /// The first page begins the result anew. Nothing is asked once there are no more.
    engine::Answer<> Search(const MapSearch& search, int32_t page = 0);
    /// What has come so far; for keywords also the official maps that have one of them.
    Maps GetSearchResult(const MapSearch& search) const;

    // --- Maps

    /// Null for one that isn't known here.
    Map GetMapInfo(std::string_view code) const;
    /// Asks the service for it; null when there is none.
    engine::RoutineOf<Map> FindMapInfo(std::string code);
    /// Pairs rooms with their maps, asking for those that aren't known yet; the fullest first.
    engine::RoutineOf<std::vector<WorldRoomMapInfo>> LoadRoomMapInfo(
        std::vector<TempDivisionInfo> rooms);
    /// It is gone for good.
    void RemoveCache(const std::string& code);

    // --- The user

    bool IsFavorite(std::string_view code) const;
    /// Says so when there are too many, unless the caller does.
    engine::Answer<> SetFavorite(const std::string& code, bool isFavorite,
                                 std::function<void()> customToast = {});
    engine::Answer<> SetLike(const Map& map, MapLike::LikeTypes vote);

private:
    friend class MapInfo;
    class Errors;
    using Codes = std::vector<std::string>;
    using Lists = QuveloServiceRequest<MapSubInfos>;
    struct List {
        Codes codes;
        bool isLoaded = false;
        bool isLastPage = false;
        /// Counts what has put it out of date.
        int changes = 0;
        std::optional<engine::Answer<>> loading;
    };
    /// What the counters of an answer mean, and where its codes go.
    struct Use {
        bool isPopular = false;
        bool isNextPage = false;
        /// Fewer than these are the last ones.
        size_t pageSize = 0;
    };

    // Asked by maps that are read.
    void ReserveMapSubInfo(const Map& map);
    void AskVote(const Map& map);

    engine::Answer<> Load(const std::string& key);
    engine::RoutineOf<engine::Result<>> Bring(std::string key);
    engine::RoutineOf<bool> BringList(std::string key);
    engine::RoutineOf<bool> BringOfficial();
    engine::RoutineOf<bool> BringPicked();
    engine::RoutineOf<bool> BringSeason(std::string key);
    engine::RoutineOf<bool> Take(std::string key, Lists request, Use use);
    engine::RoutineOf<bool> BringCounters(Codes codes);
    engine::RoutineOf<bool> BringRecords(Codes codes);
    engine::RoutineOf<engine::Result<>> SearchPage(MapSearch search, int32_t page);
    engine::Routine AskCounters();
    engine::Routine RenewOfficial();
    engine::Routine Vote(Map map);
    engine::RoutineOf<engine::Result<>> Finish(QuveloServiceRequest<> request,
                                               std::function<void()> done);
    engine::Answer<> Send(QuveloServiceRequest<> request, std::function<void()> done);
    engine::RoutineOf<engine::Result<>> SetFavoriteAfter(engine::Answer<> list, std::string code,
                                                         bool isFavorite,
                                                         std::function<void()> customToast);

    /// The one of that code; a new one isn't described yet.
    Map MapOf(const std::string& code) const;
    Maps MapsOf(const Codes& codes) const;
    Maps MapsOf(std::string_view key) const;
    void OnException(const QuveloServiceRequestBase& request);

    mutable std::map<std::string, Map, std::less<>> maps_;
    std::map<std::string, List, std::less<>> lists_;
    /// Wait for the end of the frame.
    Maps reserved_;
    double renewed_;
    bool isRenewing_ = false;
    std::unique_ptr<Errors> errors_;
    engine::Event<> changed_;
    engine::Scope scope_;
};

}  // namespace VezeZurozu::Net::World
