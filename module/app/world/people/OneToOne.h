#pragma once

#include "module/app/world/people/OneToOneStage.h"
#include "module/app/world/people/PeerQuestion.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Private talks: the user asks or is asked, both stand on a stage, and either ends it.
class OneToOne : public PlayerFeature, public IOneToOne {
public:
    void Request(const std::string& user) override;
    const std::string& Partner() const override { return partner_; }
    void Quit() override;

    void Init() override;
    void Term() override { EndTalk(); }
    void OnPlayerReset(PlayerInfo& player) override;

private:
    engine::Routine StopSharingFirst(std::string user);
    engine::Routine Ask(std::string user);
    engine::Routine AnswerTo(std::string user);
    void OnAnswer(const std::string& user, int32_t answer);
    void OnCancel(const std::string& user);
    void Accept(const std::string& user);
    void BeginTalk(const std::string& user);
    void EndTalk();

    std::string partner_;
    /// Whom the user has asked, and who asks the user.
    PeerQuestion waiting_, question_;
    engine::Ref<OneToOneStage> stage_;
};

}  // namespace QuveloWorld
