#pragma once

#include <cstdint>

#include "engine/base/Event.h"

namespace VezeZurozu::Net::World {

/// What the user has set for all worlds; in a party, for all parties. Kept at once.
class WorldSetting {
public:
    /// Who may invite the user.
    enum class InviteMode : int32_t { FOLLOWING, ALL, NO };
    enum class ViewMode : int32_t { TPS, FPS, SELF };

    static bool BgmListenEnabled();
    /// The others' voices. In worlds off at first for who uses the service in English.
    static bool VoiceListenEnabled();
    static bool ChatBubbleEnabled();
    static bool NameEnabled();
    static InviteMode InviteSetting();
    static ViewMode ViewModeSetting();

    static void SetBgmListenEnabled(bool value);
    static void SetVoiceListenEnabled(bool value);
    static void SetChatBubbleEnabled(bool value);
    static void SetNameEnabled(bool value);
    static void SetInviteSetting(InviteMode value);
    static void SetViewModeSetting(ViewMode value);

    /// One of them has another value.
    static engine::Event<>& Changed();

    static bool IsOfParties();
    /// As long as the user is in one.
    static void UseThoseOfParties(bool isParty);
};

}  // namespace VezeZurozu::Net::World

namespace QuveloParty {
using GameSetting = VezeZurozu::Net::World::WorldSetting;
}
