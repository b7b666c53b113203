/*
 * Keeps the service's latest maps, banners and settings in one shared, constant document and
 * answers questions from it. A fetched or kept text passes through Take, which builds a new
 * document, indexes it with Sort and then swaps it in. Lookups hand out pointers that share
 * ownership of the whole document, so earlier results survive a swap. Load chooses between the
 * kept text and the service; Update asks the service and notes the time. Before anything is
 * loaded, lookups see an empty document and give null or a fallback.
 */
#include "module/app/master-data/WorldContents.h"

#include <algorithm>
#include <array>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/CacheableTextDownloadHandler.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO/wardrobe/AssetPrepareRequests.h"
#include "module/app/world-network/lobby/WorldConnector.h"

using VezeZurozu::Net::WorldContent;
using VezeZurozu::Net::WorldContentBanner;
using VezeZurozu::Net::WorldContentMap;
using VezeZurozu::Net::WorldContentSetting;

namespace {

/// How many may be in a room: the setting for all maps, and what the names of those for certain maps begin with.
struct Capacity {
    std::string_view forAll;
    std::string_view forMaps;
};
// The order must match CapacityKind, whose values index this array and Document::ofMaps.
constexpr std::array capacities = {
    Capacity{"roomCapacityOptions", "customRoomCapacityOptions:"},
    Capacity{"defaultRoomCapacity", "customDefaultRoomCapacity:"},
    Capacity{"warningRoomCapacity", "customWarningRoomCapacity:"},
};
enum CapacityKind : uint8_t { Options, Default, Warning };

/// As the service writes it, with ways to find things.
struct Document {
    std::vector<WorldContentMap> background;
    std::vector<WorldContentBanner> banner;
    std::vector<WorldContentSetting> settings;

    template <typename T>
    using Index = std::map<std::string_view, const T*>;
    // Keys are views into the records' own strings and values point at the records. Once Sort has
    // run, the lists may not change and the Document may not be copied.
    Index<WorldContentMap> active;
    Index<WorldContentMap> hidden;
    Index<WorldContentSetting> byName;
    // The keys are strings of their own, since the codes are cut out of a setting's name and
    // trimmed. std::less<> still allows a search by string_view.
    std::array<std::map<std::string, const WorldContentSetting*, std::less<>>, capacities.size()>
        ofMaps;

    void Sort();
    void TakeCapacity(const WorldContentSetting& setting);
};

}  // namespace

ENGINE_RECORD(WorldContent, displayName, id, description, dates, resourceIDs, media, mediaType,
              value, flag, keywords, mediaListData, disable, feedMapId)
ENGINE_DERIVED(WorldContentMap, WorldContent)
ENGINE_DERIVED(WorldContentBanner, WorldContent)
ENGINE_DERIVED(WorldContentSetting, WorldContent)
ENGINE_ENUM(WorldContent::Flag, NONE, NEW, EVENT)
ENGINE_RECORD(Document, background, banner, settings)

namespace VezeZurozu::Net {

// --- Records ---------------------------------------------------------------------------------------

bool WorldContent::Is(Flag mark) const { return flag == engine::EnumName(mark); }

const std::string& WorldContent::At(const std::vector<std::string>& list, size_t place) {
    static const std::string none;
    return place < list.size() ? list[place] : none;
}

std::vector<std::string> WorldContentMap::screenshotImages() const {
    // The first picture is the wide thumbnail: "wide", "a", "b" gives "a", "b". Without the check,
    // an empty list would start past its end.
    return {media.begin() + (media.empty() ? 0 : 1), media.end()};
}

const std::string& WorldContentSetting::gradedValue() const {
    // Grade S takes place 0, and a grade whose number is two lower takes place 2. A number above S
    // would wrap to a huge place, which At answers with "".
    return At(resourceIDs, size_t(QuveloSystemGrade::S) - size_t(QuveloSystemInfo::Grade()));
}
int32_t WorldContentSetting::gradedRoomCapacity() const {
    return engine::Text::Read<int32_t>(gradedValue()).value_or(0);
}

}  // namespace VezeZurozu::Net

void Document::TakeCapacity(const WorldContentSetting& setting) {
    for (size_t kind = 0; kind < capacities.size(); ++kind) {
        std::string_view prefix = capacities[kind].forMaps;
        if (!setting.displayName.starts_with(prefix)) continue;
        // "customRoomCapacityOptions: map/Park , map/Beach" leaves " map/Park , map/Beach"; after
        // splitting and trimming, both codes lead to this setting.
        std::string codes = engine::Text::Replace(setting.displayName, prefix, "");
        for (const std::string& code : engine::Text::Split(codes, ',')) {
            // Assignment lets a later setting for the same map win, unlike emplace in Sort, which
            // keeps the first.
            ofMaps[kind][engine::Text::Trim(code)] = &setting;
        }
    }
}

void Document::Sort() {
    for (const WorldContentMap& map : background) {
        (map.disable ? hidden : active).emplace(map.mapName(), &map);
    }
    for (const WorldContentSetting& setting : settings) {
        byName.emplace(setting.displayName, &setting);
        TakeCapacity(setting);
    }
}

namespace VezeZurozu::Net {

namespace {

// `updated` starts at -60 because taking a kept text doesn't set it, and such a text must count as
// older than a minute: at clock 5 its age comes out as 65 seconds.
struct State {
    std::shared_ptr<const Document> document = std::make_shared<const Document>();
    bool isInitialized = false;
    /// When the service gave it.
    double updated = -60;
};
engine::Global<State> state;

/// Part of the document, which it keeps alive.
template <typename T>
std::shared_ptr<const T> Held(const T* part) {
    // The aliasing constructor shares ownership of the document but points at the part. The part
    // has to belong to the current document, or the wrong one would be kept alive.
    return part ? std::shared_ptr<const T>(state->document, part) : nullptr;
}
template <typename T>
std::shared_ptr<const T> FindIn(const std::map<std::string_view, const T*>& index,
                                std::string_view key) {
    auto found = index.find(key);
    return found == index.end() ? nullptr : Held(found->second);
}

std::string ContentsURL() {
    // Also the key of the kept text, so another language or version has its own.
    return QuveloService::hosts().API + "/world/contents?platform=" + QuveloService::Platform() +
           "&version=" + QuveloService::Version() +
           "&language=" + engine::EnumName(QuveloRuntimeSettings::Active().DefaultLanguage()) +
           "&link=true";
}

/// Takes what can be read; anything else is forgotten, lest the service says that it is still right.
bool Take(const engine::Json& json, const std::string& url) {
    // One of the two lists is enough. Emptying the kept text and its tag makes the next request
    // ask for the content in full.
    if (!json["background"].IsList() && !json["settings"].IsList()) {
        CacheableTextDownloadHandler::SaveCache(url, "", "");
        return false;
    }
    auto document = std::make_shared<Document>(engine::FromJson<Document>(json));
    // Runs once the document is in its final place, since the indexes point into it, and before it
    // is shared as constant.
    document->Sort();
    state->document = std::move(document);
    state->isInitialized = true;
    return true;
}

bool TakeKept() {
    std::string url = ContentsURL();
    std::string text = CacheableTextDownloadHandler::LoadCache(url);
    if (text.empty()) return false;
    auto json = engine::Json::Parse(text);
    // Text that doesn't parse goes on as an empty Json, so that Take refuses it and clears it from
    // the cache.
    return Take(json ? *json : engine::Json(), url);
}

engine::Routine UpdateBehind() { co_await WorldContents::Update(); }

std::shared_ptr<const WorldContentSetting> CapacityOf(CapacityKind kind, std::string_view mapCode) {
    const auto& ofMaps = state->document->ofMaps[kind];
    auto found = ofMaps.find(mapCode);
    // Each kind falls back by itself: a map with its own warning still has the default of all
    // maps. An empty code goes straight to the common setting.
    if (!mapCode.empty() && found != ofMaps.end()) return Held(found->second);
    return WorldContents::FindSetting(capacities[kind].forAll);
}

}  // namespace

// --- Loading ---------------------------------------------------------------------------------------

engine::Routine WorldContents::Load(bool update) {
    constexpr double freshSeconds = 60;
    // Without `update`, a loaded document up to a minute old is enough, and an older one leads to
    // Update below. In the other cases the kept text is tried first, and the service is awaited if
    // there is none.
    if (state->isInitialized && !update) {
        if (engine::Time::Real() - state->updated <= freshSeconds) co_return;
    } else if (TakeKept()) {
        if (update) engine::Dispatcher::Start(UpdateBehind());
        co_return;
    }
    co_await Update();
}

engine::RoutineOf<bool> WorldContents::Update() {
    if (QuveloService::hosts().API.empty()) co_return false;
    // Built once before the wait, so that a bad answer clears the entry that was asked for, even
    // if the language changes meanwhile.
    std::string url = ContentsURL();
    auto answer = co_await Quvelo::Services::Fetch(url, true);
    std::string error = answer.ErrorMessage();
    if (error.empty() && !Take(answer.Json(), url)) error = "unreadable";
    if (!error.empty()) {
        Debug::LogWarning("WorldContents: failed to load contents - " + error + ", " + url);
        co_return false;
    }
    // Set on success alone, so a failed request doesn't make old data count as fresh.
    state->updated = engine::Time::Real();
    co_return true;
}

bool WorldContents::IsInitialized() { return state->isInitialized; }
// Results handed out earlier keep their document. The text on the device stays, so the next Load
// can start from it.
void WorldContents::Dispose() { *state = State(); }

// --- Maps ------------------------------------------------------------------------------------------

std::vector<WorldContents::Map> WorldContents::GetValidMaps() {
    std::vector<Map> maps;
    for (const WorldContentMap& map : state->document->background) {
        if (!map.disable && !World::Connector::IsAllMaps(map.mapName())) maps.push_back(Held(&map));
    }
    return maps;
}
WorldContents::Map WorldContents::Find(std::string_view mapCode) {
    return FindIn(state->document->active, mapCode);
}
WorldContents::Map WorldContents::FindAny(std::string_view mapCode) {
    Map map = Find(mapCode);
    return map ? map : FindIn(state->document->hidden, mapCode);
}
std::string WorldContents::GetFeedMapCode(std::string_view mapCode) {
    Map map = FindAny(mapCode);
    // A visible map keeps its own id. A hidden one is redirected by one step through Find, so the
    // map that replaces it must be visible, else the result is "". With map/Older leading to
    // map/Beach, the id of map/Beach is given.
    if (map && map->disable && !map->feedMapId.empty()) map = Find(map->feedMapId);
    return map ? map->id : "";
}

std::vector<std::string> WorldContents::recommendedMaps() {
    std::vector<std::string> codes;
    Setting list = FindSetting("recommendList");
    if (!list) return codes;
    // Two steps: the list names other settings, and the first resource of each is a map's code.
    // Names without a setting or a code are skipped.
    for (const std::string& name : list->resourceIDs) {
        Setting map = FindSetting(name);
        if (map && !map->resourceIDs.empty()) codes.push_back(map->resourceIDs[0]);
    }
    return codes;
}
std::vector<std::string> WorldContents::operatorCreatorMapList() {
    Setting setting = FindSetting("opCreatorMap");
    std::vector<std::string> codes = setting ? setting->dates : std::vector<std::string>();
    // A visible official map isn't listed here as well. The code of a hidden one stays, as Find
    // doesn't see it.
    std::erase_if(codes, [](const std::string& code) { return Find(code) != nullptr; });
    return codes;
}
std::string WorldContents::operatorCreatorMapTitle() {
    Setting setting = FindSetting("opCreatorMap");
    return setting ? setting->description : "";
}

// --- Capacities ------------------------------------------------------------------------------------

std::vector<int32_t> WorldContents::GetRoomCapacityOptions(std::string_view mapCode) {
    std::vector<int32_t> options;
    Setting setting = CapacityOf(Options, mapCode);
    if (!setting) return options;
    for (const std::string& text : setting->resourceIDs) {
        // Text that is no number becomes 0 rather than being left out, so places still match the
        // service's list: "5", "10", "x" gives 5, 10, 0.
        options.push_back(engine::Text::Read<int32_t>(text).value_or(0));
    }
    return options;
}
int32_t WorldContents::GetRoomCapacityOptionIndex(int32_t capacity, std::string_view mapCode) {
    auto options = GetRoomCapacityOptions(mapCode);
    auto found = std::ranges::find(options, capacity);
    return found == options.end() ? -1 : int32_t(found - options.begin());
}
int32_t WorldContents::GetRoomCapacityOptionAt(int32_t index, std::string_view mapCode) {
    auto options = GetRoomCapacityOptions(mapCode);
    return index >= 0 && size_t(index) < options.size() ? options[size_t(index)] : 0;
}
int32_t WorldContents::GetDefaultRoomCapacity(std::string_view mapCode) {
    // A map's own setting without a value for this phone's grade gives 0; it doesn't fall back to
    // the setting for all maps.
    Setting setting = CapacityOf(Default, mapCode);
    return setting ? setting->gradedRoomCapacity() : 0;
}
int32_t WorldContents::GetWarningRoomCapacity(std::string_view mapCode) {
    Setting setting = CapacityOf(Warning, mapCode);
    return setting ? setting->gradedRoomCapacity() : 0;
}

// --- Other settings --------------------------------------------------------------------------------

WorldContents::Banner WorldContents::FindBanner(std::string_view key) {
    const auto& banners = state->document->banner;
    auto found = std::ranges::find(banners, key, &WorldContentBanner::displayName);
    return found == banners.end() ? nullptr : Held(&*found);
}
WorldContents::Setting WorldContents::FindSetting(std::string_view key) {
    return FindIn(state->document->byName, key);
}
bool WorldContents::showTovira() {
    Setting setting = FindSetting("tovira");
    // The setting's presence isn't enough; its flag has to be exactly "NEW".
    return setting && setting->Is(WorldContent::Flag::NEW);
}
Quvelo::TextureQuality WorldContents::textureQuality() {
    using Quality = Quvelo::TextureQuality;
    Setting setting = FindSetting("quveloQuality");
    std::string name = setting ? engine::Text::Lower(setting->gradedValue()) : "";
    for (auto [known, quality] : {std::pair("best", Quality::Best),
                                  {"normal", Quality::Normal},
                                  {"veryfast", Quality::VeryFast}}) {
        if (name == known) return quality;
    }
    // Also the answer when the setting is absent or has no value for this grade.
    return Quality::Fast;
}
bool WorldContents::useBodyMaskTexture() {
    Setting setting = FindSetting("quveloQuality");
    return setting && setting->mediaType;
}

}  // namespace VezeZurozu::Net
