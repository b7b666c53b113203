/*
 * Turns fingers on the three handles of a bar into proposed changes of an item's time. Each handle
 * reports its way since it was pressed; the bar converts that to milliseconds and raises it
 * together with the time from before the drag. Whoever listens sets the item's time and calls
 * Show, which lays out the bar from it.
 */
#include "module/app/regional-ugc-facecode/editor/UGCTimelineItem.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Gesture.h"

ENGINE_COMPONENT(QuveloHesparo::UGCHandle, "QuveloHesparo.UGCHandle")
ENGINE_COMPONENT(QuveloHesparo::UGCTimelineItem, "QuveloHesparo.UGCTimelineItem", bar, middle,
                 mLeftBar, mRightBar, mStartTimeTxt, mEndTimeTxt, mBorder, mIcon, mText)

namespace QuveloHesparo {

void UGCHandle::OnDrag(const engine::PointerEvent& event) {
    // On tablets its screen is scaled.
    auto at = [this](engine::ScreenPoint point) {
        return engine::Canvas::PointOn(Object(), point).value_or(engine::Vector2()).x;
    };
    // The way since the press, not since the last event, so listeners must add it to where the
    // drag began.
    moved.Raise(at(event.position) - at(event.pressPosition));
}

void UGCTimelineItem::OnCreate() {
    Follow(*middle, FilmTime::Drag::Whole);
    Follow(*mLeftBar, FilmTime::Drag::Begin);
    Follow(*mRightBar, FilmTime::Drag::End);
    FollowRest();
    SetSelected(false);
}

// At 50 units a second, 90 units are 1.8 s. The flag stays until a drag of any handle ends.
void UGCTimelineItem::FollowRest() {
    auto& rest = middle->Object().Add<engine::Gesture>(
        [](engine::Gesture& gesture) { gesture.kind = engine::Gesture::Kind::LongPress; });
    rest.changed.Add(*this, [this, &rest] {
        constexpr float narrow = 90;
        bool hasRested = rest.Now() == engine::Gesture::State::Ended;
        if (movesByEnds && hasRested && bar->Width() <= narrow) isLongPress_ = true;
    });
}

// Notes the time before raising anything, since each later move counts from it. Trimming raises no
// `taken`, but every drag ends with `left`.
void UGCTimelineItem::Follow(UGCHandle& handle, FilmTime::Drag drag) {
    handle.tapped.Add(*this, [this, drag] { tapped.Raise(drag); });
    handle.taken.Add(*this, [this, drag] {
        if (item) before_ = item->time;
        if (isLongPress_ || drag == FilmTime::Drag::Whole) taken.Raise();
    });
    handle.moved.Add(*this, [this, drag](float units) {
        // Whole hundredths of a second.
        constexpr int32_t step = 10;
        // Cuts towards zero: 33.3 units at 50 a second give 66 hundredths, so 660 ms, and -33.3
        // give -660.
        int32_t by = int32_t(std::trunc(units / perSecond * 100)) * step;
        if (item) dragged.Raise(before_, isLongPress_ ? FilmTime::Drag::Whole : drag, by);
    });
    handle.left.Add(*this, [this] {
        isLongPress_ = false;
        left.Raise();
    });
}

// Needs the item. From 1200 to 3000 ms at 50 units a second, the bar lies at 60 and is 90 wide.
void UGCTimelineItem::Show(double from, double to) {
    const FilmTime& time = item->time;
    bar->SetPosition({float(time.on) / 1000 * perSecond, bar->Position().y});
    bar->SetWidth(float(time.off - time.on) / 1000 * perSecond);
    mStartTimeTxt->text = engine::Format("{0:0.0}s", {from});
    mEndTimeTxt->text = engine::Format("{0:0.0}s", {to});
}

void UGCTimelineItem::SetSelected(bool isSelected) {
    for (engine::SceneObject* object : {mBorder.Get(), &mLeftBar->Object(), &mRightBar->Object()})
        object->SetActive(isSelected);
}

// Copies the picture at the strip's height and repeats the copy. A 100 by 200 picture on a 300 by
// 60 strip becomes 30 wide and appears ten times. The minimum of 1 keeps a very narrow picture
// from giving a target without width.
void UGCTimelineItem::ShowAlong(engine::Picture& strip, engine::Texture& shown) {
    engine::Vector2 size = engine::UiRect::Of(strip.Object()).Size();
    float width = std::max(size.y * float(shown.Width()) / float(shown.Height()), 1.0F);
    auto still = engine::Make<engine::RenderTarget>(int(std::ceil(width)), int(std::ceil(size.y)));
    engine::Draw::Blit(shown, *still);
    still->wrap = engine::Wrap::Repeat;
    strip.texture = still;
    strip.window = {0, 0, size.x / width, 1};
}

}  // namespace QuveloHesparo
