#pragma once

#include <functional>
#include <string>

#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Asks or tells something: `if (co_await WorldSystemPopup::Ask({.text = "QW_…", .cancel = "QW_…"}))`.
class WorldSystemPopup : public WorldBasePopup {
public:
    /// Keys of the worlds' texts, or texts as they are.
    struct Content {
        std::string title;
        std::string text;
        /// "OK" unless set.
        std::string confirm;
        /// Without it there is one button.
        std::string cancel;
        /// Once what it asks about is over it goes, and nobody has agreed.
        std::function<bool()> isCurrent;
    };

    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> message;
    engine::Ref<engine::Label> confirm;
    engine::Ref<engine::Label> cancel;

    /// Not open yet; null without a room's screen.
    static WorldSystemPopup* Create(const Content& content, LAYER layer = LAYER::POPUP);
    /// Opens one; where that isn't possible, nobody agrees.
    static End Ask(const Content& content, float autoClose = 0);

    void SetContent(const Content& content);
    /// Both buttons look alike, the agreeing one first: two ways to go on, none of which is to give up.
    void ApplyChoosePopupLookAndFeel();
};

}  // namespace QuveloWorld
