/*
 * Fills a reward box from its model in one pass: picture and amount first, then colours, title,
 * button and hints from the quest state.
 */
#include "module/app/home/games/QuestRewardBox.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/Strings.h"

ENGINE_COMPONENT(QuestRewardBox, "QuestRewardBox", boxButton, ground, icon, titleText, countText,
                 effect, redDot)

using Quvelo::Services::QuestStateType;

void QuestRewardBox::Show(const QuestRewardModel& reward, const std::string& title) {
    constexpr int32_t many = 50;
    if (reward.thumbnail.empty()) {
        // The limit itself is still few: 50 passes false, 51 passes true.
        icon->ShowCurrency(reward.RewardType(), reward.rewardCount > many);
    } else {
        icon->ShowPicture(reward.thumbnail);
    }
    countText->text = NumberExtensions::ToCurrencyString(reward.rewardCount);

    // COMPLETED and REWARDED exclude each other; in other states the button stays locked and the
    // caller's title is shown. Both outcomes are written on each call, so the box can be filled
    // again without a reset.
    QuestStateType state = reward.QuestState();
    bool isReady = state == QuestStateType::COMPLETED;
    bool isDone = state == QuestStateType::REWARDED;
    boxButton->interactable = isReady;
    ground->color =
        isDone ? engine::Color32(240, 239, 243, 178) : engine::Color32(255, 255, 255, 255);
    titleText->color =
        isDone ? engine::Color32(104, 102, 117, 255) : engine::Color32(50, 50, 50, 255);
    titleText->text = isDone    ? Localization::Get("QUEST_STAUS_DONE")
                      : isReady ? Localization::Get("QUEST_GET_REWARD")
                                : title;
    effect->SetActive(isReady);
    redDot->SetActive(isReady);
}
