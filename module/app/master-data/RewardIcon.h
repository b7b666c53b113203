#pragma once

#include <functional>
#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Picture.h"
#include "module/app/master-data/Quests.h"

namespace MasterData {

/// Shows what somebody gets as a reward: the picture of a thing, or the icon of one of the currencies.
class RewardIcon : public engine::Component {
public:
    engine::Ref<engine::Picture> iconItem;
    engine::Ref<engine::SceneObject> iconCoin;
    engine::Ref<engine::SceneObject> iconVokk;

    /// Hears which kind it is ("world", "quvelo", "coin", "vokk", "event", "unknown") and what to say about it.
    using Told = std::function<void(const std::string& kind, const std::string& text)>;
    /// In place of a reward that was asked for before, whose answers come to nothing.
    void SetRewardIcon(const std::string& type, const std::string& id, int32_t count,
                       Told onComplete = {});
    void SetRewardIcon(const QuestRewardRow& reward, Told onComplete = {}) {
        SetRewardIcon(reward.item_type, reward.item_id, reward.cnt, std::move(onComplete));
    }

private:
    engine::Routine ShowItem(std::string id, int32_t count, Told onComplete);
    engine::Routine ShowPicture(std::string path, bool isAddress);
    void ShowAsset(const std::string& id, int32_t count, const Told& onComplete);
    void ShowEvent(const std::string& id, int32_t count, const Told& onComplete);

    engine::RoutineHandle showing_;
};

}  // namespace MasterData
