#pragma once

#include "engine/graphics/Texture.h"
#include "engine/ui/Label.h"
#include "module/app/master-data/RewardIcon.h"
#include "module/app/world-protocol/Forward.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// What a quest has brought. Each `Show` opens it, and answers null where nobody knows what that is.
class WorldAchievementRewardPopup : public WorldBasePopup {
public:
    engine::Ref<MasterData::RewardIcon> icon;
    engine::Ref<engine::Label> textReward;

    /// As the tables promise it.
    static WorldAchievementRewardPopup* Show(std::string_view questId);
    static WorldAchievementRewardPopup* Show(const qwpb::ResGetReward& reward);
    /// No picture: none is shown.
    static WorldAchievementRewardPopup* Show(const engine::Shared<engine::Texture>& picture,
                                             const std::string& text);

private:
    static WorldAchievementRewardPopup* Show(const std::string& type, const std::string& id,
                                             int64_t count);
    bool isUnknown_ = false;
};

}  // namespace QuveloWorld
