#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Routine.h"

/// Versions of what five screens show, so that each can tell that there is something new.
struct QuveloContentsVersion {
    static constexpr const char* CONTENTS_KEY = "QUVELO.CONTENTS.VERSION.CONTENTS";
    static constexpr const char* ROOM_KEY = "QUVELO.CONTENTS.VERSION.ROOM";
    static constexpr const char* GESTURE_KEY = "QUVELO.CONTENTS.VERSION.GESTURE";
    static constexpr const char* BOOTH_KEY = "QUVELO.CONTENTS.VERSION.BOOTH";
    static constexpr const char* VEZEZUROZU_KEY = "QUVELO.CONTENTS.VERSION.VEZEZUROZU";

    std::string content;
    std::string room;
    std::string gesture;
    std::string booth;
    std::string vezeZurozu;

    bool contentIsUpdated = false;
    bool roomIsUpdated = false;
    bool gestureIsUpdated = false;
    bool boothIsUpdated = false;
    bool vezeZurozuIsUpdated = false;

    static const QuveloContentsVersion& Instance();
    /// Asks the service; a failure changes nothing.
    static engine::Routine GetContentsVersion();
    /// Whether the screen with this key last showed another version.
    static bool CheckUpdated(std::string_view key, std::string_view currentVersion);
    /// The screen with this key shows the present version.
    static void UpdateContentVersion(std::string_view key);
};
