/*
 * Edits the frame around a picture by reading it from the controller, changing one value and
 * writing it straight back, so that each step is seen at once. Scale and shape belong to the frame
 * alone, whereas a colour also replaces the background behind it. OnOpened therefore remembers
 * both frame and background, Save compares with the two, and Cancel sets both again.
 */
#include "module/app/media-editor/panels/DecoBorderPresenter.h"

#include <cmath>
#include <utility>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"

ENGINE_COMPONENT(DecoBorderPresenter, "DecoBorderPresenter", decoType, colorCollectionView,
                 colorCellTemplate, shopColorController, screenScaler, customSliderFill,
                 screenScaleText, ratios)
ENGINE_CALLS(DecoBorderPresenter, Save, Cancel)

void DecoBorderPresenter::OnOpened() {
    if (!controller) return Close();
    // First: whatever is set from here on is only tried.
    DecoPopupColorTabPresenter::OnOpened();
    // An untouched frame gets its first colour here, and saving it unchanged changes nothing.
    EditFrame frame = controller->Frame();
    if (frame.colorId.empty()) {
        frame.colorId = ConvertToBgId({1, 1, 1, 1});
    }
    if (frame.ratio.empty()) frame.ratio = "Original";
    controller->SetFrame(frame);
    before_ = frame;
    RefreshColorCells();

    // Set silently, and before the handler is added, so that showing the present value doesn't
    // count as a change by the user.
    screenScaler->SetSilently(frame.scale);
    ShowScale();
    behindBefore_ = Behind();
    screenScaler->changed.Add(*this, [this](float percent) { SetScale(percent); });
    for (const auto& ratio : ratios) {
        // A booth has one of the other shapes from the beginning.
        const std::string& name = ratio->Object().name;
        if (isBooth && (name == "Original" || name == "Full")) ratio->Object().SetActive(false);
        if (keepsShape && name != before_->ratio) ratio->Object().SetActive(false);
        ratio->SetSilently(name == before_->ratio);
        ratio->changed.Add(*this, [this, name](bool isOn) {
            // The toggle that goes off reports too; only the one that goes on writes its name.
            if (!isOn) return;
            // Read afresh, since scale and colour may have changed after opening.
            EditFrame now = controller->Frame();
            now.ratio = name;
            controller->SetFrame(now);
        });
    }
}

void DecoBorderPresenter::SetScale(float percent) {
    EditFrame frame = controller->Frame();
    frame.scale = percent;
    controller->SetFrame(frame);
    ShowScale();
    int whole = int(std::ceil(percent));
    // One tick for each new multiple of ten. From 9.0 to 9.2 the rounded value goes from 9 to 10
    // and ticks; at 9.6 it is still 10 and stays quiet. A quick move from 8 to 12 passes 10
    // without a tick.
    bool isNew = std::exchange(lastWhole_, whole) != whole;
    if (isNew && whole % 10 == 0) HapticUtils::Execute(false);
}

void DecoBorderPresenter::ShowScale() {
    float percent = controller->Frame().scale;
    screenScaleText->text = std::to_string(int(std::ceil(percent)));
    float way =
        engine::UiRect::Find(screenScaler->Object())->Width() / 2 * percent / screenScaler->most;
    // The bar grows from the middle to either side. With a slider 200 wide and a most of 50, 25
    // percent gives 50: a bar 50 wide, shifted by 25. At -25 it is as wide, but shifted by -25.
    customSliderFill->SetWidth(std::abs(way));
    customSliderFill->SetPosition({way / 2, 0});
}

Backdrop DecoBorderPresenter::Behind() { return KivraAdapter::Get<IBgController>()->Background(); }

/// A background covers the frame's own.
std::string DecoBorderPresenter::CurrentColorId() const {
    const Backdrop behind = Behind();
    bool isCovered = !behind.id.empty() && !behind.IsTransparent();
    return isCovered ? behind.id : controller->Frame().colorId;
}

void DecoBorderPresenter::OnColor(CellProperty /*slot*/, engine::Color color) {
    EditFrame frame = controller->Frame();
    frame.colorId = ConvertToBgId(color);
    // The background goes along with the colour: left as it was, it would go on covering the one
    // just chosen.
    SetAround(frame, isBooth ? Backdrop::Of({}) : Backdrop());
}

void DecoBorderPresenter::SetAround(const EditFrame& frame, const Backdrop& behind) {
    controller->SetFrame(frame);
    KivraAdapter::Get<IBgController>()->SetBackground(behind);
}

std::function<void()> DecoBorderPresenter::Restorer() {
    // Frame and background are copied at this call and come back together, since OnColor changes
    // both.
    return [this, frame = controller->Frame(), behind = Behind()] { SetAround(frame, behind); };
}

void DecoBorderPresenter::Save() {
    // The picture may have gone with its screen.
    if (!before_ || IsClosing()) return Close();
    EditFrame now = controller->Frame();
    bool hasNewShape = now.ratio != before_->ratio;
    // Both are compared, because a colour may have replaced the background while the frame ended
    // up the same.
    if (now == before_ && Behind() == behindBefore_) return Close();
    Close(std::make_shared<QuveloContent>(QuveloContent::Default(Object().name, {})));
    // Raised only after the popup has been told to close, and only for another shape; a new scale
    // or colour doesn't raise it.
    if (hasNewShape) OnChangedRatio.Raise();
}

void DecoBorderPresenter::Cancel() {
    // Without before_ the popup never got as far as changing anything, and the controller may be
    // null.
    if (before_ && !IsClosing()) SetAround(*before_, behindBefore_);
    Close();
}
