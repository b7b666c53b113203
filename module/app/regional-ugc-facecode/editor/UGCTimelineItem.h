#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/regional-vlog/film/FilmItem.h"

namespace QuveloHesparo {

/// Tells how far a finger has taken it to the right, in design units. Lists around it don't scroll meanwhile.
class UGCHandle : public engine::Component, public engine::PointerListener {
public:
    engine::Event<> tapped;
    engine::Event<> taken;
    engine::Event<float> moved;
    engine::Event<> left;

    int PointerKinds() const override { return Clicks | Drags; }
    void OnClick(const engine::PointerEvent&) override { tapped.Raise(); }
    void OnDragBegin(const engine::PointerEvent&) override { taken.Raise(); }
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent&) override { left.Raise(); }
};

/// When something is in a film, as a bar that fingers move and trim. It keeps no times: its editor gives the item others,
/// and has it show them.
class UGCTimelineItem : public engine::Component {
public:
    engine::Ref<engine::UiRect> bar;
    engine::Ref<UGCHandle> middle;
    engine::Ref<UGCHandle> mLeftBar;
    engine::Ref<UGCHandle> mRightBar;
    engine::Ref<engine::Label> mStartTimeTxt;
    engine::Ref<engine::Label> mEndTimeTxt;
    engine::Ref<engine::SceneObject> mBorder;
    engine::Ref<engine::Picture> mIcon;
    engine::Ref<engine::Label> mText;

    /// What it stands for, and how many units a second is wide. Set while it is made.
    engine::Ref<FilmItem> item;
    float perSecond = 50;
    /// Once a finger has rested on a short bar, its ends move it.
    bool movesByEnds = true;

    /// Which end, or all of it.
    engine::Event<FilmTime::Drag> tapped;
    /// As a whole, to another time.
    engine::Event<> taken;
    /// What a finger does to the time that the item had when it was taken, in milliseconds.
    engine::Event<const FilmTime&, FilmTime::Drag, int32_t> dragged;
    engine::Event<> left;

    /// From one second to the other; the labels may tell others.
    void Show(double from, double to);
    void SetSelected(bool isSelected);

    /// A picture as it looks now, side by side along a strip.
    static void ShowAlong(engine::Picture& strip, engine::Texture& shown);

    void OnCreate() override;

private:
    void Follow(UGCHandle& handle, FilmTime::Drag drag);
    void FollowRest();

    FilmTime before_;
    /// A finger has rested on a short bar: its ends move it now, instead of trimming it.
    bool isLongPress_ = false;
};

}  // namespace QuveloHesparo
