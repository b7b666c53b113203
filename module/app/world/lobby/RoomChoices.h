#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace QuveloWorld {

/// What a room is about, how many may come, and whether others may watch: the rows that finding and making a room have
/// in common. Its panel sets the values, then calls `Refresh`.
class RoomChoices : public engine::Component {
public:
    engine::Ref<engine::Label> subjectText;
    engine::Ref<engine::Label> keywordText;
    engine::Ref<engine::Label> capacityText;
    engine::Ref<engine::Toggle> observation;
    /// Looking for rooms, any subject will do, and no keyword is needed.
    bool isSearch = false;

    /// Places among the lobby's subjects (behind "any", when looking for rooms) and keywords, and among the map's
    /// capacities.
    int32_t subject = 0;
    std::vector<int32_t> keywords;
    int32_t capacity = 0;
    /// So many when the service hasn't told what there is; 0 for any number.
    int32_t usualCapacity = 0;

    void Refresh();
    /// Keeps the capacity if the map has it. "" for several maps.
    void SetMapCode(std::string code);

    /// "" for any.
    std::string Title() const;
    std::vector<std::string> Tags() const;
    int32_t MaxUserCount() const;

    void PickSubject() { Start(AskSubject()); }
    void PickKeywords() { Start(AskKeywords()); }
    void PickCapacity() { Start(AskCapacity()); }

private:
    std::vector<std::string> Subjects() const;
    engine::Routine AskSubject();
    engine::Routine AskKeywords();
    engine::Routine AskCapacity();

    std::string mapCode_;
};

}  // namespace QuveloWorld
