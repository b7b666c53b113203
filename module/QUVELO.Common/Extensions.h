#pragma once

#include <any>
#include <string_view>

#include "engine/scene/SceneObject.h"

namespace VezeZurozu::Net {

enum class SendMessageOptions : uint8_t { RequireReceiver, DontRequireReceiver };

class Extensions {
public:
    /// Calls the listed operation on every component of the tree, hidden ones included.
    static void SendMessageAll(engine::SceneObject& object, std::string_view methodName,
                               const std::any& value = {},
                               SendMessageOptions options = SendMessageOptions::RequireReceiver);
    /// Objects that stand on `ignoreLayer` keep their layer, unless it is below 0.
    static void SetLayer(engine::SceneObject& object, int layer, bool includeChildren = false,
                         int ignoreLayer = -1);
    /// "@" and the user's public id, or the hash code when there is none.
    template <typename UserInfo>
    static std::string GetDisplayQuveloId(const UserInfo& userInfo) {
        return "@" + (userInfo.quveloId.empty() ? userInfo.hashCode : userInfo.quveloId);
    }
};

}  // namespace VezeZurozu::Net
