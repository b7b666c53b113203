/*
 * Copies a link to the current party when "Invite" is pressed, and handles invitations that arrive
 * while the user is in one. An accepted invitation leads to a world through a link, or to another
 * party by restarting the entry with new data. Replies to the user's own invitations are only
 * shown.
 */
#include "module/app/party/social/Invitations.h"

#include "engine/base/Record.h"
#include "engine/device/Clipboard.h"
#include "engine/net/Url.h"
#include "module/app/application/Links.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/lobby/PartyConnector.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/people/Invitations.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloParty::Invitations, "QuveloParty.Invitations")

namespace QuveloParty {

using QuveloWorld::PeerQuestion;
using QuveloWorld::WorldToast;

namespace {

/// "quvelo://gameload/invite?…"; every value is escaped.
std::string Link(const char* host, const std::string& region, const std::string& server,
                 const std::string& room) {
    return Links::Scheme() + "://" + host + "/invite?" +
           engine::Url::JoinQuery({{"r", region}, {"s", server}, {"d", room}});
}

}  // namespace

void Invitations::Init() {
    QuveloWorld::WorldButtonBind::Pressed("Invite").Add(*this, [this] {
        std::string link = GenerateInviteURL();
        // Outside a room there is no link; the clipboard stays as it is and no toast appears.
        if (link.empty()) return;
        engine::Clipboard::Copy(link);
        WorldToast::Show(QuveloWorld::TOAST_PRESET::NORMAL, "QG_Toast_InviteLink_Copied");
    });
    if (!Dispatcher()) return;
    Channel<Party::InviteEvent>()->handler.Add(
        *this, [this](const qwpb::InviteInfo& invitation) { Start(AnswerTo(invitation)); });
    Channel<Party::AcceptInviteEvent>()->handler.Add(*this, [](const qwpb::InviteReplyInfo& reply) {
        QuveloWorld::Invitations::ShowReply(reply);
    });
}

std::string Invitations::GenerateInviteURL() const {
    auto* entry = Find<IPartyRoom>();
    // The room's info can still be missing although the entry exists, so both are checked.
    const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
    if (!room || !Dispatcher()) return "";
    return Link("gameload", Dispatcher()->serverSetting->Region(),
                Dispatcher()->rpcManager().address(), room->id());
}

std::string Invitations::LinkToWorld(const qwpb::InviteInfo& invitation) const {
    // Some servers leave the region out, and a link without one leads nowhere.
    std::string region = invitation.toregion();
    if (region.empty() && Dispatcher()) region = Dispatcher()->serverSetting->Region();
    bool watches = invitation.playtype() == qwcommonpb::RoomPlayType_Enum_Spectator;
    // The addition is a fixed word that needs no escaping, so it can follow the query that Link
    // has built.
    return Link("worldload", region, invitation.toserveraddr(), invitation.toroomid()) +
           (watches ? "&p=Spectator" : "");
}

/// The server hears of no answer from a party: only what the user wants happens.
engine::Routine Invitations::AnswerTo(qwpb::InviteInfo invitation) {
    // Whom the user follows isn't asked here.
    if (GameSetting::InviteSetting() != GameSetting::InviteMode::ALL) co_return;
    PeerQuestion::End end = co_await QuveloWorld::Invitations::AskUser(&question_, invitation);
    // Any other end, such as a refusal, leaves the user where they are.
    if (end != PeerQuestion::End::Agreed) co_return;
    if (invitation.toservertype() == qwcommonpb::ST_World) {
        Links::OpenWithUrl(LinkToWorld(invitation), true);
        co_return;
    }
    // Has to come before Restart, so that the new entry finds the server and room it should go to.
    Party::Connector::SetInvitationData(invitation.toserveraddr(), invitation.toroomid());
    if (auto* entry = Find<IPartyRoom>()) entry->Restart();
}

}  // namespace QuveloParty
