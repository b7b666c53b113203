#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Key.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.Common/text/Extensions.h"

namespace VezeZurozu::Net {

/// What screens and features of rooms do alike.
class Extensions : public BaseExtensions {
public:
    // --- Texts

    /// "01:02:03"; hours are not cut.
    static void SetTime(engine::Label& label, int64_t totalSec);
    /// The text's bytes as one number, for links that are shared.
    static std::string ToBase62(std::string_view value);

    // --- Pictures of the content

    /// Nothing is seen until it has come. The latest wish counts; an older one answers "cancelled".
    static engine::Answer<> LoadTexture(engine::Picture& image, const std::string& path);
    static engine::Answer<> LoadItem(engine::Picture& image, const std::string& name) {
        return LoadTexture(image, "Item/" + name);
    }
    /// Somebody else's, from the web; hidden when they have none there.
    static void ShowPictureOf(engine::Graphic& image, const std::string& url);
    static engine::Answer<> LoadQuest(engine::Picture& image, const std::string& name) {
        return LoadTexture(image, "Quest/" + name);
    }
    /// What the camera sees, without transparency; of a view that leaves the lower screen free, that view.
    static engine::Shared<engine::Texture> CaptureWorldContentNoAlpha(engine::Camera& camera);

    // --- What the user owns, here, until the account is told anew

    static void SetCount(const QuveloContent& content, int32_t amount);
};

class Utils {
public:
    /// Lists that the user has put together, kept in the preferences.
    static std::vector<std::string> GetFavoriteData(const engine::Key& key);
    static void SetFavoriteData(const engine::Key& key, const std::vector<std::string>& dataList);

    /// The mean of rotations that come one by one: `cumulative` begins at 0, `count` tells how many there are with
    /// the new one.
    static engine::Quaternion AverageQuaternion(engine::Vector4& cumulative,
                                                engine::Quaternion newRotation,
                                                engine::Quaternion firstRotation, int count);
};

}  // namespace VezeZurozu::Net
