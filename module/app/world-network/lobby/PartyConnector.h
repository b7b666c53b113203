#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/ServerSetting.h"

namespace VezeZurozu::Net::Party {

enum class ENTER_ROOM_TYPE : int32_t {
    ENTER_EXIST_ROOM,
    CREATE_PUBLIC_ROOM,
    CREATE_SECRET_ROOM,
};

/// A party room that the user was invited to or reserved.
struct GameRoomInfo {
    ENTER_ROOM_TYPE type = ENTER_ROOM_TYPE::ENTER_EXIST_ROOM;
    /// "host:port"
    std::string address;
    std::string division;
};

/// What the party game keeps between its scenes: server, reserved room, invitation.
class Connector : public SingletonAsset<Connector> {
public:
    engine::Shared<ServerSetting> serverSetting;

    /// As the user chose; else the server's own.
    bool isGlobal() const;

    static std::optional<GameRoomInfo> reservedRoomInfo();
    static void SetReservedRoomInfo(const std::optional<GameRoomInfo>& room);

    /// An empty division forgets the pending one.
    static void SetInvitationData(std::string_view server, std::string_view division);
    struct Invitation {
        std::string server;
        std::string division;
    };
    /// Gives it once.
    static std::optional<Invitation> TakeInvitationData();

    /// The prompt to sign up may show again.
    static void ReserveRegistration();
    /// Once, and never to a signed-in user.
    static bool NeedShowRegistrationPopup();
};

}  // namespace VezeZurozu::Net::Party
