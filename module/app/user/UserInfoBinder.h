#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Label.h"

/// Shows one thing about the signed-in user in the label or picture beside it.
class UserInfoBinder : public engine::Component {
public:
    enum class Type : int32_t {
        ProfileImage,
        Coin,
        Vokk,
        HashCode,
        /// These two are written once.
        SupportCode,
        AppVersion,
        UserName,
        StatusMessage,
    };
    /// Which; "type" is the component's own name in templates.
    Type userField = Type::ProfileImage;

    void OnStart() override;
};
