#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/ui/Graphic.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/QUVELO.Common/base/Singleton.h"

namespace QuveloWorld {

/// The badges that come with the application. Accounts name them by "$" and their key.
class BadgeRegistry : public VezeZurozu::Net::SingletonAsset<BadgeRegistry> {
public:
    struct BadgeInfo {
        std::string key;
        engine::Shared<engine::Texture> texture;
    };
    std::vector<BadgeInfo> badges;

    /// Makes them known as pictures. One that is known already stays.
    static void Load();
    /// What is shown for somebody; "" without an official account.
    static std::string Of(const QuveloFollowUser& user);
    /// One of these, or a picture of the web; nothing is seen for an empty one.
    static void Show(engine::Graphic& image, const std::string& badge);
};

}  // namespace QuveloWorld
