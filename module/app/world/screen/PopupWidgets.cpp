/*
 * Gives popup templates their behaviour: buttons that answer the popup above them, a slide from an
 * edge, texts that scroll when too high, and rows for choices and people. Most of the care goes
 * into `LongText`, whose wish for height depends on the card that in turn asks for that wish.
 */
#include "module/app/world/screen/PopupWidgets.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/screen/UprightLook.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/screen/WorldBasePopup.h"

ENGINE_COMPONENT(QuveloWorld::PopupButton, "QuveloWorld.PopupButton", confirms)
ENGINE_COMPONENT(QuveloWorld::SlideAnimation, "QuveloWorld.SlideAnimation")
ENGINE_COMPONENT(QuveloWorld::LongText, "QuveloWorld.LongText", text, most)
ENGINE_COMPONENT(QuveloWorld::ChoiceRow, "QuveloWorld.ChoiceRow", label, mark)
ENGINE_COMPONENT(QuveloWorld::PersonView, "QuveloWorld.PersonView", face, name, line)

namespace QuveloWorld {

void PopupButton::OnCreate() {
    if (auto* button = Object().Get<engine::Button>()) {
        button->clicked.Add(*this, [this] { Press(); });
    }
}

void PopupButton::Press() {
    auto* popup = Object().GetAbove<WorldBasePopup>();
    if (!popup) return;
    if (confirms) {
        popup->OnConfirm();
    } else {
        popup->OnCancel();
    }
}

void SlideAnimation::OnUpdate(float value) {
    engine::UiRect& rect = engine::UiRect::Of(Object());
    engine::RectForm form = rect.Form();
    // Outside, the far edge lies where the near one will.
    if (form.anchorMin.x == form.anchorMax.x && form.anchorMin.x != 0.5F) {
        // Hung on the right edge, the pivot is 0 at the start, which puts the whole rectangle
        // beyond that edge, and 1 at the end, which puts it inside. On the left it runs from 1 to
        // 0.
        form.pivot.x = form.anchorMin.x == 1 ? value : 1 - value;
    } else {
        form.pivot.y = form.anchorMin.y == 1 ? value : 1 - value;
    }
    rect.SetForm(form);
}

float LongText::RoomOnCard() const {
    const engine::SceneObject* card = Object().Parent();
    const engine::SceneObject* around = card ? card->Parent() : nullptr;
    if (!around || !engine::UiRect::Find(*around)) return INFINITY;
    // `WishOf` comes back to `HeightWish` of this text. The flag makes it answer with nothing
    // there, which ends the circle and leaves the others' height alone.
    isAsking_ = true;
    float others = engine::WishOf(*card, 1).preferred;
    isAsking_ = false;
    constexpr float edge = 12;
    float below = std::abs(engine::UiRect::Find(*card)->Form().position.y);
    // Of 1000 around, with the card 100 from the edge and others needing 300, 588 remain.
    return engine::UiRect::Find(*around)->Height() - below - edge - others;
}

engine::LayoutSize LongText::HeightWish() const {
    if (isAsking_) return {};
    float usual = UprightLook::IsUpright(Object()) ? 2 * most : most;
    float height = text->HeightWish().preferred;
    float room = std::min(usual, RoomOnCard());
    // Cut to whole lines, so that no line is seen by half.
    if (height > room) height = text->WholeLines(room);
    return {height, height, 0};
}

void ChoiceRow::OnIsSelectedChanged(bool value) {
    if (mark) mark->SetActive(value);
}

void PersonView::Show(const std::string& shownName, const std::string& text,
                      const std::string& thumbnail) {
    if (name) name->text = shownName;
    if (line) {
        line->text = text;
        line->Object().SetActive(!text.empty());
    }
    if (face) VezeZurozu::Net::Extensions::ShowPictureOf(*face, thumbnail);
}

}  // namespace QuveloWorld
