#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace VezeZurozu::Net::World {

/// What the user last looked for among the rooms. Reading and writing put right what doesn't exist any more.
struct RoomSearchFilter {
    bool IsOfficial = true;
    bool IsRecently = false;
    std::vector<std::string> MapCodes;
    /// 0 is every subject, the others stand behind it.
    int32_t SubjectIndex = 0;
    /// Among the capacities of the map, if it is a single one, else of all maps; −1 when there are none.
    int32_t MaxUserIndex = 0;
    /// 1 without spectators, 2 with them.
    int32_t ObservationIndex = 2;
    std::vector<int32_t> KeywordIndex;

    static bool HasSaved();
    static RoomSearchFilter Get();
    static void Save(RoomSearchFilter filter);
    static void Clear();

    /// "" unless there is exactly one.
    static std::string GetRoomCapacityMapCode(const std::vector<std::string>& mapCodes);
    void ForceValidate();
};

/// How the user last made a room.
struct RoomCreateSetting {
    static constexpr int32_t DISALLOW_OBSERVER = 1;
    static constexpr int32_t ALLOW_OBSERVER = 2;
    /// Keys of the texts, by the index.
    static constexpr const char* OBSERVATION_MENU[] = {
        "QW_Popup_CreateRoom_Observation_Choice", "QW_Popup_CreateRoom_Observation_Disallowance",
        "QW_Popup_CreateRoom_Observation_Permit"};

    bool IsOfficial = true;
    std::string MapCode;
    int32_t SubjectIndex = 0;
    /// Among the map's capacities; −1 when there are none.
    int32_t MaxUserIndex = 0;
    int32_t ObservationIndex = 0;
    std::vector<int32_t> KeywordIndex{0};

    static bool HasSaved();
    static RoomCreateSetting Get();
    static void Save(RoomCreateSetting setting);
    /// Only whether others may watch stays as it was chosen.
    static void Clear();

    /// What to choose for another map: the same capacity if it has that.
    static int32_t GetNewMaxUserIndex(std::string_view mapCode);
    void ForceValidate();
};

}  // namespace VezeZurozu::Net::World
