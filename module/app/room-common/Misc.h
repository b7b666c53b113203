#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/app/world-protocol/Forward.h"

namespace VezeZurozu::Net {

/// What worlds and parties share.
class Misc {
public:
    /// Whether one of the two is the beginning of the other.
    static bool StartsWith(std::string_view a, std::string_view b) {
        return a.starts_with(b) || b.starts_with(a);
    }
    /// Runs it a second time when it throws, and only logs it when that throws too.
    static void RetryActionOnException(const std::function<void()>& action,
                                       std::string_view logHeader);
    /// For links that are shared.
    static std::string_view LanguageCode();
    /// What the service knows a kind of report by. For links use `engine::Url::Escape`.
    static std::string_view GetReportTypeString(qwpb::ReportType reportType);

    /// Seconds since 1970 by the clock of the room's server; outside of rooms the device's.
    static double ServerTime();

    // --- The account that stands for the makers of official maps

    using Account = std::optional<QuveloSimpleUserInfo>;
    /// Its user id, by the service's mode, region and language.
    static std::string_view GetOfficialAccountSupportCode();
    /// Tells a known one at once, and in any case once more when it has been looked up again; none when it
    /// wasn't found.
    static void GetOfficialAccount(std::function<void(const Account&)> result);
    static void ClearOfficialAccount();

    // --- Effects

    /// Seconds of the longest one in the tree.
    static float GetParticleDuration(engine::SceneObject* root);
    /// Shows an effect of the common pool. It stays with the caller unless it ends by itself, at the earliest
    /// after a second; only then, or when there is none, `onComplete` is called.
    static engine::Routine PlayEffect(std::string key, engine::Ref<engine::SceneObject> parent,
                                      float delay, bool autoDestroy,
                                      std::function<void(engine::SceneObject&)> onLoad = {},
                                      std::function<void()> onComplete = {});
};

}  // namespace VezeZurozu::Net
