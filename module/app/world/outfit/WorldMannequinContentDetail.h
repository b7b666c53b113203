#pragma once

#include <string>

#include "engine/ui/Picture.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A picture that tells more about a piece of clothing. Long ones scroll.
class WorldMannequinContentDetail : public WorldBasePopup {
public:
    engine::Ref<engine::Picture> detail;

    static void Show(const std::string& imageUrl);
    /// "picnic,2" is the second picture of the worlds' setting "picnic", "picnic" its first; "" for an unknown one.
    static std::string AddressOf(const std::string& key);
};

}  // namespace QuveloWorld
