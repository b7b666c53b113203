#pragma once

#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// Up to three of the lobby's keywords. Gives their places in the order in which they were chosen.
class WorldSelectKeywordPopupController : public WorldPopupOf<std::vector<int32_t>> {
public:
    static constexpr size_t most = 3;

    engine::Ref<WorldList> list;
    engine::Ref<engine::Label> selectCountText;

    void Show(const std::vector<std::string>& keywords, std::vector<int32_t> selected,
              bool selectRequired);
    bool IsSelected(int32_t place) const;
    /// A fourth one changes nothing.
    void Toggle(int32_t place);
    void OnConfirm() override;

private:
    void Refresh();

    std::vector<int32_t> selected_;
    bool selectRequired_ = false;
};

/// A keyword and its place.
class WorldKeywordCellView
    : public Quvelo::UI::CollectionViewCellOf<std::pair<int32_t, std::string>> {
public:
    engine::Ref<engine::Graphic> rounded;
    engine::Ref<engine::Label> keywordText;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;

private:
    WorldSelectKeywordPopupController* Popup() const;
};

}  // namespace QuveloWorld
