#pragma once

#include <optional>
#include <string>

#include "module/app/room-common/OneCall.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/activity/treasure/WorldTreasurePopup.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Now and then treasure chests turn up in the room. What is in one is for whoever taps it first.
class Treasure : public WorldFeature {
public:
    /// Chests lie about, and how many.
    engine::Shared<BoolVariable> isTreasureSpawn;
    engine::Shared<StringVariable> treasureCount;

    /// What was in a chest, for whoever shows it.
    static constexpr Reward::Texts texts{.coin = "QW_Sc_GetCoin",
                                         .vokk = "COMMON_GET_VOKK",
                                         .item = "QW_Sc_GetItem",
                                         .content = "QW_Sc_GetCItem"};
    /// What this map calls its chests.
    static std::string treasureBoxName();
    /// The room's log tells who has found what.
    static void AddToLog(const std::string& user, const std::string& item, int64_t count);

    void OnClickTreasure(int index);

    void Init() override;
    void Term() override { EndSpawn(); }
    void OnMapLoaded() override;
    void OnRoomReentered() override { Spawn(); }

private:
    void OnDigTreasure(const std::string& user, int index, const qwpb::StackableItem& item);
    void Spawn();
    void PlaceBoxes() const;
    /// When nothing is in its way.
    engine::Routine Announce(std::string text);
    engine::Routine TimeoutTreasure(double remaining);
    void EndSpawn();
    /// The user's, once for each chest.
    void Take(const Reward& found);

    /// Those that nobody has found yet, as the server has told.
    qwcommonpb::TreasureBoxes boxes_;
    bool hasMap_ = false;
    /// When those are gone of which the user has heard.
    double announced_ = 0;
    OneCall digging_;
    /// What the room has said while the answer was still awaited, which also knows the new total.
    std::optional<Reward> found_;
    /// The chest whose answer was lost; -1: none.
    int doubtful_ = -1;
    engine::RoutineHandle announcement_;
    engine::RoutineHandle timeout_;
    engine::Ref<WorldTreasurePopup> popup_;
};

}  // namespace QuveloWorld
