#pragma once

#include <any>
#include <string_view>

#include "engine/base/Format.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Common/text/Strings.h"

namespace VezeZurozu::Net {

enum class SendMessageOptions : uint8_t { RequireReceiver, DontRequireReceiver };

/// `Extensions` of rooms has these, too.
class BaseExtensions {
public:
    /// Calls the listed operation on every component of the tree, hidden ones included.
    static void SendMessageAll(engine::SceneObject& object, std::string_view methodName,
                               const std::any& value = {},
                               SendMessageOptions options = SendMessageOptions::RequireReceiver);
    /// Objects that stand on `ignoreLayer` keep their layer, unless it is below 0.
    static void SetLayer(engine::SceneObject& object, int layer, bool includeChildren = false,
                         int ignoreLayer = -1);
    /// Shows a value that is read again each frame, on one line, while the label lives.
    template <typename Read>
    static void ObserveTextWithoutNewline(engine::Label& text, Read value,
                                          std::string_view format = "{0}") {
        engine::Watch(
            text, std::move(value),
            [&text, format = std::string(format.empty() ? "{0}" : format)](const auto& now) {
                text.text = Strings::EscapeLinebreak(engine::Format(format, now));
            });
    }
    /// "@" and the user's public id, or the hash code when there is none. "" without both.
    template <typename UserInfo>
    static std::string GetDisplayQuveloId(const UserInfo& userInfo) {
        const std::string& id = userInfo.quveloId.empty() ? userInfo.hashCode : userInfo.quveloId;
        return id.empty() ? id : "@" + id;
    }
};

}  // namespace VezeZurozu::Net
