/*
 * Turns the reported states into one start and one end call for each unbroken run of gesture
 * states.
 */
#include "module/app/avatar/GestureAnimBehaviour.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(VezeZurozu::Net::GestureAnimBehaviour, "VezeZurozu.Net.GestureAnimBehaviour")

void VezeZurozu::Net::GestureAnimBehaviour::OnStateFrame(std::string_view state, int /*layer*/) {
    bool isGesture = state == "ACTION1" || state == "ACTION2";
    if (isGesture == std::exchange(_isGesture, isGesture)) return;
    const auto& told = isGesture ? onStartGesture : onEndGesture;
    // Either handler may be unset.
    if (told) told();
}
