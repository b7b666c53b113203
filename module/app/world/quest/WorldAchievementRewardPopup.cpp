/*
 * Opens the popup that shows what a quest has brought, taken from the quest table, the server's
 * answer, or a ready picture and text. The first two end in the private overload, which lets the
 * icon find picture and name and destroys the popup again when the kind comes back as unknown.
 * Callers must expect null then, and also when the popup can't be created.
 */
#include "module/app/world/quest/WorldAchievementRewardPopup.h"

#include "engine/base/Record.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloWorld::WorldAchievementRewardPopup,
                 "QuveloWorld.WorldAchievementRewardPopup", icon, textReward)

namespace QuveloWorld {

using Popup = WorldAchievementRewardPopup;

Popup* Popup::Show(std::string_view questId) {
    auto row = MasterData::QuestReward::Get(questId);
    return row ? Show(row->item_type, row->item_id, row->cnt) : nullptr;
}

Popup* Popup::Show(const qwpb::ResGetReward& reward) {
    RewardGiven given = GetTypeAndId(reward);
    return Show(std::string(given.type), given.id, given.count);
}

Popup* Popup::Show(const std::string& type, const std::string& id, int64_t count) {
    auto* popup = Create<Popup>();
    if (!popup) return nullptr;
    auto told = [popup](const std::string& kind, const std::string& text) {
        popup->textReward->text = text;
        popup->isUnknown_ = kind == "unknown";
    };
    // `isUnknown_` is read right after this call, so `told` has to run within it for an unknown
    // reward to be turned away before the popup opens.
    popup->icon->SetRewardIcon(type, id, int32_t(count), told);
    if (popup->isUnknown_) {
        engine::Destroy(popup->Object());
        return nullptr;
    }
    popup->Open();
    return popup;
}

Popup* Popup::Show(const engine::Shared<engine::Texture>& picture, const std::string& text) {
    auto* popup = Create<Popup>();
    if (!popup) return nullptr;
    popup->icon->iconCoin->SetActive(false);
    popup->icon->iconVokk->SetActive(false);
    popup->icon->iconItem->texture = picture;
    popup->icon->iconItem->Object().SetActive(bool(picture));
    popup->textReward->text = text;
    popup->Open();
    return popup;
}

}  // namespace QuveloWorld
