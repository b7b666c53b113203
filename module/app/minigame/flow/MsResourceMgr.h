#pragma once

#include <string>
#include <string_view>

#include "engine/base/Ref.h"

namespace MiniGame {

/// The game's assets by path, "Prefab/MAINUI", in any letter case: those that were downloaded, then those that came
/// with the application, below `content/minigame/`.
class MsResourceMgr {
public:
    /// None when it is missing or of another type.
    template <typename T>
    static engine::Shared<T> Load(std::string_view path) {
        return engine::Shared<T>(dynamic_cast<T*>(Load(path, typeid(T)).Get()));
    }

    /// Which downloaded assets there are, as the game's list tells, in place of those before.
    static void InitData(std::string_view assetList, const std::string& gameName);
    /// Gives back what was downloaded. What was loaded stays until nobody holds it.
    static void Dispose();

private:
    static engine::Shared<engine::Asset> Load(std::string_view path, const std::type_info& type);
};

}  // namespace MiniGame
