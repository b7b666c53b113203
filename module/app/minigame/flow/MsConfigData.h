#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

namespace MiniGame {

/// A place on the map that has a number.
struct ZombiePositionVOData {
    int32_t id = 0;
    int32_t posType = 0;
    /// In hundredths of a metre.
    int32_t posX = 0;
    int32_t posY = 0;
    int32_t posZ = 0;
    int32_t itemId = 0;
    int32_t delay = 0;
    int32_t interval = 0;
};

/// A thing that lies on the map.
struct ZombieItemVOData {
    int32_t id = 0;
    std::string name;
    std::string icon;
    int32_t type = 0;
    int32_t effectId = 0;
    /// Its template's name.
    std::string prefabe;
};

/// What works on a player for a while.
struct ZombieEffectVOData {
    int32_t id = 0;
    std::string desc;
    int32_t target = 0;
    int32_t effectValue = 0;
    /// In seconds.
    int32_t lastTime = 0;
    std::string param;
    /// Its template's name.
    std::string prefabe;
    std::string icon;
};

/// The game's tables: those that `MiniGame4ServiceManager` has brought, else those that came with the application.
class MsConfigData {
public:
    /// The first row with that id; null for none. Lives until the tables are read anew.
    template <typename Row>
    static const Row* Find(int id);

    /// Where downloaded tables lie.
    static std::filesystem::path Folder();
    /// From now on these count, by the tables' names: a full disk may not have taken them. Others are read anew.
    static void Renew(std::map<std::string, std::string> brought);
};

}  // namespace MiniGame
