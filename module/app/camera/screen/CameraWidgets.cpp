/*
 * Shows the AR camera's picture and drives the controls around it. The preview lends the session's
 * camera a texture as its target, and has to do so again for each new session. The shutter asks
 * the record controller for its progress every frame, but only between StartRecord() and
 * StopRecord(). The row of modes lets its list hold the chosen index: a snap or a call from
 * outside sets it there, and the list's event then centres the cell and tells listeners.
 */
#include "module/app/camera/screen/CameraWidgets.h"

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/KIVRA/ACConst.h"
#include "module/QUVELO.Common/camera/SoftEdges.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/camera/screen/CameraConst.h"

using Quvelo::UI::CollectionView;

ENGINE_COMPONENT(CameraPreview, "CameraPreview")
ENGINE_COMPONENT(CameraRecordButton, "CameraRecordButton", maxRecordingTime, progress, stopButton)
ENGINE_COMPONENT(SelectCenterCellScrollView, "SelectCenterCellScrollView", labels, cell)
ENGINE_COMPONENT(AdjustAlphaView, "AdjustAlphaView", normalAlpha, dimmedAlpha, button, graphics)

// --- What the camera sees --------------------------------------------------------------------------

void CameraPreview::OnCreate() {
    auto size = [] { return engine::Vector2(engine::Screen::Width(), engine::Screen::Height()); };
    // Before the first Show() there is no texture to fit, and that call reads the size itself.
    engine::Watch(*this, size, [this](auto) {
        if (texture_) Show();
    });
}

void CameraPreview::Show() {
    const float most = KIVRA::ACConst::Grade() <= KIVRA::ARSystemGrade::F ? 720 : 750;
    const engine::Vector2 screen(engine::Screen::Width(), engine::Screen::Height());
    // The shorter side is held to the limit and the shape is kept; smaller screens aren't
    // enlarged. With a limit of 750, 1500 x 3200 becomes 750 x 1600, while 600 x 1200 stays.
    const engine::Vector2 size = screen * std::min(most / std::min(screen.x, screen.y), 1.0F);
    // Without alpha: what lies below needs no drawing.
    if (!texture_) {
        texture_ = engine::RenderTarget::Borrow(int(size.x), int(size.y),
                                                {.format = engine::PixelFormat::Rgb24});
    }
    // Matters for a texture from an earlier call, which is kept and only changes its size.
    texture_->Resize(int(size.x), int(size.y));
    Object().Get<engine::Picture>()->texture = texture_;
    auto* render = KivraAdapter::Get<IRenderController>();
    // Without a session the picture has its texture all the same; a later Show() ties the camera
    // to it.
    if (!render) return;
    render->ArCamera().target = texture_;
    engine::SceneObject& eye = render->ArCamera().Object();
    // Show() runs again for the same camera when the screen's size changes, and must not add a
    // second one.
    if (!eye.Get<SoftEdges>()) eye.Add<SoftEdges>();
}

/// An editor goes on with the same camera.
void CameraPreview::OnDestroy() {
    auto* render = KivraAdapter::Get<IRenderController>();
    // Only a target that is still this texture is taken away; one that somebody else has set since
    // stays.
    if (render && texture_ && render->ArCamera().target == texture_)
        render->ArCamera().target = nullptr;
}

// --- The shutter -----------------------------------------------------------------------------------

void CameraRecordButton::StartRecord() {
    constexpr float recordingSize = 180;
    // Must be set before ShowProgress() starts, as both of its loops end once it is false.
    isRecording_ = true;
    stopButton->SetActive(false);
    Resize(recordingSize);
    Start(ShowProgress());
}

void CameraRecordButton::StopRecord() {
    constexpr float idleSize = 136;
    // A second call, or one without a start, changes nothing. Clearing the flag is also what ends
    // ShowProgress().
    if (!std::exchange(isRecording_, false)) return;
    stopButton->SetActive(false);
    Resize(idleSize);
}

void CameraRecordButton::Resize(float size) {
    progress->fillAmount = 0;
    // Held as a reference that can be tested, since the button may be gone before the 0.3 seconds
    // are over.
    engine::Ref<engine::UiRect> rect(engine::UiRect::Find(Object()));
    QuveloTween::Tween(
        [rect, from = rect->Width(), size](float share) {
            // From 136 to 180, a share of 0.5 gives 158. The clamp keeps the size between both
            // ends.
            if (rect)
                rect->SetSize(
                    engine::Vector2(from + (size - from) * std::clamp(share, 0.0F, 1.0F)));
        },
        0.3F, 0, EaseType::easeInOutQuad);
}

engine::Routine CameraRecordButton::ShowProgress() {
    // The button outlives the session while its screen closes.
    auto share = [] {
        auto* record = KivraAdapter::Get<IRecordController>();
        // Zero without a session also lets the first loop below end.
        return record ? record->Progress() : 0;
    };
    // The former recording's share, until the new one has begun.
    while (isRecording_ && share() >= 0.01F) co_await engine::NextFrame{};
    while (isRecording_) {
        progress->fillAmount = share();
        // Cut to whole seconds: of 60, a share of 0.125 is 7.5 and counts as 7. The comparison
        // below is strict, so the stop button appears one whole second after the minimum's: for a
        // minimum of 3 it would come at 4.
        int seconds = int(progress->fillAmount * float(maxRecordingTime));
        if (seconds > int(CameraConst::MinRecordSecs)) stopButton->SetActive(true);
        co_await engine::NextFrame{};
    }
}

// --- Modes -----------------------------------------------------------------------------------------

CollectionView& SelectCenterCellScrollView::View() const { return *Object().Get<CollectionView>(); }

void SelectCenterCellScrollView::OnCreate() {
    // It is only the pattern that GetCellView() hands to the list, not a mode to be seen.
    cell->Object().SetActive(false);
    View().SetDelegate(this);
    // A swipe that comes to rest only sets the index; centring and telling follow from the event
    // below, just as when code sets it.
    View().scrollerSnapped.Add(
        *this, [this](int /*slot*/, int item, auto* /*cell*/) { View().SetSelectedIndex(item); });
    View().SelectedIndexChanged.Add(*this, [this] {
        // isReady_ is still false at the first choice, so that one jumps into place; later ones
        // glide.
        Center(!std::exchange(isReady_, true));
        changed.Raise();
    });
}

int SelectCenterCellScrollView::CurrentIndex() const { return View().SelectedIndex(); }
void SelectCenterCellScrollView::SetCurrentIndex(int index) { View().SetSelectedIndex(index); }

void SelectCenterCellScrollView::Center(bool atOnce) {
    using Tween = CollectionView::TweenType;
    // On its way it isn't drawn to the modes that it passes.
    View().snapping = false;
    // Snapping returns only through this callback. Were it left off, swipes would no longer settle
    // on a mode and so choose none.
    View().JumpToDataIndex(CurrentIndex(), 0.5F, 0.5F, false,
                           atOnce ? Tween::immediate : Tween::easeInOutQuad, 0.3F,
                           [this] { View().snapping = true; });
}

int SelectCenterCellScrollView::GetNumberOfCells(Quvelo::UI::CollectionViewBase& /*scroller*/) {
    return int(labels.size());
}

Quvelo::UI::CollectionViewCell* SelectCenterCellScrollView::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int /*cellIndex*/) {
    auto* mode = scroller.GetCellView(*cell);
    // The index must lie within the labels, whose number GetNumberOfCells() reports.
    mode->SetData(Localization::Get(labels[size_t(dataIndex)]));
    return mode;
}

// --- Paler -----------------------------------------------------------------------------------------

void AdjustAlphaView::AdjustAlpha(bool isActive) {
    button->interactable = isActive;
    // Only alpha is replaced, so each graphic keeps its own tint.
    for (const auto& graphic : graphics) graphic->color.a = isActive ? normalAlpha : dimmedAlpha;
}
