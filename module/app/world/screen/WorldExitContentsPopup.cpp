/*
 * Fills a strip of one text and one button, runs its action on a click, and can bring it back for
 * as long as a condition asks for it. Both Create methods go through MakeStrip and differ only in
 * the popup's type. SetData stores the action that OnClickAction runs, and OnClosed drops it.
 */
#include "module/app/world/screen/WorldExitContentsPopup.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Layout.h"
#include "module/app/state/WorldFlags.h"

ENGINE_RECORD(QuveloWorld::WorldActionStrip, text, button)
ENGINE_CALLS(QuveloWorld::WorldActionStrip, OnClickAction)
ENGINE_COMPONENT(QuveloWorld::WorldExitContentsPopup, "QuveloWorld.WorldExitContentsPopup")
ENGINE_COMPONENT(QuveloWorld::WorldModeMenuPopup, "QuveloWorld.WorldModeMenuPopup")

namespace QuveloWorld {

namespace {

template <typename T>
T* MakeStrip(const std::string& text, const std::string& buttonText, std::function<void()> action,
             WorldBasePopup::LAYER layer) {
    T* strip = WorldBasePopup::Create<T>(layer);
    // Where no popup could be made, the action is dropped and the caller gets null.
    if (strip) strip->SetData(text, buttonText, std::move(action));
    return strip;
}

}  // namespace

void WorldActionStrip::SetData(const std::string& shownText, const std::string& buttonText,
                               std::function<void()> action) {
    text->text = shownText;
    button->text = buttonText;
    action_ = std::move(action);
}

void WorldActionStrip::HideText() {
    auto& row = *text->Object().Parent()->Get<engine::LineLayout>();
    // x and z are the paddings at the two sides; made equal, they frame the lone button evenly.
    // SetData doesn't undo this or show the text again.
    row.padding.x = row.padding.z;
    text->Object().SetActive(false);
}

// Runs a copy: closing the strip from inside the action empties action_ through OnClosed, and the
// running function has to outlive that. A click after closing finds nothing to call.
void WorldActionStrip::OnClickAction() {
    // It may close this one.
    if (auto action = action_) action();
}

void WorldActionStrip::KeepOpen(const engine::Tracked& owner, std::function<bool()> isMissing,
                                std::function<void()> open) {
    // While either flag is set the answer is false, even if the strip is missing. Once both are
    // clear and it is still missing, the answer turns true and `open` runs again.
    auto isWanted = [isMissing = std::move(isMissing)] {
        return isMissing() && !WorldFlags::Is(isOneToOne) && !WorldFlags::Is(isViverAve);
    };
    engine::Watch(owner, isWanted, [open = std::move(open)](bool isWantedNow) {
        if (isWantedNow) open();
    });
}

WorldExitContentsPopup* WorldExitContentsPopup::Create(const std::string& title,
                                                       const std::string& buttonText,
                                                       std::function<void()> action, LAYER layer) {
    return MakeStrip<WorldExitContentsPopup>(title, buttonText, std::move(action), layer);
}

WorldModeMenuPopup* WorldModeMenuPopup::Create(const std::string& description,
                                               const std::string& buttonText,
                                               std::function<void()> action, LAYER layer) {
    return MakeStrip<WorldModeMenuPopup>(description, buttonText, std::move(action), layer);
}

}  // namespace QuveloWorld
