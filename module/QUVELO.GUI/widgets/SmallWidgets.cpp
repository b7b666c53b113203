/*
 * Holds the behaviour of several small components that don't depend on each other: a badge for
 * news, an object shown for a period or a few seconds, a picture button, a wider touch area and a
 * bar at the screen's edge. What they share is the pattern of setting up in a start, create or
 * enable call and then reacting to a timer, a pointer event or a call from outside.
 */
#include "module/QUVELO.GUI/widgets/SmallWidgets.h"

#include "engine/base/Date.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO.GUI/shapes/Gradient.h"

ENGINE_COMPONENT(ObjNotification, "ObjNotification", key, newIcon, iconOffset)
ENGINE_CALLS(ObjNotification, Close)
ENGINE_COMPONENT(PeriodicShow, "PeriodicShow", from, to, isLocalTime, checkInterval)
ENGINE_COMPONENT(DisableAfterSomeSeconds, "DisableAfterSomeSeconds", seconds)
ENGINE_COMPONENT(ImageButton, "ImageButton", interactable, normalColor, pressedColor, disabledColor,
                 onClick)
ENGINE_COMPONENT(ExpendRaycastArea, "ExpendRaycastArea", expend)
ENGINE_ENUM(NavigationBarForCollectionView::Direction, Bottom, Top)
ENGINE_COMPONENT(NavigationBarForCollectionView, "NavigationBarForCollectionView", direction,
                 keepNormalizedHeight)

using engine::Date;
using engine::UiRect;

namespace {
// Being a constant at file level, it registers its function during program start, before a button
// needs it.
const TextureDownloaderExtensions::Register<ImageButton> showsTextures(
    [](ImageButton& button, const engine::Shared<engine::Texture>& texture) {
        button.texture = texture;
        // Keeps a texture from staying unseen behind an unset colour, without overwriting a tint.
        if (button.color == engine::Color()) button.color = {1, 1, 1, 1};
    });
}  // namespace

// --- What is new -----------------------------------------------------------------------------------

void ObjNotification::OnStart() {
    // The base class sets itself up first, even when no badge follows.
    FitRectByTextSize::OnStart();
    // No icon to copy, or a stored value of at least 1, means there is nothing to show.
    if (!newIcon || NativePreference::GetInt(key) >= 1) return;
    badge_ = engine::Instantiate(*newIcon, &Object());
    badge_->SetActive(true);
    UiRect::Of(*badge_).SetPosition(iconOffset);
}

void ObjNotification::Close() {
    if (badge_) engine::Destroy(*badge_);
    // This stored number, not the missing badge, is what keeps the news closed at the next start.
    NativePreference::SetInt(key, 1);
}

// --- For a time ------------------------------------------------------------------------------------

int PeriodicShow::State() const {
    Date now = isLocalTime ? Date::Now() : Date::UtcNow();
    std::optional<Date> begins = Date::Read(from);
    std::optional<Date> ends = Date::Read(to);
    // The start is tested first, so if the two dates are swapped, a moment between them gives -1.
    if (begins && now.Ticks() < begins->Ticks()) return -1;
    return ends && now.Ticks() > ends->Ticks() ? 1 : 0;
}

void PeriodicShow::OnCreate() {
    for (const std::string& date : {from, to}) {
        // An unreadable date is only reported; State then treats that side as unlimited.
        if (!Date::Read(date)) engine::Log::Error(Object().Path() + " has no date in " + date);
    }
    int state = State();
    // Sets the state at once instead of waiting for the first check.
    Object().SetActive(state == 0);
    if (state == 1) return;
    checks_ = engine::Every(*this, double(checkInterval), [this](float) { Check(); }, 1);
}

void PeriodicShow::Check() {
    int state = State();
    // After the end no later time can bring the object back, so checking stops; the line below
    // still hides it.
    if (state == 1) checks_.End();
    if (Object().Active() != (state == 0)) Object().SetActive(state == 0);
}

void DisableAfterSomeSeconds::OnEnable() {
    // The handle is kept because the header's OnDisable ends the countdown through it.
    timer_ = engine::After(*this, double(seconds), [this] { Object().SetActive(false); });
}

// --- Touches ---------------------------------------------------------------------------------------

void ImageButton::SetInteractable(bool value) {
    // Setting the same value again must not recolour, or a button held down would lose its pressed
    // tint.
    if (value == interactable) return;
    interactable = value;
    UpdateColor();
}
void ImageButton::OnPress(const engine::PointerEvent&) {
    if (IsInteractable()) color = pressedColor;
}
void ImageButton::OnRelease(const engine::PointerEvent&) {
    // The finger's release restores the tint only while the button is usable, so one disabled
    // during the press keeps its disabled colour.
    if (IsInteractable()) color = normalColor;
}
void ImageButton::OnClick(const engine::PointerEvent&) {
    if (IsInteractable()) onClick.Raise();
}

void ExpendRaycastArea::OnStart() {
    auto& box = engine::SceneObject::Create("EXPEND_BOX", Object());
    box.SetPlace(0);
    box.Add<EmptyBox>();
    // The insets are negative, so the box outgrows its parent: 100 by 40 with `expend` 20 becomes
    // 140 by 80.
    UiRect::Of(box).Fill({-expend, -expend, -expend, -expend});
}

// --- At the screen's edge --------------------------------------------------------------------------

void NavigationBarForCollectionView::OnCreate() {
    UiRect& bar = UiRect::Of(Object());
    float inset = QuveloScreen::SafeArea().y;
    float display = QuveloScreen::OriginalScreenSize().y;
    // The inset is added to the bar's present height, so a second run would add it again.
    float height = bar.Height() + inset;
    float place = bar.Position().y + inset;
    if (direction == Direction::Top) {
        place = 0;
    } else if (keepNormalizedHeight > 0 && height > display) {
        height = display * keepNormalizedHeight;
        // Replaces the place worked out above: a bar of 1000 with inset 40, display 900 and share
        // 0.5 gets height 450 and place 490.
        place = height + inset;
    }
    bar.SetHeight(height);
    bar.SetPosition({bar.Position().x, place});
}
