#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "module/app/master-data/Items.h"
#include "module/app/world-protocol/ActionEffect.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Which items are at work on whom. Each device switches the user's own ones and tells the room.
class Items : public PlayerFeature, public IItems {
public:
    std::vector<ActivatedItem> GetActivatedList(std::string_view user) const override;
    bool Has(std::string_view user, ITEM_TYPE type) const override;
    engine::Event<const std::string&>& OnChanged() override { return changed_; }
    engine::Answer<> UseItem(const std::string& key, const std::string& target = {}) override;
    void DeactivateItem(const std::string& key) override { End(key, false); }

    /// Asks before, and says what is over.
    void OnClickActivatedItem(const std::string& key);
    /// One that lies in the world, without the server; "": with the item's own motion. False while another one waits for
    /// its motion.
    bool TryActivateItem(const std::string& key, const std::string& animation = {},
                         float animationLength = 0);
    /// The others see it, too.
    void SendEffect(const ActionEffect& effect) const;

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;
    void OnFrame() override;

private:
    using Row = std::shared_ptr<const MasterData::ItemRow>;
    struct Active {
        Row row;
        ITEM_TYPE type;
        double since;
        double until;
    };
    using List = std::vector<Active>;

    // --- Before the server is asked

    bool MayUse(const MasterData::ItemRow& row, ITEM_TYPE type, const std::string& target) const;
    bool HasRoomAbove(const MasterData::ItemRow& row, ITEM_TYPE type) const;
    engine::Routine Use(Row row, std::string target, engine::Promise<> used);
    /// A double tap uses one.
    engine::Routine UseOne(Row row, std::string target, engine::Promise<> used);
    void OnUsed(const Row& row, const std::string& target, const engine::Promise<>& used);
    engine::Routine AskToEnd(Row row);

    // --- On the user

    engine::Routine BeginAfterMotion(Row row, std::string target, std::string animation,
                                     float length);
    void Activate(const Row& row, const std::string& target);
    void End(const std::string& key, bool isTold);
    void Tell(const std::string& key, const std::string& target, bool isActive) const;

    // --- On anybody

    void Switch(const std::string& user, const std::string& key, bool isActive);
    void Add(const std::string& user, const Row& row, double seconds);
    void Remove(const std::string& user, const std::string& key);

    std::map<std::string, List, std::less<>> active_;
    engine::Event<const std::string&> changed_;
    engine::RoutineHandle waiting_;
};

}  // namespace QuveloWorld
