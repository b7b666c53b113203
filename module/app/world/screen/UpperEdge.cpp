/*
 * Each late frame it gathers what is occupied on the screen, then walks the `AtUpperEdge` parts,
 * the more urgent kinds first, and finds a place for all but the fixed ones. `taken_` grows along
 * that walk, so its order decides who makes way. `Home()` tells where a part would stand,
 * `PlaceFor()` where it may, and `MoveTo()` eases it there. Rectangles are in pixels with y
 * growing upward, but offsets and widths of the parts are in design units, so the canvas scale
 * stands between them. `HasPlaceFor()` and `Depth()` rely on what the last walk left.
 */
#include "module/app/world/screen/UpperEdge.h"

#include <algorithm>
#include <utility>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "module/QUVELO.GUI/widgets/ConstraintSizeFitter.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/WorldTutorialController.h"

ENGINE_ENUM(QuveloWorld::AtUpperEdge::Kind, Fixed, Hint, Strip, Question, Log, Toast, News)
ENGINE_COMPONENT(QuveloWorld::AtUpperEdge, "QuveloWorld.AtUpperEdge", kind)
ENGINE_COMPONENT(QuveloWorld::UpperEdge, "QuveloWorld.UpperEdge")

namespace QuveloWorld {

using engine::Rect;
using engine::UiRect;
using engine::Vector2;

namespace {

// Edges that just touch do not meet. With one box ending at 100 and the next beginning at 110,
// they meet for a `between` of 12, but not of 10.
bool Meet(const Rect& a, const Rect& b, float between = 0) {
    return a.x < b.x + b.width + between && b.x < a.x + a.width + between &&
           a.y < b.y + b.height + between && b.y < a.y + a.height + between;
}

}  // namespace

// --- What stands there -----------------------------------------------------------------------------

Rect AtUpperEdge::Home() {
    UiRect& rect = UiRect::Of(Object());
    // Turned meanwhile, the template gave it another place.
    if (rect.Position() != place_) {
        // Somebody other than `MoveTo()` set the position, so the old offset says nothing about
        // it. The next move jumps instead of gliding.
        moved_ = {};
        isNew_ = true;
    }
    // Not by its own box, which grows as it comes.
    Rect own = rect.InParent();
    const engine::SceneObject& above = *Object().Parent();
    // Without `moved_` this is the box at its usual place, however far it is pushed down now.
    Vector2 low(above.PointToWorld({own.x - moved_.x, own.y - moved_.y, 0}));
    Vector2 high(
        above.PointToWorld({own.x - moved_.x + own.width, own.y - moved_.y + own.height, 0}));
    if (kind != Kind::Log) return {low.x, low.y, high.x - low.x, high.y - low.y};
    // A corner of the HUD, whose rectangle is larger than what is seen of it.
    const auto* seen = Object().GetBelow<engine::Graphic>();
    Vector2 size = seen ? Vector2(seen->Rect().Box().width, seen->Rect().Box().height) : Vector2();
    // Pushed down it has fewer lines. Measured by these it would go back at once, and come again.
    height_ = size.y;
    // At home the present height counts; away from it the value can only grow. A log of 300 that
    // shows 180 when pushed down is still measured as 300.
    heightAtHome_ = moved_ == Vector2() ? height_ : std::max(heightAtHome_, height_);
    return {low.x, high.y - heightAtHome_, size.x, heightAtHome_};
}

void AtUpperEdge::MoveTo(Vector2 way) {
    constexpr float speed = 12;
    UiRect& rect = UiRect::Of(Object());
    Vector2 missing = way - moved_;
    // At 60 frames a second this covers a fifth of the way: 20 of 100 units. The cap at 1 keeps a
    // long frame from overshooting, and the last unit is done in one go.
    if (!std::exchange(isNew_, false) && glm::length(missing) > 1)
        missing *= std::min(speed * float(engine::Time::UnscaledDelta()), 1.0F);
    moved_ += missing;
    if (missing != Vector2()) rect.SetPosition(rect.Position() + missing);
    // Read back after setting, as `Home()` compares it exactly.
    place_ = rect.Position();
}

void AtUpperEdge::Narrow(float room) {
    auto* fitter = Object().Get<VezeZurozu::Net::ConstraintSizeFitter>();
    if (!fitter) return;
    // Kept once, before the first change, so that the width can grow back when there is room
    // again.
    if (!widest_) widest_ = fitter->widthMax;
    // Beside a button words need more.
    const float least = kind == Kind::Strip ? 400 : 280;
    // Too little room is not used at all: with a widest of 600, a room of 450 gives 450, but 250
    // gives 600 again.
    fitter->widthMax = room < least ? *widest_ : std::min(*widest_, room);
}

// --- Where the next one goes -----------------------------------------------------------------------

float UpperEdge::Gap() const {
    constexpr float units = 12;
    return units * Object().Get<engine::Canvas>()->Scale();
}

/// Those that are more urgent stay where they are.
Rect UpperEdge::Below(Kind kind, Rect place, bool seesLog) const {
    const float gap = Gap();
    auto isInTheWay = [&](const Taken& other) {
        // Moved down, a place is exactly one gap away. Without this slack a rounding error could
        // find the same one in the way again, and the loop would not end.
        constexpr float rounding = 0.5F;
        if (other.kind == Kind::Log && !seesLog) return false;
        // During the walk no later kind is in the list yet. `HasPlaceFor()` asks when the list is
        // full, and there this keeps less urgent ones from counting.
        return other.kind <= kind && Meet(place, other.place, gap - rounding);
    };
    auto other = std::ranges::find_if(taken_, isInTheWay);
    for (; other != taken_.end(); other = std::ranges::find_if(taken_, isInTheWay)) {
        // It only ever goes down, so what it has passed cannot be in the way again. Below one at
        // 900, with a gap of 12 and a height of 50, it comes to 838.
        place.y = other->place.y - gap - place.height;
    }
    return place;
}

Rect UpperEdge::Beside(Rect place) const {
    Rect safe = engine::Screen::SafeArea();
    float left = safe.x + Gap();
    float right = safe.x + safe.width - Gap();
    for (const Rect& column : columns_) {
        if (column.y >= place.y + place.height || column.y + column.height <= place.y) continue;
        bool isLeft = column.Center().x < safe.Center().x;
        float least = isLeft ? std::max(left, column.x + column.width + Gap()) : left;
        float most = isLeft ? right : std::min(right, column.x - Gap());
        // A column that would leave less than the width is ignored, and the limits found so far
        // stay.
        if (most - least < place.width) continue;
        left = least;
        right = most;
    }
    // Something wider than the row starts at `left`; `std::clamp` needs an upper limit that is not
    // below the lower one.
    place.x = std::clamp(place.x, left, std::max(left, right - place.width));
    return place;
}

// Of each panel at this height the wider side counts, and of these the smallest. A panel from 600
// to 1000 in a safe area from 0 to 1000 leaves 600, less 25 for a gap of 12.
float UpperEdge::RoomBesidePanels(const Rect& place) const {
    // A little less, for rounding.
    const float gaps = 2 * Gap() + 1;
    Rect safe = engine::Screen::SafeArea();
    float room = safe.width - gaps;
    for (const Rect& panel : panels_) {
        if (panel.y >= place.y + place.height || panel.y + panel.height <= place.y) continue;
        float left = panel.x - safe.x;
        float right = safe.x + safe.width - panel.x - panel.width;
        room = std::min(room, std::max(left, right) - gaps);
    }
    return room;
}

float UpperEdge::RoomBesideColumns(const Rect& place) const {
    Rect safe = engine::Screen::SafeArea();
    float left = safe.x;
    float right = safe.x + safe.width;
    for (const Rect& column : columns_) {
        if (column.y >= place.y + place.height || column.y + column.height <= place.y) continue;
        if (column.Center().x < safe.Center().x) {
            left = std::max(left, column.x + column.width);
        } else {
            right = std::min(right, column.x);
        }
    }
    // May be negative when columns leave nothing; `Narrow()` then takes the full width.
    return right - left - 2 * Gap() - 1;
}

Rect UpperEdge::PlaceFor(AtUpperEdge& what) const {
    // The log is left out here, so that whoever can stand beside it need not go below it.
    const Rect first = Below(what.kind, what.Home(), false);
    if (what.kind == Kind::Log || what.kind == Kind::Hint) return first;
    // Who steps aside may come below other buttons, and beside other columns.
    auto stepAside = [&](bool seesLog) {
        Rect place = first;
        // It ends with `Below()`: stepping aside may have brought it under something else that is
        // taken.
        for (int i = 0; i < 2; ++i) place = Below(what.kind, Beside(place), seesLog);
        return place;
    };
    Rect place = stepAside(true);
    // Rather over the log than not at all.
    return what.kind == Kind::Toast && !IsGood(what.kind, place) ? stepAside(false) : place;
}

void UpperEdge::OnLateFrame() {
    taken_.clear();
    columns_ = FreeScreen::Read();
    panels_ = FreeScreen::Panels();
    for (const auto& [corner, box] : FreeScreen::Hud()) {
        // As the first kind these push down every other one.
        if (corner.starts_with("Top")) taken_.push_back({Kind::Fixed, box});
        if (corner == "CenterRight") columns_.push_back(box);
    }
    std::vector<AtUpperEdge*> all = engine::Scenes::All<AtUpperEdge>();
    // Stable, so that parts of the same kind keep the order in which the scene gave them.
    std::ranges::stable_sort(all, {}, &AtUpperEdge::kind);
    auto log = std::ranges::find(all, Kind::Log, &AtUpperEdge::kind);
    // Strips and questions are placed before the log is in `taken_`; they know of it by this
    // column.
    if (log != all.end()) columns_.push_back((*log)->Home());

    Rect safe = engine::Screen::SafeArea();
    bool isTurned = std::exchange(safe_, safe) != safe;
    float depth = 0;
    for (AtUpperEdge* each : all) {
        Rect place = each->Home();
        if (each->kind != Kind::Fixed) {
            Vector2 home(place.x, place.y);
            const float scale = Object().Get<engine::Canvas>()->Scale();
            float room = RoomBesidePanels(place);
            if (each->kind > Kind::Log) {
                // Where it stands now, not at home: pushed down, it may be beside other columns.
                Rect present(place.x, place.y + each->moved_.y * scale, place.width, place.height);
                room = std::min(room, RoomBesideColumns(present));
            }
            each->Narrow(room / scale);
            each->isNew_ = each->isNew_ || isTurned;
            place = PlaceFor(*each);
            each->hasPlace_ = IsGood(each->kind, place);
            // They go where they were.
            bool waits = each->kind == Kind::Toast || each->kind == Kind::News;
            // Neither moved nor entered as taken, so it takes no room from those after it. Other
            // kinds accept even a bad place.
            if (!each->hasPlace_ && waits) continue;
            each->MoveTo((Vector2(place.x, place.y) - home) / scale);
        }
        if (each->kind == Kind::Log) {
            // It was placed by its height at home, but takes up only what is seen below the same
            // top edge. A place at 500 of height 300, with 180 seen, becomes 620 and 180.
            place.y += place.height - each->height_;
            place.height = each->height_;
        }
        taken_.push_back({each->kind, place});
        bool comesAndGoes = each->kind != Kind::Fixed && each->kind != Kind::Log;
        if (comesAndGoes) depth = std::max(depth, safe.y + safe.height - place.y);
    }
    constexpr float speed = 12;
    depth_ += (depth - depth_) * std::min(speed * float(engine::Time::UnscaledDelta()), 1.0F);
}

// --- Who may come ----------------------------------------------------------------------------------

/// In the upper half; and what nobody has asked for covers nothing that is read.
bool UpperEdge::IsGood(Kind kind, const Rect& place) {
    if (place.y < engine::Screen::SafeArea().Center().y) return false;
    // Read afresh, as `columns_` also holds the log and the box at "CenterRight".
    return kind != Kind::News || std::ranges::none_of(FreeScreen::Read(), [&](const Rect& read) {
               return Meet(place, read);
           });
}

bool UpperEdge::IsSeen() {
    return !engine::Scenes::First<LoadingScreen>() &&
           !engine::Scenes::First<WorldTutorialController>();
}

bool UpperEdge::HasPlaceFor(const engine::SceneObject& what) {
    auto* edge = engine::Scenes::First<UpperEdge>();
    auto* guest = what.Get<AtUpperEdge>();
    if (!IsSeen()) return false;
    if (!edge || !guest) return true;
    // One in the scene may be in `taken_` itself, and `PlaceFor()` would find it in its own way.
    // So the answer of the last walk counts for it.
    return what.InScene() ? guest->hasPlace_ : IsGood(guest->kind, edge->PlaceFor(*guest));
}

float UpperEdge::Depth() {
    auto* edge = engine::Scenes::First<UpperEdge>();
    return edge ? edge->depth_ : 0;
}

}  // namespace QuveloWorld
