/*
 * Shows tutorial bubbles one at a time beside their targets and remembers in the preferences which
 * have been seen. ShowIfNeed copies the bubble pattern, keeps it in place with a watch and lets
 * ListenTo arrange how it closes. Closing goes through Drop, which removes the bubble, stores its
 * key as seen and returns the index of the following item; CloseToolTip hands that index back to
 * ShowIfNeed, so items form a chain. shown_ and shownIndex_ describe the one open bubble and
 * change together.
 */
#include "module/app/widgets/ToolTipManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangleButton.h"

using engine::SceneObject;
using engine::UiRect;
using engine::Vector2;

ENGINE_RECORD(ToolTipManager::Item, key, target, button, isUp, useLongPress, seconds, nextItemIndex)
ENGINE_COMPONENT(ToolTipManager, "ToolTipManager", guideMesssageBoxes, bubble)

bool ToolTipManager::CheckEverSeen(int index) const {
    // An index outside the list counts as seen. That is how a chain ends: a next index of -1 shows
    // nothing.
    if (index < 0 || index >= std::ssize(guideMesssageBoxes)) return true;
    // With this setting on, the stored marks are ignored and each item counts as unseen.
    if (PreferenceUtils::SettingsAlwaysOnTutorial().Value()) return false;
    return NativePreference::GetInt(engine::Key(guideMesssageBoxes[size_t(index)].key)) == 1;
}

void ToolTipManager::SetTarget(int index, SceneObject& target) {
    if (index >= 0 && index < std::ssize(guideMesssageBoxes))
        guideMesssageBoxes[size_t(index)].target = target;
}

void ToolTipManager::ShowIfNeed(int index) {
    if (CheckEverSeen(index)) return;
    const Item item = guideMesssageBoxes[size_t(index)];
    // Without a target nothing is shown, and the item is not marked as seen, so it can still come
    // later.
    if (!item.target) return;
    // Comes in place of what that one offers next.
    Drop();
    SceneObject& made = engine::Instantiate(*bubble, bubble->Parent());
    made.name = item.key;
    made.SetActive(true);
    // Also when the phone is turned.
    engine::Watch(
        made,
        [parent = made.Parent(), target = item.target] {
            if (!target) return engine::Vector4();
            // The layer's size and the target's place in it are watched as one value, so a change
            // of either places the bubble again.
            return engine::Vector4(UiRect::Find(*parent)->Size(),
                                   Vector2(parent->PointToLocal(target->Position())));
        },
        [this, &made, item](engine::Vector4) {
            // A target that has gone yields a zero vector above, which may count as a change;
            // there is nothing to stand beside then.
            if (item.target) Place(made, item);
        });
    shown_ = made;
    shownIndex_ = index;
    ListenTo(item, made);
    // Held by a Ref because the bubble can be closed before the second of fading in is over.
    engine::Ref<engine::Fade> fade(made.GetOrAdd<engine::Fade>());
    fade->alpha = 0;
    QuveloTween::Tween(
        [fade](float share) {
            if (fade) fade->alpha = share;
        },
        1, 0, EaseType::easeInOutQuad);
}

/// Beside the target, as large as its text, with its tail at the target's middle.
void ToolTipManager::Place(SceneObject& made, const Item& item) const {
    constexpr Vector2 padding(32, 26);
    constexpr float widest = 686;
    constexpr float edge = 25;
    auto& text = *made.Child("Text")->Get<engine::Label>();
    text.text = Localization::Get(item.key);
    // The text gets at most 686 - 2 * 32 = 622; longer text wraps and makes the bubble taller
    // instead.
    const float width = std::min(text.PreferredSize().x + 1, widest - 2 * padding.x);
    const Vector2 size = Vector2(width, text.PreferredSize(width).y) + 2.0F * padding;

    const UiRect& layer = *UiRect::Find(*made.Parent());
    const engine::Rect target = UiRect::Find(*item.target)->Local();
    auto inLayer = [&](float x, float y) {
        return Vector2(made.Parent()->PointToLocal(item.target->PointToWorld({x, y, 0})));
    };
    const float x = target.x + target.width / 2;
    // The point that the tail touches: the middle of the target's top edge when the bubble stands
    // above it, of its bottom edge otherwise.
    const Vector2 end = inLayer(x, item.isUp ? target.y + target.height : target.y);
    const engine::Rect room = layer.Local();
    const float half = size.x / 2 + edge;
    // Keeps the bubble 25 from the sides. In a layer from -375 to 375, a bubble 686 wide has a
    // half of 368, so its middle stays between -7 and 7. In a layer too narrow for it, max keeps
    // the upper limit from falling below the lower one, which std::clamp does not allow.
    const float middle =
        std::clamp(end.x, room.x + half, std::max(room.x + half, room.x + room.width - half));

    // A bubble above its target points down, and one below points up.
    SceneObject& tail = *made.Child(item.isUp ? "Down" : "Up");
    tail.SetActive(true);
    UiRect& rect = *UiRect::Find(made);
    rect.SetAnchors({0.5F, 0.5F}, {0.5F, 0.5F});
    // The pivot lies on the edge that faces the target, so the height of the text does not move
    // that edge.
    rect.SetPivot({0.5F, item.isUp ? 0.0F : 1.0F});
    rect.SetSize(size);
    const float gap = UiRect::Find(tail)->Height() * (item.isUp ? 1.0F : -1.0F);
    made.SetLocalPosition({middle, end.y + gap, 0});
    UiRect& tailRect = *UiRect::Find(tail);
    // Makes up for the clamping: with the target's middle at 100 and the bubble's at 7, the tail
    // moves 93 to the right.
    tailRect.SetPosition({end.x - middle, tailRect.Position().y});
}

void ToolTipManager::ListenTo(const Item& item, SceneObject& made) {
    auto close = [this] { CloseToolTip(); };
    // Timed bubbles close by themselves or at a touch anywhere; the others wait until the control
    // they explain is used.
    if (item.seconds > 0) {
        engine::After(made, item.seconds, close);
        engine::Watch(
            made, [] { return !engine::Input::Touches().empty(); },
            [close](bool isTouched) {
                // The state at the start is skipped, so the touch that brought up the bubble does
                // not close it. Lifting the finger reports false and is ignored; the next touch
                // closes it.
                if (isTouched) close();
            },
            engine::First::Skip);
        return;
    }
    SceneObject& taught = item.button ? *item.button : *item.target;
    // The target may be just a part of the control, such as its picture, so the parent is tried
    // next. The first one with a known control is used.
    for (SceneObject* object : {&taught, taught.Parent()}) {
        if (auto* button = object->Get<engine::Button>()) {
            // Listening in the name of the bubble ties the connection to it and not to the
            // manager, which outlasts many bubbles.
            button->clicked.Add(made, close);
        } else if (auto* round = object->Get<RoundedRectangleButton>()) {
            round->OnClicked.Add(made, close);
            if (item.useLongPress) round->onLongPressed.Add(made, close);
        } else if (auto* toggle = object->Get<engine::Toggle>()) {
            toggle->changed.Add(made, [close](bool isOn) {
                // Switching off is not what the bubble asked for, so it stays open.
                if (isOn) close();
            });
        } else {
            continue;
        }
        return;
    }
    engine::Log::Warning("Fail to add tooltip button event");
}

void ToolTipManager::CloseGuide(int index) {
    // For an item that is not the one showing this does nothing, and does not mark it as seen
    // either.
    if (shownIndex_ == index) CloseToolTip();
}

void ToolTipManager::CloseToolTip() { ShowIfNeed(Drop()); }

int ToolTipManager::Drop() {
    if (!shown_) return -1;
    // Both fields are emptied as they are read, so that no later call finds a bubble that is being
    // destroyed.
    engine::Destroy(*std::exchange(shown_, {}));
    const Item& item = guideMesssageBoxes[size_t(std::exchange(shownIndex_, -1))];
    // The 1 is what CheckEverSeen compares with. It is stored also when another bubble took this
    // one's place.
    NativePreference::SetInt(engine::Key(item.key), 1);
    return item.nextItemIndex;
}
