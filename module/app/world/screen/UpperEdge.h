#pragma once

#include <optional>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace QuveloWorld {

/// On whatever stands at the upper edge of a room's screen. It says what it is; where it stands `UpperEdge` decides.
class AtUpperEdge : public engine::Component {
public:
    /// The first ones get the highest places.
    enum class Kind : uint8_t {
        /// Stays where its template has it, as clocks and rows of players do.
        Fixed,
        /// A few words below a button.
        Hint,
        /// What the user is at, and the way out of it.
        Strip,
        /// Somebody waits for an answer.
        Question,
        /// The chat log. It stays where it is when words come that go by themselves: they stand beside or below it.
        Log,
        /// What came of something that the user did.
        Toast,
        /// What the room tells unasked. It never covers what is read.
        News,
    };
    Kind kind = Kind::Fixed;

    /// How far it stands below its usual place, in design units.
    float Lower() const { return -moved_.y; }

    void OnEnable() override { isNew_ = true; }

private:
    friend class UpperEdge;
    /// Where it stands unless it has to make way, in pixels.
    engine::Rect Home();
    void MoveTo(engine::Vector2 way);
    /// No wider than that, in design units, as far as its words still fit.
    void Narrow(float room);

    /// By its template.
    std::optional<float> widest_;
    /// From its place in the template, and where it is by that.
    engine::Vector2 moved_;
    engine::Vector2 place_;
    /// How high the log is, and how high it would be at home.
    float height_ = 0;
    float heightAtHome_ = 0;
    bool isNew_ = true;
    bool hasPlace_ = true;
};

/// Beside a room's canvas. Owns the upper edge of its screen: knows all that stands there, and gives each who comes the
/// highest place that is free.
class UpperEdge : public engine::Component {
public:
    /// After whatever moves the HUD, before `FreeScreen`.
    static constexpr int Order = 140;

    /// False while people wait for the room or are taught something.
    static bool IsSeen();
    /// Whether something may come now, or stay.
    static bool HasPlaceFor(const engine::SceneObject& what);
    /// How far down those reach who come and go, in pixels. It changes slowly, as what hangs over people follows it.
    static float Depth();

    void OnLateFrame() override;

private:
    using Kind = AtUpperEdge::Kind;
    /// In pixels, as all rectangles here.
    struct Taken {
        Kind kind;
        engine::Rect place;
    };

    float Gap() const;
    engine::Rect PlaceFor(AtUpperEdge& what) const;
    engine::Rect Below(Kind kind, engine::Rect place, bool seesLog = true) const;
    engine::Rect Beside(engine::Rect place) const;
    /// How much of a row there the open panels leave.
    float RoomBesidePanels(const engine::Rect& place) const;
    /// The same for columns of buttons, and the log.
    float RoomBesideColumns(const engine::Rect& place) const;
    static bool IsGood(Kind kind, const engine::Rect& place);

    std::vector<Taken> taken_;
    /// What others stand beside, if there is room.
    std::vector<engine::Rect> columns_;
    std::vector<engine::Rect> panels_;
    engine::Rect safe_;
    float depth_ = 0;
};

}  // namespace QuveloWorld
