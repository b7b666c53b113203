#pragma once

#include <any>
#include <functional>
#include <string>
#include <vector>

#include "engine/ui/UiRect.h"
#include "module/app/popup/Popup.h"

namespace engine {
class Label;
class Picture;
}  // namespace engine

class ActionSheet;

struct ActionSheetItem {
    std::string title;
    bool enabled = true;
    /// Marked as the present choice.
    bool isSelected = false;
    /// Nothing: the sheet's own.
    engine::Color textColor{0, 0, 0, 0};
    int index = 0;
    /// The title unless set.
    std::any value;
    /// With its sheet, before that one closes.
    std::function<void(ActionSheet&)> callback;

    std::any Value() const { return value.has_value() ? value : std::any(title); }
};

/// A row of the sheet.
class ActionSheetItemView : public engine::Component {
public:
    engine::Ref<engine::SceneObject> separator;
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Picture> selectedIcon;
    ActionSheetItem item;

    void Set(ActionSheetItem newItem, engine::Color plain);
    /// Its button's click.
    void Choose();
    void OnStart() override;
};

/// Choices below each other. Its result is the chosen one; empty when it was cancelled.
class ActionSheet : public PopupBase<std::optional<ActionSheetItem>> {
public:
    /// Not opened yet.
    static ActionSheet* Show(const std::vector<std::string>& items, bool showCancelButton = true);
    static ActionSheet* Show(std::vector<ActionSheetItem> items, bool showCancelButton);

    engine::Ref<ActionSheetItemView> itemViewTemplate;
    engine::Ref<engine::UiRect> itemsPanel;
    engine::Ref<engine::SceneObject> cancelButton;
    engine::Color textColor{0.16F, 0.18F, 0.24F, 1};
    std::vector<ActionSheetItem> items;
    bool showCancelButton = true;
    bool isCanceled = false;
    bool closeWhenSelected = true;

    void Select(const ActionSheetItemView& row);
    void Cancel();
    void OnStart() override;
};
