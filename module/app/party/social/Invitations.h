#pragma once

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/world/people/PeerQuestion.h"

namespace QuveloParty {

/// Takes the user into friends' rooms, if he likes, and brings friends here by a link.
class Invitations : public PartyFeature {
public:
    /// Leads into this party; "" before there is a room.
    std::string GenerateInviteURL() const;
    /// Leads into the world that the user is invited to, to play or to watch.
    std::string LinkToWorld(const qwpb::InviteInfo& invitation) const;

    void Init() override;

private:
    engine::Routine AnswerTo(qwpb::InviteInfo invitation);

    QuveloWorld::PeerQuestion question_;
};

}  // namespace QuveloParty
