#pragma once

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/world/quest/WorldQuest.h"

namespace QuveloWorld {

/// A quest in a list: what it asks for, and how far the user is.
class QuestCellView : public Quvelo::UI::CollectionViewCellOf<QuestPtr> {
public:
    engine::Ref<engine::Label> textTitle;
    engine::Ref<engine::Label> textDesc;
    engine::Ref<engine::Label> textProgress;

    /// For that quest's texts, in a list of that width.
    float GetHeight(const WorldQuest& quest, float width) const;
    void RefreshCellView() override;
};

/// Beside a `WorldList`: quests in rows that are as high as their texts.
class QuestRows : public engine::Component, public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    /// The list stays where it is.
    void Show(QuestList quests);

    void OnCreate() override;
    float GetCellViewSize(Quvelo::UI::CollectionViewBase& scroller, int dataIndex) override;

private:
    QuestList quests_;
};

}  // namespace QuveloWorld
