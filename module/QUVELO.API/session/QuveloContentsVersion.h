#pragma once

#include <string>
#include <string_view>

#include "engine/base/Key.h"
#include "engine/scene/Routine.h"

/// Versions of five areas of the content, with which screens see whether theirs has changed since they last showed
/// it.
struct QuveloContentsVersion {
    std::string content;
    std::string room;
    std::string gesture;
    std::string booth;
    std::string vezeZurozu;

    // Known once `GetContentsVersion` has run.

    bool contentIsUpdated = false;
    bool roomIsUpdated = false;
    bool gestureIsUpdated = false;
    bool boothIsUpdated = false;
    bool vezeZurozuIsUpdated = false;

    // Where the version last shown is kept.

    static inline const engine::HeldKey CONTENTS_KEY{"QUVELO.CONTENTS.VERSION.CONTENTS"};
    static inline const engine::HeldKey ROOM_KEY{"QUVELO.CONTENTS.VERSION.ROOM"};
    static inline const engine::HeldKey GESTURE_KEY{"QUVELO.CONTENTS.VERSION.GESTURE"};
    static inline const engine::HeldKey BOOTH_KEY{"QUVELO.CONTENTS.VERSION.BOOTH"};
    static inline const engine::HeldKey VEZEZUROZU_KEY{"QUVELO.CONTENTS.VERSION.VEZEZUROZU"};

    static const QuveloContentsVersion& Instance();
    /// Asks the service.
    static engine::Routine GetContentsVersion();
    static bool CheckUpdated(const engine::Key& key, std::string_view currentVersion);
    /// The present version of the key's area has been shown.
    static void UpdateContentVersion(const engine::Key& key);
};
