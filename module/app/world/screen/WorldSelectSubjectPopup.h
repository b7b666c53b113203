#pragma once

#include <string>
#include <vector>

#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// What a room is about. Gives the subject, or an empty text for none in particular.
class WorldSelectSubjectPopup : public WorldPopupOf<std::string> {
public:
    engine::Ref<WorldList> list;

    void SetSubjects(std::vector<std::string> subjects);
    void OnConfirm() override;

private:
    std::vector<std::string> subjects_;
};

}  // namespace QuveloWorld
