/*
 * Lets a person write into a field through the device's keyboard, or choose one of several texts
 * from a list that opens. While a field is focused, OnFrame copies the keyboard's text into it,
 * and what code sets goes back to the keyboard, so that the two agree. A dropdown keeps no flag
 * for being open: the activity of its list says so, and Open makes the rows that Close removes.
 */
#include "engine/ui/TextField.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/scene/Scenes.h"

ENGINE_COMPONENT(engine::TextField, "engine.TextField", label, placeholder, limit, severalLines,
                 secret, changed, ended, text)
ENGINE_COMPONENT(engine::Dropdown, "engine.Dropdown", options, choice, label, list, changed)

namespace engine {

void TextField::Focus() {
    if (focused_) return;
    // The keyboard is one: whoever had it loses it.
    for (TextField* other : Scenes::All<TextField>()) {
        if (other->focused_) other->EndWriting();
    }
    focused_ = true;
    std::string hint =
        placeholder && placeholder->Get<Label>() ? placeholder->Get<Label>()->text : "";
    Keyboard::Open({text, hint, severalLines, limit});
}

void TextField::OnFrame() {
    Widget::OnFrame();
    if (!focused_) return;
    // Whoever puts the keyboard away, by whatever key, has written what stands there.
    SetText(Keyboard::Text());
    // After the text has been taken, so that `ended` carries the last letters too.
    if (Keyboard::Now() != Keyboard::State::Visible) EndWriting();
}

void TextField::EndWriting() {
    focused_ = false;
    ended.Raise(text);
}

void TextField::OnDisable() {
    Widget::OnDisable();
    if (!focused_) return;
    Keyboard::Close();
    EndWriting();
}

void TextField::Set(std::string newText, bool tell) {
    // Cut before the comparison: a text that differs only beyond the limit tells nobody.
    if (limit > 0) newText = engine::Text::FirstUnits(newText, size_t(limit));
    if (newText == text) return;
    text = std::move(newText);
    // Otherwise the next OnFrame would read the old text from the keyboard and undo what code has
    // set.
    if (focused_) Keyboard::SetText(text);
    Show();
    if (tell) changed.Raise(text);
}

void TextField::Show() {
    if (label) {
        label->text = text;
        if (secret) {
            label->text.clear();
            for (size_t i = 0; i < engine::Text::Elements(text); ++i) label->text += "•";
        }
    }
    if (placeholder) placeholder->SetActive(text.empty());
}

// --- Dropdown --------------------------------------------------------------------------------------

void Dropdown::OnEnable() {
    Show();
    if (list) list->SetActive(false);
}

void Dropdown::OnFrame() {
    Widget::OnFrame();
    // The key is taken only while the list is open, and is left to others otherwise.
    if (IsOpen() && Input::TakeBackKey()) Close();
}

void Dropdown::OnDisable() {
    Widget::OnDisable();
    Close();
}

void Dropdown::OnClick(const PointerEvent&) {
    if (!CanBeUsed()) return;
    if (IsOpen()) {
        Close();
    } else {
        Open();
    }
}

void Dropdown::Show() {
    // A choice outside of the options leaves the label empty.
    bool known = choice >= 0 && size_t(choice) < options.size();
    if (label) label->text = known ? options[size_t(choice)] : "";
}

void Dropdown::Set(int wanted, bool tell) {
    if (wanted == choice || wanted < 0 || size_t(wanted) >= options.size()) return;
    choice = wanted;
    Show();
    if (tell) changed.Raise(choice);
}

void Dropdown::Open() {
    if (!list || list->ChildCount() == 0 || IsOpen()) return;
    SceneObject& pattern = list->Child(0);
    pattern.SetActive(false);
    // Child 0 stays as the hidden pattern and the rows follow it: two options make three children.
    for (size_t i = 0; i < options.size(); ++i) {
        SceneObject& row = Instantiate(pattern, &*list);
        if (auto* text = row.GetBelow<Label>(true)) text->text = options[i];
        if (auto* button = row.GetBelow<Button>(true)) {
            button->clicked.Add(*this, [this, i] {
                SetChoice(int(i));
                Close();
            });
        }
        row.SetActive(true);
    }
    list->SetActive(true);
    touches_ = Pointer::Touched().Add(*this, [this](const PointerEvent& event, bool isDown) {
        if (!isDown) return;
        const SceneObject* hit = event.hit ? &event.hit->Object() : nullptr;
        // A touch on the dropdown itself is left to OnClick, which would open the list again if it
        // were closed here. One on the list has to reach its row's button.
        if (!hit || !list || !(hit->IsUnder(Object()) || hit->IsUnder(*list))) Close();
    });
}

void Dropdown::Close() {
    // Before the check below, so that listening ends even when the list has been destroyed.
    touches_.End();
    if (!list) return;
    // Counting up needs Destroy to leave a row among the children for now; with rows leaving at
    // once, every second one would be skipped.
    for (size_t i = 1; i < list->ChildCount(); ++i) Destroy(list->Child(i));
    list->SetActive(false);
}

}  // namespace engine
