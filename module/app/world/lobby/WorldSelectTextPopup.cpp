/*
 * Shows texts under a translated title and gives the place of the chosen one when confirmed.
 */
#include "module/app/world/lobby/WorldSelectTextPopup.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(QuveloWorld::WorldSelectTextPopup, "QuveloWorld.WorldSelectTextPopup", title, list)

namespace QuveloWorld {

void WorldSelectTextPopup::Show(std::string_view titleKey, std::vector<std::string> texts,
                                int32_t chosen) {
    title->text = MasterData::WorldLocalization::Get(titleKey);
    list->Show(std::move(texts));
    list->Choose(chosen);
}

void WorldSelectTextPopup::OnConfirm() {
    // A place below 0 means that nothing is chosen. Confirming then counts as cancelling, so no
    // negative place is given as a choice here.
    if (list->Chosen() >= 0) return Choose(list->Chosen());
    OnCancel();
}

}  // namespace QuveloWorld
