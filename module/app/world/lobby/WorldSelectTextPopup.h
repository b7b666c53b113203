/*
 * Declares a popup that offers a list of texts and gives the place of one.
 */
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// One of several texts. Gives its place.
class WorldSelectTextPopup : public WorldPopupOf<int32_t> {
public:
    engine::Ref<engine::Label> title;
    engine::Ref<WorldList> list;

    // `titleKey` is looked up in the translations, while `texts` are handed on as they are.
    void Show(std::string_view titleKey, std::vector<std::string> texts, int32_t chosen);
    void OnConfirm() override;
};

}  // namespace QuveloWorld
