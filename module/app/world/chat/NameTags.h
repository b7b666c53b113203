#pragma once

#include <map>
#include <string>

#include "engine/scene/Template.h"
#include "module/app/room-common/OverHeads.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Names of all who play. Who only watches has none.
class NameTags : public PlayerFeature {
public:
    void Init() override;
    void Begin() override { Apply(); }
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

    /// Null for one who has none.
    NameTag* Get(const std::string& user) const;
    /// Of a round; until the ranks are reset a new tag has it, too.
    void SetRank(const std::string& user, int place);
    void ResetRanks();

private:
    void Apply() const;
    void HideOwnFromSelfie() const;

    /// Held: somebody comes all the time.
    engine::Shared<engine::Template> original_;
    std::map<std::string, engine::Ref<NameTag>> tags_;
    std::map<std::string, int> ranks_;
};

}  // namespace QuveloWorld
