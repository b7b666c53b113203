#pragma once

#include <concepts>
#include <string_view>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/scene/SceneObject.h"
#include "module/app/room-common/HoverLayout.h"

namespace VezeZurozu::Net {

/// From the back to the front; of one kind, nearer ones cover farther ones. The first two count as one.
enum class HoverKind : uint8_t { Name, State, Object, Record, Loss, Bubble, FunAction };

/// A canvas that stands over something, goes with it and ends with it. It is always turned to the camera, and
/// shrinks less than things do with their distance. All are laid out together: whole, in the free part of the screen,
/// and none on another one.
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
    /// The part of the screen where there is room, and what stands there; in pixels. An empty one: the safe area.
    static void SetFreePart(engine::Rect part, std::vector<engine::Rect> taken = {});

    void OnStart() override { Place(); }
    /// The first one in a frame gives all of them their places.
    void OnLateFrame() override;

protected:
    /// What has to be seen of it, in its own space.
    virtual engine::Rect Seen() const;
    /// Whether it takes a place now.
    virtual bool IsThere() const { return isShown; }
    /// Over a thing that the user can touch, also when that is behind the camera.
    virtual bool IsAlwaysSeen() const { return false; }
    /// A touch on it does something now, so names make way for it.
    virtual bool IsButton() const { return false; }
    /// What it shows now may have more room.
    void Grow() { size_ = 1; }

private:
    static engine::SceneObject* Copy(std::string_view name, engine::SceneObject& over,
                                     HoverKind kind, engine::Vector3 offset);
    /// Where it hangs if nothing is in the way; false when it isn't seen.
    bool Place();
    HoverBox Box(const engine::Camera& camera) const;
    void MoveTo(const HoverBox& box, const engine::Rect& free, const engine::Camera& camera);
    static void PlaceAll();
    /// The user's own goes while he says something: there is no room for both above the face.
    static void HideOwnNames(std::vector<Hovering*>& shown);

    /// Out of the way of others, in pixels; where it goes, and where it is on the way there.
    engine::Vector2 aside_;
    engine::Vector2 moved_;
    float size_ = 1;
    double coveredAt_ = -1e9;
    bool wasSeen_ = false;
};

}  // namespace VezeZurozu::Net
