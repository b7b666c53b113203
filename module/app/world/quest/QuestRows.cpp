/*
 * Shows quests in rows that are as high as their texts. QuestRows gives the list to the WorldList
 * beside it, and the CollectionView asks back for the height of a row by its index in quests_, so
 * both must hold the same list in the same order.
 */
#include "module/app/world/quest/QuestRows.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/screen/WorldList.h"

ENGINE_COMPONENT(QuveloWorld::QuestCellView, "QuveloWorld.QuestCellView", textTitle, textDesc,
                 textProgress)
ENGINE_COMPONENT(QuveloWorld::QuestRows, "QuveloWorld.QuestRows")

namespace QuveloWorld {

namespace {

std::string Title(const WorldQuest& quest) {
    return quest.rules ? MasterData::WorldLocalization::Get(quest.rules->titleKey) : "";
}
std::string Description(const WorldQuest& quest) {
    return MasterData::WorldLocalization::Get(DescriptionKey(quest.record, quest.rules.get()));
}

float WidthOf(const engine::SceneObject& object) { return engine::UiRect::Find(object)->Width(); }

}  // namespace

float QuestCellView::GetHeight(const WorldQuest& quest, float width) const {
    constexpr float least = 140;
    constexpr float around = 30;
    float height = around;
    for (const auto& [label, text] : {std::pair(textTitle.Get(), Title(quest)),
                                      std::pair(textDesc.Get(), Description(quest))}) {
        label->text = text;
        // What the cell needs besides the label stays constant: with a cell of 600, a label of 500
        // and a list of 800, the text gets 700.
        float beside = WidthOf(Object()) - WidthOf(label->Object());
        height += label->PreferredSize(width - beside).y;
    }
    // Texts of 40 and 50 make 120 with the margin, raised to 140; 60 and 80 make 170.
    return std::max(height, least);
}

void QuestCellView::RefreshCellView() {
    const WorldQuest& quest = *Data();
    textTitle->text = Title(quest);
    textDesc->text = Description(quest);
    textProgress->text = std::to_string(quest.record.cnt()) + "/" +
                         std::to_string(quest.rules ? quest.rules->count : 0);
}

void QuestRows::Show(QuestList quests) {
    quests_ = std::move(quests);
    Object().Get<WorldList>()->Show(quests_, true);
}

void QuestRows::OnCreate() {
    auto* view = Object().Get<Quvelo::UI::CollectionView>();
    view->SetCellViewSizeDelegate(this);
    // Another width breaks the lines differently, so the heights must be asked for again; the
    // scroll position is handed back to keep the place.
    engine::Watch(
        *this, [this] { return WidthOf(Object()); },
        [view](float) { view->ReloadData(view->NormalizedScrollPosition()); }, engine::First::Skip);
}

float QuestRows::GetCellViewSize(Quvelo::UI::CollectionViewBase& /*scroller*/, int dataIndex) {
    auto* row = dynamic_cast<QuestCellView*>(Object().Get<WorldList>()->row.Get());
    // Measured on the list's row template, whose label texts are overwritten by it.
    if (!row) return 0;
    const engine::Vector4& padding = Object().Get<Quvelo::UI::CollectionView>()->padding;
    return row->GetHeight(*quests_[size_t(dataIndex)], WidthOf(Object()) - padding.x - padding.z);
}

}  // namespace QuveloWorld
