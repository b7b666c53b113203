/*
 * Holds one MapInfo for each map code and, under text keys, the lists and search results that name
 * maps by code. Load shares a request under way and runs Bring, which picks the right request;
 * Take then stores the codes and counters and fetches missing records through BringRecords.
 * Getters such as GetData read only what has come, and leave out maps that aren't known yet.
 * Counters wanted during a frame are gathered into one request, votes are asked for one by one.
 * Failures go through OnException, and changed_ is raised when lists, votes or favorites may have
 * changed.
 */
#include "module/app/master-data/MapInfoRegistry.h"

#include <algorithm>
#include <limits>

#include "engine/base/Format.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Ask.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/WorldRoutes.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/CallFailure.h"
#include "module/app/world-network/connection/LobbyFeatures.h"
#include "module/app/world-network/errors/WorldNetworkErrors.h"

using MasterData::WorldLocalization;
using VezeZurozu::Net::World::MapInfoRegistry;
using VezeZurozu::Net::World::MapSearch;
using VezeZurozu::Net::World::MapSubInfos;
namespace Service = Quvelo::Services::QuveloServiceManager;

ENGINE_ENUM(MapInfoRegistry::DATA, OFFICIAL, CUSTOM, FAVORITE, HOT, VISITED, OP_CREATOR,
            RECENT_FAMUS, HALL_OF_FAME)
ENGINE_ENUM(MapSearch::Type, NoneType, MapName, MapCode, QuveloCode, QuveloName, CreatorUserId,
            Keyword)

namespace VezeZurozu::Net::World {

namespace {

using DATA = MapInfoRegistry::DATA;

/// Lists that one request brings.
struct Source {
    DATA list;
    QuveloServiceRequest<MapSubInfos> (*ask)();
    // The answer's counters are rough, with a ratio in place of the likes, so Take stores them
    // with SetPopular instead of SetSubInfo.
    bool isPopular = false;
};
constexpr Source sources[] = {
    {DATA::CUSTOM, [] { return Service::GetPopularCustomMap<MapSubInfos>(0); }, true},
    {DATA::FAVORITE, [] { return Service::GetFavoriteMap<MapSubInfos>(); }},
    {DATA::HOT, [] { return Service::GetHotMaps<MapSubInfos>(); }},
    {DATA::VISITED, [] { return Service::GetRecentVisitedMaps<MapSubInfos>(); }},
    {DATA::RECENT_FAMUS, [] { return Service::GetRecentFamousMaps<MapSubInfos>(); }},
    {DATA::HALL_OF_FAME, [] { return Service::GetHallOfFameMaps<MapSubInfos>(); }},
};

// Begins the keys of season lists: season 7 is kept under "kondrireward:7", and BringSeason reads
// the number back from what follows the prefix.
constexpr std::string_view season = "kondrireward:";

engine::OfUser<std::optional<MapInfoRegistry>> registry;

// The first occurrence keeps its place, so the order of the codes is the order in which they came.
void AddOnce(std::vector<std::string>& codes, const std::string& code) {
    if (std::ranges::count(codes, code) == 0) codes.push_back(code);
}

}  // namespace

// --- What went wrong -------------------------------------------------------------------------------

class MapInfoRegistry::Errors : private NetworkErrorsBase::IHandlers {
public:
    Errors() {
        using UI = NetworkErrorsBase::UI;
        table_.SetUnknownHandling("10204",
                                  {.mode = UI::Log, .text = "[Search Error] searchWord too short"});
        table_.SetUnknownHandling("10205", {.mode = UI::OK, .text = "DB Error"});
        table_.SetUnknownHandling("10031",
                                  {.mode = UI::OK,
                                   .text = "QW_Popup_ServerError_Acess",
                                   .onHandling = [](const std::string&) { Account::Reset(); }});
    }
    ~Errors() override { table_.Dispose(); }

    void Handle(const QuveloServiceRequestBase& request) {
        table_.HandleErrors(CallFailure(request), {.rpc = "MapInfoRegistry"});
    }

private:
    void OnSystemPopup(Popup popup) override {
        LobbyFeatures::Ask({.title = WorldLocalization::Get(popup.title),
                            .text = WorldLocalization::Get(popup.text),
                            .confirm = WorldLocalization::Get(popup.confirm),
                            .cancel = WorldLocalization::Get(popup.cancel)});
    }

    NetworkErrors table_{*this, nullptr, false};
};

void MapInfoRegistry::OnException(const QuveloServiceRequestBase& request) {
    Debug::LogError("[MapInfoRegistry] " + request.ErrorCode() + " " + request.ErrorMessage());
    errors_->Handle(request);
}

// --- The registry ----------------------------------------------------------------------------------

MapInfoRegistry::MapInfoRegistry()
    : renewed_(-std::numeric_limits<double>::infinity()), errors_(std::make_unique<Errors>()) {}
// Defined here, where Errors is a complete type; the unique_ptr that owns it couldn't delete it
// otherwise.
MapInfoRegistry::~MapInfoRegistry() = default;

MapInfoRegistry& MapInfoRegistry::Instance() {
    if (!*registry) registry->emplace();
    return **registry;
}
void MapInfoRegistry::Dispose() {
    registry->reset();
    Misc::ClearOfficialAccount();
}

// Never returns null, but the map may be a blank entry that nobody has described yet. Callers that
// want only described maps use GetMapInfo.
Map MapInfoRegistry::MapOf(const std::string& code) const {
    Map& map = maps_[code];
    if (!map) map = std::make_shared<MapInfo>(code);
    return map;
}

Map MapInfoRegistry::GetMapInfo(std::string_view code) const {
    auto found = maps_.find(code);
    // An entry may exist merely because a list or a counter named its code. Until it is described
    // it counts as missing, which also makes BringRecords ask for it.
    if (found != maps_.end()) return found->second->IsKnown() ? found->second : nullptr;
    // Official ones are known without a request.
    bool isOfficial = MapInfo::IsOfficialMapCode(code) && WorldContents::Find(code);
    return isOfficial ? MapOf(std::string(code)) : nullptr;
}

engine::RoutineOf<Map> MapInfoRegistry::FindMapInfo(std::string code) {
    if (!GetMapInfo(code)) co_await BringRecords({code});
    co_return GetMapInfo(code);
}

engine::RoutineOf<std::vector<WorldRoomMapInfo>> MapInfoRegistry::LoadRoomMapInfo(
    std::vector<TempDivisionInfo> rooms) {
    std::erase_if(rooms, [](const TempDivisionInfo& room) { return room.id.empty(); });
    std::ranges::stable_sort(rooms, std::greater(), &TempDivisionInfo::playerCount);
    Codes codes;
    for (const TempDivisionInfo& room : rooms) AddOnce(codes, room.mapCode);
    // False means that the request failed, which says nothing about whether the maps exist. The
    // loop below then keeps every room, some with a null map, and drops rooms of missing built
    // maps only after a successful answer.
    bool haveCome = co_await BringRecords(std::move(codes));
    std::vector<WorldRoomMapInfo> pairs;
    for (TempDivisionInfo& room : rooms) {
        Map map = GetMapInfo(room.mapCode);
        // Whoever goes to a map that is gone loses the room that he is in.
        bool isBuilt = !room.mapCode.empty() && !MapInfo::IsOfficialMapCode(room.mapCode);
        if (haveCome && isBuilt && !map) continue;
        pairs.push_back({std::move(room), std::move(map)});
    }
    co_return pairs;
}

void MapInfoRegistry::RemoveCache(const std::string& code) {
    if (MapInfo::IsOfficialMapCode(code)) return;
    // Must come before the lists are cleaned, because IsFavorite looks the code up in them;
    // afterwards the service would never be told to drop the favorite.
    if (IsFavorite(code)) std::ignore = SetFavorite(code, false);
    for (auto& [key, list] : lists_) std::erase(list.codes, code);
    // Whoever still holds the shared pointer keeps the old MapInfo. If the code turns up again, a
    // new one is made for it.
    maps_.erase(code);
    changed_.Raise();
}

Maps MapInfoRegistry::MapsOf(const Codes& codes) const {
    Maps maps;
    for (const std::string& code : codes) {
        if (Map map = GetMapInfo(code)) maps.push_back(std::move(map));
    }
    return maps;
}
Maps MapInfoRegistry::MapsOf(std::string_view key) const {
    // Looked up with find, so that reading a list that nobody has loaded doesn't create an entry.
    auto list = lists_.find(key);
    return list == lists_.end() ? Maps() : MapsOf(list->second.codes);
}
Maps MapInfoRegistry::OfficialMaps() const {
    Maps maps;
    for (const auto& map : WorldContents::GetValidMaps()) {
        if (Map known = GetMapInfo(map->mapName())) maps.push_back(std::move(known));
    }
    return maps;
}

// --- Lists -----------------------------------------------------------------------------------------

Maps MapInfoRegistry::GetData(DATA list) const {
    Maps maps = list == DATA::OFFICIAL     ? OfficialMaps()
                : list == DATA::OP_CREATOR ? MapsOf(WorldContents::operatorCreatorMapList())
                                           : MapsOf(engine::EnumName(list));
    // The other lists keep the order in which their codes are stored.
    if (list == DATA::OFFICIAL || list == DATA::RECENT_FAMUS) SortMaps(maps, MapSortType::Like);
    return maps;
}
Maps MapInfoRegistry::GetKondriRewardMaps(int32_t number) const {
    return MapsOf(std::string(season) + std::to_string(number));
}

Maps MapInfoRegistry::CustomFavoriteNPopularMaps() const {
    Maps maps;
    for (DATA list : {DATA::FAVORITE, DATA::CUSTOM}) {
        for (Map& map : GetData(list)) {
            // Comparing pointers is enough to find duplicates, since both lists take their maps
            // from maps_. Favorites come first, so a map that is in both lists stands among them.
            if (!map->IsOfficial() && std::ranges::count(maps, map) == 0) maps.push_back(map);
        }
    }
    return maps;
}

bool MapInfoRegistry::IsDataLoaded(DATA list) const {
    auto found = lists_.find(engine::EnumName(list));
    return found != lists_.end() && found->second.isLoaded;
}
void MapInfoRegistry::MakeDirty(DATA list) {
    List& dirty = lists_[engine::EnumName(list)];
    dirty.isLoaded = false;
    // Tells a load under way that its answer will be out of date. If Bring began at 3 and this
    // makes it 4, the list stays not loaded when the answer comes, and the next Load asks again.
    ++dirty.changes;
}

namespace {
engine::RoutineOf<engine::Result<>> WaitForAll(std::vector<engine::Answer<>> answers) {
    // Results are passed over, so one list that fails doesn't keep the caller from waiting for the
    // others. Success here means only that all are finished; IsDataLoaded tells which have come.
    for (engine::Answer<>& answer : answers) std::ignore = co_await answer;
    co_return engine::Nothing();
}
}  // namespace

engine::Answer<> MapInfoRegistry::LoadDatas(const std::vector<DATA>& lists) {
    std::vector<engine::Answer<>> answers;
    for (DATA list : lists) answers.push_back(Load(engine::EnumName(list)));
    return engine::Ask(WaitForAll(std::move(answers)), scope_);
}
engine::Answer<> MapInfoRegistry::LoadKondriRewardMaps(int32_t number) {
    return Load(std::string(season) + std::to_string(number));
}

engine::Answer<> MapInfoRegistry::Load(const std::string& key) {
    List& list = lists_[key];
    // Checked before isLoaded, so that callers share the answer under way instead of sending a
    // second request, even if the list was marked dirty meanwhile.
    if (list.loading && !list.loading->Ready()) return *list.loading;
    if (list.isLoaded) return engine::Result<>(engine::Nothing());
    return *(list.loading = engine::Ask(Bring(key), scope_));
}

engine::RoutineOf<engine::Result<>> MapInfoRegistry::Bring(std::string key) {
    // Read before the first wait; read later, it would hide a MakeDirty that came in between.
    int changes = lists_[key].changes;
    bool hasCome = co_await BringList(key);
    List& list = lists_[key];
    list.isLoaded = hasCome && changes == list.changes;
    changed_.Raise();
    co_return engine::Nothing();
}

engine::RoutineOf<bool> MapInfoRegistry::BringList(std::string key) {
    if (key == engine::EnumName(DATA::OFFICIAL)) co_return co_await BringOfficial();
    if (key == engine::EnumName(DATA::OP_CREATOR)) co_return co_await BringPicked();
    if (key.starts_with(season)) co_return co_await BringSeason(key);
    for (const Source& source : sources) {
        if (key == engine::EnumName(source.list))
            co_return co_await Take(key, source.ask(), {.isPopular = source.isPopular});
    }
    co_return false;
}

engine::RoutineOf<bool> MapInfoRegistry::BringSeason(std::string key) {
    auto number = engine::Text::Read<int32_t>(std::string_view(key).substr(season.size()));
    co_return co_await Take(key, Service::KondriRewardMaps<MapSubInfos>(number.value_or(0)), {});
}

engine::RoutineOf<bool> MapInfoRegistry::BringOfficial() {
    // The settings must be there first: Take uses them to tell whether an official map is known,
    // and the codes below come from them.
    if (!WorldContents::IsInitialized()) co_await WorldContents::Load();
    std::string key = engine::EnumName(DATA::OFFICIAL);
    if (!co_await Take(key, Service::GetPopularOfficialMap<MapSubInfos>(), {.isPopular = true})) {
        co_return false;
    }
    // The popular list has only rough counters and needn't name every map, so exact ones are asked
    // for all valid maps.
    Codes codes;
    for (const auto& map : WorldContents::GetValidMaps()) codes.push_back(map->mapName());
    co_return co_await BringCounters(std::move(codes));
}

engine::RoutineOf<bool> MapInfoRegistry::BringPicked() {
    Codes codes = WorldContents::operatorCreatorMapList();
    bool hasCounters = co_await BringCounters(codes);
    // Asked for even when the counters failed, so that the maps can at least be shown. The list
    // counts as loaded only when both have come.
    bool hasRecords = co_await BringRecords(codes);
    co_return hasCounters&& hasRecords;
}

engine::RoutineOf<bool> MapInfoRegistry::BringCounters(Codes codes) {
    if (codes.empty()) co_return true;
    auto answer = co_await Service::GetMapSubInfo<MapSubInfos>(codes);
    auto counters = answer.isSuccess() ? answer.Value() : nullptr;
    if (!counters) {
        OnException(answer);
        co_return false;
    }
    // Codes that the answer leaves out keep what they had; AskCounters, in contrast, sets theirs
    // to 0.
    for (const MapSubInfo& each : counters->maps) MapOf(each.mapCode)->SetSubInfo(each);
    co_return true;
}

engine::RoutineOf<bool> MapInfoRegistry::Take(std::string key, Lists request, Use use) {
    auto answer = co_await request;
    auto found = answer.isSuccess() ? answer.Value() : nullptr;
    if (!found) {
        OnException(answer);
        co_return false;
    }
    List& list = lists_[key];
    // Done only now that an answer is there, so a failed request leaves the old list standing. A
    // next page is added behind the codes of the earlier ones.
    if (!use.isNextPage) list.codes.clear();
    // A page that isn't full is the last: 37 maps for a page size of 50 end the list, while
    // exactly 50 leave it open and cost one more request.
    list.isLastPage = found->maps.size() < use.pageSize;
    Codes codes;
    for (const MapSubInfo& each : found->maps) {
        if (each.mapCode.empty()) continue;
        AddOnce(list.codes, each.mapCode);
        codes.push_back(each.mapCode);
        Map map = MapOf(each.mapCode);
        use.isPopular ? map->SetPopular(each) : map->SetSubInfo(each);
        // A new official map: the service's settings are older than its lists.
        if (map->IsOfficial() && !map->IsKnown())
            engine::Dispatcher::Start(RenewOfficial(), scope_);
    }
    bool hasRecords = co_await BringRecords(std::move(codes));
    // Whoever asks again gets what is missing.
    if (!hasRecords) list.isLastPage = false;
    co_return hasRecords;
}

engine::Routine MapInfoRegistry::RenewOfficial() {
    constexpr double pause = 301;
    // Several unknown maps in one list each start this routine; the flag lets only the first
    // through. The pause stops a circle: the reload at the end runs Take, which would start
    // another renewal if a map were still unknown. renewed_ begins at minus infinity, so the first
    // call always passes.
    if (isRenewing_ || engine::Time::Real() - renewed_ < pause) co_return;
    isRenewing_ = true;
    co_await WorldContents::Update();
    isRenewing_ = false;
    renewed_ = engine::Time::Real();
    // Without this, Load would find the list loaded and return at once.
    MakeDirty(DATA::OFFICIAL);
    std::ignore = LoadDatas({DATA::OFFICIAL});
}

engine::RoutineOf<bool> MapInfoRegistry::BringRecords(Codes codes) {
    // Only codes of built maps that aren't described yet remain. Official maps have no such
    // record, and an empty remainder counts as success without a request.
    std::erase_if(codes, [this](const std::string& code) {
        return code.empty() || MapInfo::IsOfficialMapCode(code) || GetMapInfo(code);
    });
    if (codes.empty()) co_return true;
    auto answer = co_await Service::GetCustomMapByCode<Tremlow::InspectorMapInfos>(codes);
    auto records = answer.isSuccess() ? answer.Value() : nullptr;
    if (!records) {
        OnException(answer);
        co_return false;
    }
    for (const auto& [text, profilePic] : records->infos) {
        auto json = engine::Json::Parse(text);
        // A text that can't be read costs only its own map. True at the end therefore means that
        // the service answered, not that every code now has a description.
        if (!json || !json->IsObject()) continue;
        auto record = engine::FromJson<Tremlow::InspectorMapInfo>(*json);
        if (record.fields.code.empty()) continue;
        if (record.fields.deleted) {
            RemoveCache(record.fields.code);
        } else {
            MapOf(record.fields.code)->Describe(record, profilePic);
        }
    }
    co_return true;
}

// --- Searches --------------------------------------------------------------------------------------

std::string MapSearch::Key() const {
    // The page isn't part of the key, so all pages of a search gather in one list. Sorting is part
    // of it, so the same words in another order have a list of their own.
    return engine::EnumName(sort) + ":" + engine::EnumName(type) + ":" +
           (type == Type::Keyword ? engine::Text::Join(keywords, ", ") : text);
}

engine::Answer<> MapInfoRegistry::Search(const MapSearch& search, int32_t page) {
    bool isNothing = search.type == MapSearch::Type::Keyword && search.keywords.empty();
    const List& list = lists_[search.Key()];
    bool isAll = search.type == MapSearch::Type::CreatorUserId;
    // Page 0 is asked again even after the last page was reached, which refreshes the search. A
    // creator's search isn't, since its single answer already holds everything.
    if (isNothing || (list.isLastPage && (page != 0 || isAll))) {
        return engine::Result<>(engine::Nothing());
    }
    return engine::Ask(SearchPage(search, page), scope_);
}

engine::RoutineOf<engine::Result<>> MapInfoRegistry::SearchPage(MapSearch search, int32_t page) {
    constexpr int32_t pageSize = 50;
    bool isAll = search.type == MapSearch::Type::CreatorUserId;
    // The service knows what a first page is.
    int32_t limit = page == 0 ? 0 : pageSize;
    Debug::Log("[Search Map] : " + search.Key());
    auto request =
        search.type == MapSearch::Type::Keyword
            ? Service::SearchMap<MapSubInfos>(int32_t(search.sort), search.keywords, page, pageSize)
            : Service::SearchMap<MapSubInfos>(int32_t(search.sort), int32_t(search.type),
                                              search.text, page, limit);
    // All of a creator's maps come at once.
    size_t full = isAll ? std::numeric_limits<size_t>::max() : size_t(pageSize);
    bool hasCome =
        co_await Take(search.Key(), request, {.isNextPage = page != 0, .pageSize = full});
    // Unlike Bring, this passes the failure on to the caller. It is also reached when the codes
    // have come but their records haven't.
    if (!hasCome) co_return engine::Error{"no answer"};
    co_return engine::Nothing();
}

Maps MapInfoRegistry::GetSearchResult(const MapSearch& search) const {
    Maps maps = MapsOf(search.Key());
    if (search.type != MapSearch::Type::Keyword) return maps;
    // The official maps are matched here by the keywords in their descriptions; one equal keyword
    // is enough. They are added behind the service's results, so the whole is sorted again below.
    for (const Map& map : GetData(DATA::OFFICIAL)) {
        bool fits = std::ranges::any_of(search.keywords, [&map](const std::string& keyword) {
            return std::ranges::count(map->About().keywords, keyword) > 0;
        });
        if (fits) maps.push_back(map);
    }
    SortMaps(maps, search.sort);
    return maps;
}

// --- Counters and votes ----------------------------------------------------------------------------

void MapInfoRegistry::ReserveMapSubInfo(const Map& map) {
    reserved_.push_back(map);
    // The first map of a frame starts the request, and those that follow only join the queue.
    if (reserved_.size() == 1) engine::Dispatcher::Start(AskCounters(), scope_);
}

engine::Routine MapInfoRegistry::AskCounters() {
    co_await engine::EndOfFrame{};
    // Empties the queue before the request goes out. Maps reserved while it is under way then
    // start a new one; if the old ones stayed, the size would never be 1 again.
    Maps waiting = std::exchange(reserved_, {});
    Codes codes;
    // After RemoveCache an old and a new MapInfo may share a code. It is sent once, but both get
    // the answer below.
    for (const Map& map : waiting) AddOnce(codes, map->MapCode);
    auto answer = co_await Service::GetMapSubInfo<MapSubInfos>(codes);
    auto counters = answer.isSuccess() ? answer.Value() : nullptr;
    if (!counters) OnException(answer);
    for (const Map& map : waiting) {
        if (!counters) {
            // Without this the map's AskAgain would stay under way and never let it ask again. On
            // success SetSubInfo does the same.
            map->counters_.End(false);
            continue;
        }
        auto own = std::ranges::find(counters->maps, map->MapCode, &MapSubInfo::mapCode);
        // One that isn't there has neither visitors nor votes yet.
        map->SetSubInfo(own == counters->maps.end() ? MapSubInfo{.mapCode = map->MapCode} : *own);
    }
}

void MapInfoRegistry::AskVote(const Map& map) { engine::Dispatcher::Start(Vote(map), scope_); }

engine::Routine MapInfoRegistry::Vote(Map map) {
    auto answer = co_await Service::GetMapLike<MapLike>(map->MapCode);
    auto vote = answer.isSuccess() ? answer.Value() : nullptr;
    // Called for both outcomes and before the early return, so that a failed request can be
    // repeated after its pause.
    map->votes_.End(vote != nullptr);
    if (!vote) co_return OnException(answer);
    // The user may have voted while this was under way; that choice is newer than the answer and
    // stays.
    if (!map->vote_) map->vote_ = vote->Type;
    changed_.Raise();
}

// --- The user --------------------------------------------------------------------------------------

engine::RoutineOf<engine::Result<>> MapInfoRegistry::Finish(QuveloServiceRequest<> request,
                                                            std::function<void()> done) {
    auto answer = co_await request;
    if (!answer.isSuccess()) {
        OnException(answer);
        co_return engine::Error{answer.ErrorCode()};
    }
    // Runs only after the service has agreed, so a refused change leaves the local state
    // untouched. The signal follows it, so listeners already see the new state.
    done();
    changed_.Raise();
    co_return engine::Nothing();
}
engine::Answer<> MapInfoRegistry::Send(QuveloServiceRequest<> request, std::function<void()> done) {
    return engine::Ask(Finish(std::move(request), std::move(done)), scope_);
}

bool MapInfoRegistry::IsFavorite(std::string_view code) const {
    auto list = lists_.find(engine::EnumName(DATA::FAVORITE));
    return list != lists_.end() && std::ranges::count(list->second.codes, code) > 0;
}

engine::Answer<> MapInfoRegistry::SetFavorite(const std::string& code, bool isFavorite,
                                              std::function<void()> customToast) {
    List& list = lists_[engine::EnumName(DATA::FAVORITE)];
    // The list on its way tells how many there are, and would undo the choice.
    if (list.loading && !list.loading->Ready()) {
        return engine::Ask(
            SetFavoriteAfter(*list.loading, code, isFavorite, std::move(customToast)), scope_);
    }
    // The callbacks below keep this reference until the service has answered, so the favorites'
    // entry in lists_ must not be removed in the meantime.
    Codes& codes = list.codes;
    if (!isFavorite) {
        return Send(Service::UnregisterFavoriteMap(code),
                    [&codes, code] { std::erase(codes, code); });
    }
    if (IsFavorite(code)) return engine::Result<>(engine::Nothing());
    // A full list is refused here without a request. Removals and maps that are already favorites
    // have returned above, so they work at the limit too.
    if (codes.size() >= MAX_FAVORITE) {
        if (customToast) {
            customToast();
        } else {
            Toast::Show(Toast::Type::Warning, Localization::Get("QW_Lobby_Favorite_Alert"));
        }
        return engine::Result<>(engine::Error{TooManyFavorites});
    }
    return Send(Service::RegisterFavoriteMap(code), [&codes, code] {
        // Checked again because the code may have been added while the request was under way. The
        // newest favorite goes to the front.
        if (std::ranges::count(codes, code) == 0) codes.insert(codes.begin(), code);
    });
}

engine::RoutineOf<engine::Result<>> MapInfoRegistry::SetFavoriteAfter(
    engine::Answer<> list, std::string code, bool isFavorite, std::function<void()> customToast) {
    std::ignore = co_await list;
    // Starts over instead of going on, because the list that has just come may already hold the
    // code or be full. If another load has begun by then, it waits for that one too.
    engine::Answer<> set = SetFavorite(code, isFavorite, std::move(customToast));
    co_return co_await set;
}

engine::Answer<> MapInfoRegistry::SetLike(const Map& map, MapLike::LikeTypes vote) {
    return Send(Service::VoteMapLike(map->MapCode, int32_t(vote)),
                [map, vote] { map->SetLikeType(vote); });
}

}  // namespace VezeZurozu::Net::World
