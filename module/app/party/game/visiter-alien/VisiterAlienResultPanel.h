#pragma once

#include <vector>

#include "module/app/party/game/ResultCard.h"

namespace QuveloParty {

/// How many somebody has counted.
class VisiterAlienResultPlayer : public ResultCard {
public:
    engine::Ref<engine::Label> countText;

    void SetCount(int count) const;
    void Clear() override;
};

/// What everybody has counted, below how many there were.
class VisiterAlienResultPanel : public engine::Component {
public:
    /// "?" at first.
    engine::Ref<engine::Label> txtCount;
    engine::Ref<engine::GridLayout> gridLayout;
    /// By slot.
    std::vector<engine::Ref<VisiterAlienResultPlayer>> resultPlayers;

    void Open();
    void SetResultCount(int count) const;
    VisiterAlienResultPlayer& Card(int slot) const { return *resultPlayers.at(size_t(slot)); }
};

}  // namespace QuveloParty
