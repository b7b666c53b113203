#pragma once

#include <functional>
#include <string>

#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A line over the world with one button, which tells what the user is in the middle of and leads out of it. Closing it
/// is the business of whoever opened it.
class WorldActionStrip : public WorldBasePopup {
public:
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Label> button;

    /// Texts are shown as they are.
    void SetData(const std::string& shownText, const std::string& buttonText,
                 std::function<void()> action);
    /// Then only the button is left.
    void HideText();
    void OnClickAction();

    /// For what the user is in the middle of: private talks close it with all else, and after them it goes on. `open` is
    /// called whenever it is missing, also now.
    static void KeepOpen(const engine::Tracked& owner, std::function<bool()> isMissing,
                         std::function<void()> open);

protected:
    void OnClosed() override { action_ = nullptr; }

private:
    std::function<void()> action_;
};

/// Offers to get out of a vehicle and the like.
class WorldExitContentsPopup : public WorldActionStrip {
public:
    static WorldExitContentsPopup* Create(const std::string& title, const std::string& buttonText,
                                          std::function<void()> action,
                                          LAYER layer = LAYER::CONTENTS);
};

/// Describes a special mode and offers what can be done in it.
class WorldModeMenuPopup : public WorldActionStrip {
public:
    static WorldModeMenuPopup* Create(const std::string& description, const std::string& buttonText,
                                      std::function<void()> action, LAYER layer = LAYER::CONTENTS);
    static void CloseActive(LAYER layer = LAYER::CONTENTS) {
        WorldBasePopup::CloseActive<WorldModeMenuPopup>(layer);
    }
};

}  // namespace QuveloWorld
