/*
 * Sets up the table that handles failed server calls, adds entries of the party's own and answers
 * what the table asks about the room and its members. Init has to come before the first
 * OnRpcException, which works on that table. Leaving and reconnecting go through RoomEntry and do
 * nothing where there is none.
 */
#include "module/app/party/hub/Errors.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/party/hub/RoomEntry.h"
#include "module/app/world-network/lobby/PartyConnector.h"

ENGINE_COMPONENT(QuveloParty::Errors, "QuveloParty.Errors")

namespace QuveloParty {

using engine::RpcStatus;
using Table = VezeZurozu::Net::NetworkErrorsBase;

void Errors::Init() {
    table_.emplace(*this, QuveloAnalyticsExtensions::SendAnalytics, false);
    table_->SetDefaultHandling();
    // Added after the defaults, so that these can't replace them.
    AddOwnEntries();
}

void Errors::Term() {
    if (table_) table_->Dispose();
}

void Errors::AddOwnEntries() {
    using UI = Table::UI;
    // For the two codes below, after which the stored invitation is dropped.
    auto forgetInvitation = [](const std::string&) {
        Party::Connector::SetInvitationData("delete", "");
    };
    table_->SetUnknownHandling(
        "10009",
        {.mode = UI::OK, .text = "QG_Popup_ServerError_Move", .onHandling = forgetInvitation});
    table_->SetUnknownHandling(
        "10115",
        {.mode = UI::OK, .text = "QW_Popup_NotEnoughSpace", .onHandling = forgetInvitation});
    table_->SetUnknownHandling("10042", ListIsFull());
    // Shows no message and leaves the room at once.
    table_->SetUnknownHandling("10032",
                               {.mode = UI::None, .onHandling = [this](const auto&) { OnExit(); }});
}

void Errors::OnRpcException(const RpcStatus& status, const std::string& rpc,
                            const std::string& user) {
    TellFailedCall(*table_, status, rpc, user);
}

// --- What the table asks for -----------------------------------------------------------------------

std::string Errors::roomAddressAndId() const {
    auto* entry = Find<RoomEntry>();
    const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
    // An empty text means that there is no room to name; otherwise it is the address and the id
    // with a bar between them.
    if (!room || !entry->HasCompany() || !Dispatcher()) return "";
    return Dispatcher()->rpcManager().address() + "|" + room->id();
}

const RoomMember* Errors::Member(const std::string& userId) const {
    const PlayerInfo* player = PartyGamePlayerRegistry::Get(userId);
    // Points into the registry's player, so it is good only as long as he stays there.
    return player ? &player->member : nullptr;
}

void Errors::OnReconnect() {
    if (auto* entry = Find<RoomEntry>()) entry->Leave(ReloadScene);
}

void Errors::OnExit() {
    if (auto* entry = Find<RoomEntry>()) entry->Leave();
}

void Errors::OnBeforeExitToHome() {
    if (auto* entry = Find<RoomEntry>()) entry->EndRoom();
}

}  // namespace QuveloParty
