#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Event.h"
#include "module/app/world/hub/WorldFeature.h"

namespace QuveloWorld {

/// Hears what the user does, for the quests that ask for it.
class WorldQuestManager : public WorldFeature {
public:
    /// After everything that a frame may bring about.
    static constexpr int Order = 400;

    /// "jumpstart", or "useitem" with the item's key. From anywhere; without quests it does nothing.
    static void Check(std::string_view questType, std::string_view param = {});
    /// All that came together in a frame, at its end: the type and its parameter.
    engine::Event<const std::string&, const std::string&> checked;

    void OnLateFrame() override;

private:
    std::vector<std::pair<std::string, std::string>> checkList_;
};

}  // namespace QuveloWorld
