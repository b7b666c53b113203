#pragma once

#include <concepts>
#include <string_view>

#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"

namespace VezeZurozu::Net {

/// From the back to the front; of one kind, nearer ones cover farther ones. The first two count as one.
enum class HoverKind : uint8_t { Name, State, Object, Record, Loss, Bubble, FunAction };

/// A canvas that stands over something, goes with it and ends with it. It is always turned to the camera, and
/// shrinks less than things do with their distance. What hangs over something that is seen is seen itself,
/// except for texts that would cover others.
class Hovering : public engine::Component {
public:
    /// After everything has moved, the camera too.
    static constexpr int Order = 200;

    engine::Ref<engine::SceneObject> over;
    HoverKind kind = HoverKind::Name;
    /// From the object's point, turned with its heading. Metres.
    engine::Vector3 offset;
    bool isShown = true;

    /// A copy of the template `content/<name>`, which has the component; null without one.
    template <std::derived_from<Hovering> T = Hovering>
    static T* Add(std::string_view name, engine::SceneObject& over, HoverKind kind,
                  engine::Vector3 offset = {}) {
        engine::SceneObject* copy = Copy(name, over, kind, offset);
        return copy ? copy->Get<T>() : nullptr;
    }
    /// As long as somebody hides a kind, none of it is seen. Ends with the owner.
    static void HideAll(HoverKind kind, const engine::Tracked& owner, bool hides = true);
    /// The part of the screen that nothing covers, in pixels; the safe area until somebody tells it.
    static void SetFreePart(engine::Rect part);

    void OnStart() override { Place(); }
    void OnLateFrame() override { Place(); }

protected:
    /// What has to be seen of it, in its own space.
    virtual engine::Rect Seen() const;

private:
    static engine::SceneObject* Copy(std::string_view name, engine::SceneObject& over,
                                     HoverKind kind, engine::Vector3 offset);
    void Place();
    /// False: it would be read as somebody else's, or not at all.
    bool StayInFreePart(const engine::Camera& camera);
};

}  // namespace VezeZurozu::Net
