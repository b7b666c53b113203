/*
 * Lists the subjects below a first row that stands for no choice, and hands the chosen one to
 * Choose. Rows are therefore one ahead of subjects_: row 3 gives subjects_[2], and row 0, chosen
 * at first, gives an empty text.
 */
#include "module/app/world/screen/WorldSelectSubjectPopup.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(QuveloWorld::WorldSelectSubjectPopup, "QuveloWorld.WorldSelectSubjectPopup", list)

namespace QuveloWorld {

void WorldSelectSubjectPopup::SetSubjects(std::vector<std::string> subjects) {
    subjects_ = std::move(subjects);
    std::vector<std::string> rows{MasterData::WorldLocalization::Get("QW_Lobby_Filter_Nochoice")};
    rows.insert(rows.end(), subjects_.begin(), subjects_.end());
    list->Show(std::move(rows));
    list->Choose(0);
}

void WorldSelectSubjectPopup::OnConfirm() {
    int place = list->Chosen();
    Choose(place > 0 ? subjects_[size_t(place - 1)] : "");
}

}  // namespace QuveloWorld
