#pragma once

#include <string_view>

namespace QuveloWorld {

/// The feature that has the user's quests.
class IQuests {
public:
    virtual ~IQuests() = default;
    virtual void OnDone(std::string_view questType, std::string_view param) = 0;
};

/// What the user does: "jumpstart", or "useitem" with the item's key. From anywhere; without quests it does nothing.
void CheckQuests(std::string_view questType, std::string_view param = {});

}  // namespace QuveloWorld
