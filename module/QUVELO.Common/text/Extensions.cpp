/*
 * Passes a named call and a layer change on to a scene object, logging an error when a required
 * receiver is missing.
 */
#include "module/QUVELO.Common/text/Extensions.h"

#include "module/QUVELO.Common/base/Debug.h"

namespace VezeZurozu::Net {

void BaseExtensions::SendMessageAll(engine::SceneObject& object, std::string_view methodName,
                                    const std::any& value, SendMessageOptions options) {
    bool found = object.Call(methodName, value);
    if (!found && options == SendMessageOptions::RequireReceiver) {
        Debug::LogErrorFormat("SendMessage {0} has no receiver!", methodName);
    }
}

void BaseExtensions::SetLayer(engine::SceneObject& object, int layer, bool includeChildren,
                              int ignoreLayer) {
    if (!includeChildren) return object.SetLayer(layer);
    // The root takes the layer whatever ignoreLayer says; the filter belongs to the walk below.
    // With ignoreLayer 5, an object met there on layer 5 keeps it.
    object.SetLayer(layer);
    object.Walk([layer, ignoreLayer](engine::SceneObject& each) {
        if (ignoreLayer < 0 || each.Layer() != ignoreLayer) each.SetLayer(layer);
    });
}

}  // namespace VezeZurozu::Net
