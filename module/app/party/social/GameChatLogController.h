#pragma once

#include "module/app/party/hub/PartyFeature.h"

namespace QuveloParty {

/// Writes into the party's log who comes and goes, and how the games go on. What is said stands there too.
class GameChatLogController : public PartyFeature {
public:
    void Init() override;

private:
    void AddNotice(const std::string& text) const;
    void AddPassage(const std::string& key, const std::string& user) const;
    engine::Routine AddRoundMessage(int round, bool isFinal);

    int round_ = 0;
};

}  // namespace QuveloParty
