/*
 * Fills a popup with one row per item and turns a tap into its result. Show stores the items on a
 * new sheet, OnStart makes a row of each from the template, and a row's Choose finds the sheet
 * above it and hands itself to Select. The items must be in place before OnStart, since the rows
 * are built there once and hold copies.
 */
#include "module/app/popup/ActionSheet.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

ENGINE_COMPONENT(ActionSheetItemView, "ActionSheetItemView", separator, text, selectedIcon)
ENGINE_CALLS(ActionSheetItemView, Choose)
ENGINE_COMPONENT(ActionSheet, "ActionSheet", itemViewTemplate, itemsPanel, cancelButton, textColor)
ENGINE_CALLS(ActionSheet, Cancel)

ActionSheet* ActionSheet::Show(const std::vector<std::string>& items, bool showCancelButton) {
    std::vector<ActionSheetItem> all;
    for (const std::string& title : items) all.emplace_back().title = title;
    return Show(std::move(all), showCancelButton);
}

ActionSheet* ActionSheet::Show(std::vector<ActionSheetItem> items, bool showCancelButton) {
    auto* sheet = TemplateFactory::Instantiate<ActionSheet>();
    if (!sheet) return nullptr;
    sheet->items = std::move(items);
    sheet->showCancelButton = showCancelButton;
    return sheet;
}

void ActionSheet::OnStart() {
    PopupBase::OnStart();
    if (cancelButton) cancelButton->SetActive(showCancelButton);
    for (size_t i = 0; i < items.size(); ++i) {
        // Overwrites whatever index the caller gave: three items get 0, 1 and 2.
        items[i].index = int(i);
        auto& row = engine::Instantiate(itemViewTemplate->Object(), &itemsPanel->Object());
        row.Get<ActionSheetItemView>()->Set(items[i], textColor);
        row.SetActive(true);
    }
    itemViewTemplate->Object().SetActive(false);
}

void ActionSheet::Select(const ActionSheetItemView& row) {
    // A copy, so the item outlasts whatever the callback does to the rows. closeWhenSelected is
    // read after the callback, which can thus clear it to keep the sheet open.
    ActionSheetItem chosen = row.item;
    if (chosen.callback) chosen.callback(*this);
    Result = chosen;
    if (closeWhenSelected) Close();
}

void ActionSheet::Cancel() {
    isCanceled = true;
    Close();
}

void ActionSheetItemView::Set(ActionSheetItem newItem, engine::Color plain) {
    item = std::move(newItem);
    text->text = item.title;
    if (selectedIcon) selectedIcon->Object().SetActive(item.isSelected);
    if (item.isSelected && selectedIcon) {
        text->color = selectedIcon->color;
    } else {
        // Four zeros stand for no colour of its own, so an item can't ask for exactly that one.
        text->color = item.textColor == engine::Color{0, 0, 0, 0} ? plain : item.textColor;
    }
    if (auto* button = Object().Get<engine::Button>()) button->interactable = item.enabled;
}

void ActionSheetItemView::Choose() {
    if (auto* sheet = Object().GetAbove<ActionSheet>()) sheet->Select(*this);
}

void ActionSheetItemView::OnStart() {
    engine::SceneObject& parent = *Object().Parent();
    // Judged by the siblings present now: a row started before later ones are added would count as
    // last.
    bool isLast = &parent.Child(parent.ChildCount() - 1) == &Object();
    if (separator) separator->SetActive(!isLast);
}
