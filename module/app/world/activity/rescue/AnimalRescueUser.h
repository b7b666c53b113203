#pragma once

#include <map>
#include <string>
#include <string_view>

#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/item/Balance.h"

namespace QuveloWorld {

/// How far the user has come on the rescue's courses, and which animals are saved, as the server has told it last. Areas
/// have the keys "Area_1", "Area_2" and so on.
class AnimalRescueUser {
public:
    static constexpr std::string_view Currency = "rescue_coin";
    using ClearInfo = qwpb::AnimalRescueClearInfo;
    using PetInfo = qwpb::AnimalRescuePetInfo;

    static int64_t Coins() { return Balance::Of(Currency); }

    void Set(const qwpb::ResGetAnimalRescueUserInfo& told);
    void AddClearInfo(const ClearInfo& info) { areas_[info.area()] = info; }
    void AddAnimalInfo(const PetInfo& info) { animals_[info.id()] = info; }
    /// Null for what the user hasn't got.
    const ClearInfo* GetClearInfo(std::string_view area) const;
    const PetInfo* GetAnimalInfo(std::string_view id) const;

    // --- Areas

    /// "" for a key without a number.
    static std::string GetBeforeAreaKey(std::string_view area) { return Neighbour(area, -1); }
    static std::string GetNextAreaKey(std::string_view area) { return Neighbour(area, 1); }
    static std::string GetAreaName(std::string_view area);
    /// It opens once the former one was cleared, when the user has opened its lock here, or was in it before.
    bool IsLockedArea(std::string_view area) const;
    bool CanUnlockArea(std::string_view area) const;
    /// On this device.
    static void SetUnlockArea(std::string_view area);

    /// Something waits for who has cleared an area often enough.
    bool HasAchievementReward() const;

private:
    static std::string Neighbour(std::string_view area, int steps);

    std::map<std::string, ClearInfo, std::less<>> areas_;
    std::map<std::string, PetInfo, std::less<>> animals_;
};

}  // namespace QuveloWorld
