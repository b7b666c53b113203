#pragma once

#include <functional>

#include "engine/base/Answer.h"

/// What the user lets the application do.
class NativePermission {
public:
    enum class Type : int32_t { CAMERA, MICROPHONE, CAMERAROLL, PHONE_STATE, VIBRATE };
    enum class State : int32_t { ALLOWED, DENIED };
    enum class Result : int32_t {
        ALLOWED,
        /// Not now.
        DENIED_TEMPORARY,
        /// Never again: the shell opens the settings.
        DENIED
    };

    static engine::Result<State> CheckPermission(Type type);
    /// An error when the phone couldn't ask: then nobody has refused anything.
    static engine::Answer<Result> RequestPermission(Type type);
};
