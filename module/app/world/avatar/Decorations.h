#pragma once

#include <map>
#include <string>
#include <vector>

#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// What players try on in the room, and what of it is theirs by now.
class Decorations : public PlayerFeature {
public:
    /// In one category of clothes.
    struct Decoration {
        QuveloPropertyFlag category{};
        /// Content ids; "" for none.
        std::string item;
        double itemTime = 0;
        std::string freeze;
        double freezeTime = 0;
    };
    /// At most one for each category.
    const std::vector<Decoration>& Of(const std::string& user) { return worn_[user]; }
    /// Shoes that aren't bought: with them on nobody gets on a vehicle.
    bool TriesShoes(const std::string& user);

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnAvatar(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    void OnSet(const std::string& user, const qwpb::Decoration& told,
               World::DecorationChange change);

    std::map<std::string, std::vector<Decoration>, std::less<>> worn_;
};

}  // namespace QuveloWorld
