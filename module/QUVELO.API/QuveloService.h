#pragma once

#include <string>

#include "engine/base/Event.h"

/// Who this device is to the service.
class QuveloService {
public:
    /// The device id that the shell gave, sent with every request.
    static const std::string& DUID();
    static void SetDUID(std::string duid);

    /// An answer that says that the user isn't signed in (any more).
    struct Unauthorized {
        int status = 401;
        std::string text;
    };
    static engine::Event<const Unauthorized&>& NotAuthorized();
};
