#pragma once

#include "module/app/world/people/PeerQuestion.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Names that people in a room give each other: one proposes, the other agrees, and the whole room reads it.
class Nicknames : public WorldFeature {
public:
    /// Lets the user think of one for somebody; who has been blocked is unblocked first.
    void Propose(const std::string& user);
    /// The user's own one goes.
    void Clear() { Start(AskToClear()); }

    void Init() override;

private:
    engine::Routine AskFor(std::string user);
    engine::Routine Send(std::string user, std::string nickname);
    engine::Routine AnswerTo(std::string user, std::string nickname);
    engine::Routine AskToClear();
    void OnAnswer(const std::string& user, int32_t answer, const std::string& nickname);
    void OnCancel(const std::string& user);
    void OnChange(const std::string& user, const std::string& maker, const std::string& nickname);

    PeerQuestion waiting_, question_;
    /// What the user waits for, as he reads it.
    std::string proposal_;
};

}  // namespace QuveloWorld
