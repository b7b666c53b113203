#pragma once

#include <memory>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/people/PeerQuestion.h"
#include "module/app/world/room/WorldFeature.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace qwpb {
class InviteInfo;
class InviteReplyInfo;
}  // namespace qwpb

namespace QuveloWorld {

/// Brings others into this room, and the user into others' rooms.
class Invitations : public WorldFeature {
public:
    /// Asks the user how, then the friend. Whoever is blocked is unblocked first.
    void InviteUser(const QuveloFollowUser& guest) {
        asking_.Stop();
        asking_ = Start(AskHow(guest));
    }

    /// Shows who invites the user, and to what. For parties, too, where the server takes no answer.
    static engine::RoutineOf<PeerQuestion::End> AskUser(PeerQuestion* question,
                                                        qwpb::InviteInfo invitation,
                                                        PeerQuestion::Call refuse = {});
    /// What became of the user's own invitation.
    static void ShowReply(const qwpb::InviteReplyInfo& reply);

    void Init() override;

private:
    using PlayType = PlayerInfo::PlayType;

    // --- To this room
    engine::Routine AskHow(QuveloFollowUser guest);
    /// For the statistics.
    void Count(const std::string& guest) const;
    void Invite(const QuveloFollowUser& guest, PlayType playType);
    void OnInviteFailed(const QuveloFollowUser& guest, const engine::RpcStatus& status,
                        const std::string& rpc) const;
    /// Those who were chosen when the room was made.
    engine::Routine BulkInvites();

    // --- To another one
    engine::Routine AnswerTo(qwpb::InviteInfo invitation);
    engine::RoutineOf<bool> CanGoTo(std::string mapCode, int32_t maxUserCount);
    using Pending = std::shared_ptr<const qwpb::InviteInfo>;
    /// The room has no place for the user as invited.
    engine::RoutineOf<bool> OfferOther(Pending invitation, std::string question);
    void GoTo(const qwpb::InviteInfo& invitation, PlayType playType);

    PeerQuestion question_;
    /// The one that the server takes an answer for.
    Pending latest_;
    /// One friend at a time.
    engine::RoutineHandle asking_;
    bool hasInvited_ = false;
};

/// How a friend is to come: to play or to watch.
class WorldInviteConfirmPopup : public WorldPopupOf<PlayerInfo::PlayType> {
public:
    engine::Ref<engine::Label> textDescription;
    engine::Ref<engine::Button> buttonObserver;

    void OnClickInviteUser() { Choose(qwcommonpb::RoomPlayType_Enum_Player); }
    void OnClickInviteObserver() { Choose(qwcommonpb::RoomPlayType_Enum_Spectator); }
};

}  // namespace QuveloWorld
