/*
 * Lets the user pick keywords out of a list and gives their places in it. `Show` takes over an
 * earlier choice and fills the list, and a tap on a cell goes through `Toggle`. Each change
 * redraws the count and the cells, which ask the popup above them whether they are chosen. The
 * choice stays in the popup until `OnConfirm` hands it over.
 */
#include "module/app/world/lobby/WorldSelectKeywordPopupController.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldSelectKeywordPopupController,
                 "QuveloWorld.WorldSelectKeywordPopupController", list, selectCountText)
ENGINE_COMPONENT(QuveloWorld::WorldKeywordCellView, "QuveloWorld.WorldKeywordCellView", rounded,
                 keywordText)

namespace QuveloWorld {

void WorldSelectKeywordPopupController::Show(const std::vector<std::string>& keywords,
                                             std::vector<int32_t> selected, bool selectRequired) {
    selected_ = std::move(selected);
    // The service may have fewer than when they were kept. Nobody could take back what isn't there.
    std::erase_if(selected_, [&keywords](int32_t place) {
        return place < 0 || size_t(place) >= keywords.size();
    });
    selectRequired_ = selectRequired;
    std::vector<std::pair<int32_t, std::string>> items;
    // The size is read before the item goes in, so the first keyword gets place 0.
    for (const std::string& keyword : keywords) items.emplace_back(int32_t(items.size()), keyword);
    list->Show(std::move(items));
    Refresh();
}

bool WorldSelectKeywordPopupController::IsSelected(int32_t place) const {
    return std::ranges::count(selected_, place) > 0;
}

void WorldSelectKeywordPopupController::Toggle(int32_t place) {
    // Looked at before the limit, so one can be taken back even when three are chosen. With {4,
    // 1}, a tap on 7 gives {4, 1, 7}, and a tap on 1 then gives {4, 7}.
    if (IsSelected(place)) {
        std::erase(selected_, place);
    } else if (selected_.size() < most) {
        selected_.push_back(place);
    }
    Refresh();
}

void WorldSelectKeywordPopupController::Refresh() {
    selectCountText->text = engine::Format("{0}/{1}", selected_.size(), most);
    list->Refresh();
}

void WorldSelectKeywordPopupController::OnConfirm() {
    // Only an empty choice where one is required is held back; it brings a message and no result.
    if (!selectRequired_ || !selected_.empty()) return Choose(selected_);
    WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT", .text = "QW_Popup_CreateRoom_KeywordEmpty"});
}

// --- A keyword -------------------------------------------------------------------------------------

WorldSelectKeywordPopupController* WorldKeywordCellView::Popup() const {
    return Object().GetAbove<WorldSelectKeywordPopupController>();
}

void WorldKeywordCellView::RefreshCellView() {
    auto* popup = Popup();
    bool isChosen = popup && popup->IsSelected(Data().first);
    auto color = [](const char* hex) { return *engine::Color::Parse(hex); };
    keywordText->text = Data().second;
    keywordText->color = color(isChosen ? "#C92A51" : "#686C81");
    rounded->color = color(isChosen ? "#FFE7EC" : "#EEF1F8");
}

void WorldKeywordCellView::OnClick(const engine::PointerEvent&) {
    if (auto* popup = Popup()) popup->Toggle(Data().first);
}

}  // namespace QuveloWorld
