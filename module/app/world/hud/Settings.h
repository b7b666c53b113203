#pragma once

#include <optional>

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Makes heard and seen what the user has set for all worlds, and opens its panel. Names, bubbles and voices ask
/// `WorldSetting` themselves.
class Settings : public PlayerFeature {
public:
    void Init() override;
    /// The camera is the user's from then on.
    void OnPlayer(PlayerInfo& player) override;

private:
    /// Only when it has changed: games and private talks keep the map quiet for a while.
    void ApplySettingMusic();
    void ApplySettingView() const;
    /// The server keeps who may invite the user.
    void SendInviteSetting();

    bool hearsMusic_ = true;
    std::optional<int32_t> sentInvite_;
};

}  // namespace QuveloWorld
