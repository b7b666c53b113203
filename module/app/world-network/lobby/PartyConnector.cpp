#include "module/app/world-network/lobby/PartyConnector.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/state/StringParams.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/connection/StringKey.h"

using namespace VezeZurozu::Net;
using Party::Connector;

ENGINE_ENUM(Party::ENTER_ROOM_TYPE, ENTER_EXIST_ROOM, CREATE_PUBLIC_ROOM, CREATE_SECRET_ROOM)
ENGINE_RECORD(Party::GameRoomInfo, type, address, division)
ENGINE_COMPONENT(Connector, "VezeZurozu.Net.Party.Connector", serverSetting)

bool Connector::isGlobal() const {
    int32_t region = NativePreference::GetInt(StringKey::CURRENT_REGION, -1);
    return region < 0 ? serverSetting && serverSetting->IsGlobal : region == 1;
}

std::optional<Party::GameRoomInfo> Connector::reservedRoomInfo() {
    auto json = engine::Json::Parse(NativePreference::GetString(StringKey::MAP_INFO));
    if (!json || !json->IsObject()) return std::nullopt;
    return engine::FromJson<GameRoomInfo>(*json);
}
void Connector::SetReservedRoomInfo(const std::optional<GameRoomInfo>& room) {
    NativePreference::SetString(StringKey::MAP_INFO, room ? engine::ToJson(*room).Write() : "");
}

void Connector::SetInvitationData(std::string_view server, std::string_view division) {
    if (division.empty()) return NativePreference::DeleteKey(StringKey::INVITATION);
    NativePreference::SetString(StringKey::INVITATION, StringParams::Create('|', server, division));
}
std::optional<Connector::Invitation> Connector::TakeInvitationData() {
    Invitation invitation;
    if (!StringParams::Parse(NativePreference::GetString(StringKey::INVITATION), '|',
                             invitation.server, invitation.division)) {
        return std::nullopt;
    }
    NativePreference::DeleteKey(StringKey::INVITATION);
    return invitation;
}

void Connector::ReserveRegistration() {
    NativePreference::DeleteKey(StringKey::REGISTRATION_SHOWN);
}
bool Connector::NeedShowRegistrationPopup() {
    if (NativePreference::HasKey(StringKey::REGISTRATION_SHOWN) ||
        ServiceLayer::Now().isLoggedIn()) {
        return false;
    }
    NativePreference::SetString(StringKey::REGISTRATION_SHOWN,
                                StringKey::REGISTRATION_SHOWN.Text());
    return true;
}
