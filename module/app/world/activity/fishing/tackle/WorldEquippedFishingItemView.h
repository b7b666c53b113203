#pragma once

#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

namespace QuveloWorld {

/// A button of the screen with the rod or the bait that is chosen; it leads to the others.
class WorldEquippedFishingItemView : public engine::Component {
public:
    bool isRod = false;
    engine::Ref<engine::Picture> thumbnail;
    /// How many the user has left; none on the rod's.
    engine::Ref<engine::Label> count;
    engine::Color enabledTextColor{1, 1, 1, 1};
    engine::Color enabledIconColor{1, 1, 1, 1};
    engine::Color disabledTextColor{1, 0.37F, 0.49F, 1};
    engine::Color disabledIconColor{1, 1, 1, 0.4F};

    void OnFrame() override;
    void OnClick();

private:
    /// Pale when none is left.
    void ShowTone() const;

    std::string equippedKey_;
    int shownCount_ = -1;
};

}  // namespace QuveloWorld
