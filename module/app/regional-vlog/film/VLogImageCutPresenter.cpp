/*
 * Lets the user place a picture under a centred frame and cuts out what the frame covers.
 * Initialize fits the picture into a fixed box and sets the first frame; tabs and the corner then
 * change the frame, while drags and pinches change the picture. Two images show the same texture
 * and are moved and sized together, and mBgImage is the one whose position and size are read back.
 * Save turns frame and picture from screen units into shares of the texture, so the cut has the
 * texture's own resolution.
 */
#include "module/app/regional-vlog/film/VLogImageCutPresenter.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(QuveloHesparo::VLogImageCutPresenter, "QuveloHesparo.VLogImageCutPresenter",
                 background, mBgImage, mBotImage, area, mCutMask, mLines, mCorner, mRatioTab)
ENGINE_CALLS(QuveloHesparo::VLogImageCutPresenter, Save)
ENGINE_ENUM(QuveloHesparo::VLogImageCutPresenter::CutRatioEnum, None, Auto, Ratio9To16, Ratio3To4,
            Ratio1To1, Ratio4To3, Ratio16To9)

namespace QuveloHesparo {

using engine::Gesture;
using engine::UiRect;
using engine::Vector2;

namespace {

constexpr Vector2 box{742, 952};
constexpr float border = 8;

Vector2 SizeOf(const engine::Texture& picture) {
    return {float(picture.Width()), float(picture.Height())};
}

}  // namespace

void VLogImageCutPresenter::OnCreate() {
    Recognise(area->Object(), Gesture::Kind::Drag, &VLogImageCutPresenter::OnPan);
    Recognise(area->Object(), Gesture::Kind::Pinch, &VLogImageCutPresenter::OnPinch);
    Recognise(*mCorner, Gesture::Kind::Drag, &VLogImageCutPresenter::OnCorner);
    for (auto* tab : mRatioTab->GetAllBelow<engine::Toggle>()) {
        tab->changed.Add(*this, [this, tab](bool isOn) {
            // The object's name must be that of an enum value, such as Ratio3To4; a toggle with
            // another name does nothing. The toggle that goes off reports too and is passed over.
            auto ratio = engine::ReadEnum<CutRatioEnum>(tab->Object().name);
            if (isOn && ratio) SetEditViewRatio(*ratio);
        });
    }
}

void VLogImageCutPresenter::Recognise(engine::SceneObject& object, Gesture::Kind kind,
                                      void (VLogImageCutPresenter::*handler)(const Gesture&)) {
    object.Add<Gesture>([&](Gesture& gesture) {
        gesture.kind = kind;
        gesture.threshold = 0;
        gesture.changed.Add(*this, [this, &gesture, handler] { (this->*handler)(gesture); });
    });
}

void VLogImageCutPresenter::Initialize(engine::Shared<engine::Texture> picture) {
    picture_ = std::move(picture);
    mBgImage->texture = mBotImage->texture = picture_;
    Vector2 size = SizeOf(*picture_);
    fitted_ = glm::floor(size * std::min(box.x / size.x, box.y / size.y));
    for (auto& image : {mBgImage, mBotImage}) UiRect::Of(image->Object()).SetSize(fitted_);
    area->SetSize(fitted_ + border);
    // SetEditViewRatio returns early when the ratio is unchanged, so without this a second picture
    // would keep the frame of the first if Auto was already chosen.
    ratio_ = CutRatioEnum::None;
    SetEditViewRatio(CutRatioEnum::Auto);
}

// Runs the free setup first, since Frame needs fitted_, and then overrides what it showed: no
// tabs, no corner, and the shape of the target.
void VLogImageCutPresenter::Initialize(engine::Shared<engine::Texture> picture, Vector2 target) {
    Initialize(std::move(picture));
    mRatioTab->SetActive(false);
    ratio_ = CutRatioEnum::None;
    mCorner->SetActive(false);
    Frame(target.x / target.y);
}

// --- The frame -------------------------------------------------------------------------------------

void VLogImageCutPresenter::SetEditViewRatio(CutRatioEnum ratio) {
    // Indexed by the enum's value, so both must keep the same order. Auto doesn't read its entry:
    // it starts from the picture's own shape.
    static constexpr float shapes[] = {0, 0, 9.0F / 16, 3.0F / 4, 1, 4.0F / 3, 16.0F / 9};
    if (std::exchange(ratio_, ratio) == ratio) return;
    mCorner->SetActive(ratio == CutRatioEnum::Auto);
    Frame(ratio == CutRatioEnum::Auto ? fitted_.x / fitted_.y : shapes[size_t(ratio)]);
}

void VLogImageCutPresenter::Frame(float shape) {
    // The frame touches the picture on two sides. A picture fitted to 742 by 371 has the shape 2;
    // for a square frame 2 <= 1 is false, so the height rules and the frame is 371 by 371.
    bool isWide = fitted_.x / fitted_.y <= shape;
    frame_ = glm::floor(isWide ? Vector2(fitted_.x, fitted_.x / shape)
                               : Vector2(shape * fitted_.y, fitted_.y));
    ShowFrame(frame_);
    Place(UiRect::Of(mBgImage->Object()).Position());
}

void VLogImageCutPresenter::ShowFrame(Vector2 size) {
    mCutMask->SetSize(size);
    for (size_t i = 0; i < mLines.size(); ++i) {
        float share = float(i % 2 + 1) / 3;
        mLines[i]->SetPosition(i < 2 ? Vector2(size.x * share, 0) : Vector2(0, size.y * share));
    }
    UiRect::Of(*mCorner).SetPosition(Vector2(size.x, -size.y) / 2.0F);
}

void VLogImageCutPresenter::OnCorner(const Gesture& gesture) {
    constexpr float smallest = 100;
    // The flipped y makes a drag to the lower right enlarge the frame. Each event adds the way
    // moved to frame_, which therefore stays as it was until the drag ends.
    Vector2 way = engine::Canvas::Units(Object(), {gesture.Moved()}) * Vector2(1, -1);
    Vector2 size = glm::clamp(frame_ + way, Vector2(smallest), fitted_);
    ShowFrame(size);
    if (gesture.Now() != Gesture::State::Ended) return;
    frame_ = glm::floor(size);
    Place(UiRect::Of(mBgImage->Object()).Position());
}

// --- The picture below it --------------------------------------------------------------------------

/// The frame never shows what isn't the picture's.
void VLogImageCutPresenter::Place(Vector2 position) {
    // Half of what the picture has beyond the frame is the room on each side. With a picture 952
    // high and a frame 401 high it can move 275.5 up or down. The limit can't be negative, as the
    // frame is at most fitted_ and the picture at least that.
    Vector2 limit = (UiRect::Of(mBgImage->Object()).Size() - mCutMask->Size()) / 2.0F;
    position = glm::clamp(position, -limit, limit);
    for (auto& image : {mBgImage, mBotImage}) UiRect::Of(image->Object()).SetPosition(position);
}

void VLogImageCutPresenter::OnPan(const Gesture& gesture) {
    UiRect& rect = UiRect::Of(mBgImage->Object());
    if (gesture.Now() == Gesture::State::Began) before_ = rect.Position();
    if (gesture.Now() == Gesture::State::Moving)
        Place(before_ + engine::Canvas::Units(Object(), {gesture.Moved()}));
}

void VLogImageCutPresenter::OnPinch(const Gesture& gesture) {
    constexpr float largest = 5;
    UiRect& rect = UiRect::Of(mBgImage->Object());
    if (gesture.Now() == Gesture::State::Began) taken_ = rect.Width();
    // Between one and five times the fitted width. The size is worked out anew from fitted_, so
    // repeated pinches don't distort the shape.
    float width = std::clamp(taken_ * gesture.Scale(), fitted_.x, largest * fitted_.x);
    for (auto& image : {mBgImage, mBotImage})
        UiRect::Of(image->Object()).SetSize(fitted_ * (width / fitted_.x));
    // A smaller picture may have left the frame partly uncovered, so its position is limited
    // again.
    if (gesture.Now() == Gesture::State::Ended) Place(rect.Position());
}

void VLogImageCutPresenter::Save() {
    const UiRect& rect = UiRect::Of(mBgImage->Object());
    // Shares of the whole picture, from its bottom left.
    Vector2 share = glm::min(frame_ / rect.Size(), Vector2(1));
    // Moving the picture one way moves the cut the other way, hence the minus. If the frame covers
    // half the width and the picture is centred, the cut begins at 0.25; the clamp keeps rounding
    // from pushing it over the edge.
    Vector2 begin =
        glm::clamp((1.0F - share) / 2.0F - rect.Position() / rect.Size(), Vector2(0), 1.0F - share);
    Vector2 size = glm::max(glm::round(share * SizeOf(*picture_)), Vector2(1));
    auto cut = engine::RenderTarget::Borrow(int(size.x), int(size.y));
    engine::Draw::Blit(*picture_, *cut, nullptr, 0, {begin.x, begin.y, share.x, share.y});
    Close(engine::Make<engine::Texture>(cut->Read()));
}

}  // namespace QuveloHesparo
