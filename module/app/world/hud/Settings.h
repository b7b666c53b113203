#pragma once

#include <optional>

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Makes seen and known what the user has set for all worlds, and opens its panel. Names, bubbles and sounds ask
/// `WorldSetting` themselves.
class Settings : public PlayerFeature {
public:
    void Init() override;
    /// The camera is the user's from then on.
    void OnPlayer(PlayerInfo& player) override;

private:
    void ApplySettingView() const;
    /// The server keeps who may invite the user.
    void SendInviteSetting();

    std::optional<int32_t> sentInvite_;
};

}  // namespace QuveloWorld
