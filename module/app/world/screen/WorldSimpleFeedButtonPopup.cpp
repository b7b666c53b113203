/*
 * Keeps one event for all popups of this type, so a listener to Pressed() hears the click
 * whichever instance was clicked.
 */
#include "module/app/world/screen/WorldSimpleFeedButtonPopup.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldSimpleFeedButtonPopup, "QuveloWorld.WorldSimpleFeedButtonPopup",
                 button)
ENGINE_CALLS(QuveloWorld::WorldSimpleFeedButtonPopup, OnClickSimpleFeed)

namespace QuveloWorld {

namespace {
engine::Global<engine::Event<>> pressed;
}  // namespace

engine::Event<>& WorldSimpleFeedButtonPopup::Pressed() { return *pressed; }

}  // namespace QuveloWorld
