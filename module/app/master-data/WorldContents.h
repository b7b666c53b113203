#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"

namespace Quvelo {
enum class TextureQuality : int32_t;
}

namespace VezeZurozu::Net {

/// A record of the service for several kinds of things; each kind has its own names for the fields.
struct WorldContent {
    enum class Flag : int32_t { NONE, NEW, EVENT };

    std::string displayName;
    std::string id;
    std::string description;
    std::vector<std::string> dates;
    std::vector<std::string> resourceIDs;
    std::vector<std::string> media;
    bool mediaType = false;
    float value = 0;
    std::string flag;
    std::vector<std::string> keywords;
    std::vector<std::string> mediaListData;
    bool disable = false;
    std::string feedMapId;

    bool Is(Flag mark) const;

protected:
    /// "" outside.
    static const std::string& At(const std::vector<std::string>& list, size_t place);
};

/// An official map.
struct WorldContentMap : WorldContent {
    /// Its code.
    const std::string& mapName() const { return At(resourceIDs, 0); }
    const std::string& thumbnailWideImage() const { return At(media, 0); }
    std::vector<std::string> screenshotImages() const;
    /// "yyyy.MM.dd", both.
    const std::string& creationDate() const { return At(dates, 0); }
    const std::string& updateDate() const { return At(dates, 1); }
};

/// Pictures or a video that maps show.
struct WorldContentBanner : WorldContent {
    const std::vector<std::string>& videos() const { return mediaListData; }
    bool isVideo() const { return !mediaType; }
    /// Seconds between pictures.
    float bannerRollingInterval() const { return value; }
};

struct WorldContentSetting : WorldContent {
    /// The first is for the strongest phones; 0 when there is none for this one.
    int32_t gradedRoomCapacity() const;
    /// The same value as it is written.
    const std::string& gradedValue() const;
    const std::vector<std::string>& imageUrls() const { return media; }
};

/// What the service sets for all worlds: official maps, banners, and settings by name. A new answer takes the former
/// one's place as a whole; what was handed out lives on. Empty until something was loaded.
class WorldContents {
public:
    using Map = std::shared_ptr<const WorldContentMap>;
    using Banner = std::shared_ptr<const WorldContentBanner>;
    using Setting = std::shared_ptr<const WorldContentSetting>;

    /// Ends when there is something to go by, if it can be had at all: first what this device keeps, and the service's
    /// answer once that is a minute old. With `update` the service is asked in any case, behind what is kept.
    static engine::Routine Load(bool update = false);
    /// Asks the service. False when it can't be had or read; then all stays as it was.
    static engine::RoutineOf<bool> Update();
    static bool IsInitialized();
    static void Dispose();

    // --- Maps

    /// Those that can be entered.
    static std::vector<Map> GetValidMaps();
    /// Null for others.
    static Map Find(std::string_view mapCode);
    /// Also one that no list shows: portals may lead there.
    static Map FindAny(std::string_view mapCode);
    /// By which posts name an official map, also a hidden one; that may have another map stand for it.
    static std::string GetFeedMapCode(std::string_view mapCode);
    static std::vector<std::string> recommendedMaps();
    /// Codes of maps by users that the operators have picked, and what stands above them.
    static std::vector<std::string> operatorCreatorMapList();
    static std::string operatorCreatorMapTitle();

    // --- How many may be in a room. Maps without values of their own, and "", have those of all maps

    static std::vector<int32_t> GetRoomCapacityOptions(std::string_view mapCode = {});
    /// −1 for a number that isn't offered.
    static int32_t GetRoomCapacityOptionIndex(int32_t capacity, std::string_view mapCode = {});
    /// 0 outside.
    static int32_t GetRoomCapacityOptionAt(int32_t index, std::string_view mapCode = {});
    static int32_t GetDefaultRoomCapacity(std::string_view mapCode = {});
    static int32_t GetWarningRoomCapacity(std::string_view mapCode = {});

    // --- Other settings

    static Banner FindBanner(std::string_view key);
    static Setting FindSetting(std::string_view key);
    /// Whether the chat-bot can be called.
    static bool showTovira();
    static Quvelo::TextureQuality textureQuality();
    static bool useBodyMaskTexture();
};

}  // namespace VezeZurozu::Net
