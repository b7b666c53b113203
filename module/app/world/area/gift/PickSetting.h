#pragma once

#include <vector>

#include "module/app/world/area/WorldObjectRegistry.h"

namespace QuveloWorld {

/// By chance, by the settings' weights. Null without any.
template <typename Setting>
engine::Shared<Setting> PickSetting(std::vector<engine::Shared<Setting>> settings) {
    std::erase_if(settings, [](const auto& setting) { return !setting; });
    auto* picked = PickByRate(settings, [](const auto& setting) { return setting->rate; });
    return picked ? *picked : nullptr;
}

}  // namespace QuveloWorld
