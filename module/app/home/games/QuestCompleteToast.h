#pragma once

#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/QuestViewCell.h"

/// Tells that a quest is done, and leads to its reward.
class QuestCompleteToast : public Toast {
public:
    /// Shows the quest, without its buttons.
    engine::Ref<QuestViewCell> template_;

    static QuestCompleteToast* Show(Type type, const std::string& message, QuveloQuestModel quest);
    void OpenQuests();
};
