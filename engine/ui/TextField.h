#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace engine {

/// A line or more to write into. A tap opens the device's keyboard, whose text it shows.
class TextField : public Widget {
public:
    Ref<Label> label;
    /// Shown while there is no text.
    Ref<SceneObject> placeholder;
    /// In 16-bit units; 0 for none.
    int limit = 0;
    bool severalLines = false;
    /// Shows dots in place of the text.
    bool secret = false;

    Event<const std::string&> changed;
    /// With the text, however the keyboard went.
    Event<const std::string&> ended;

    const std::string& Text() const { return text; }
    void SetText(std::string text) { Set(std::move(text), true); }
    void SetSilently(std::string text) { Set(std::move(text), false); }
    void Focus();
    bool Focused() const { return focused_; }

    int PointerKinds() const override { return Clicks; }
    void OnClick(const PointerEvent&) override {
        if (CanBeUsed()) Focus();
    }
    void OnEnable() override { Show(); }
    void OnFrame() override;
    void OnDisable() override;

    /// Listed for templates; code uses `SetText`.
    std::string text;

private:
    void Set(std::string newText, bool tell);
    void Show();
    void EndWriting();

    bool focused_ = false;
};

/// Shows one of several texts and a list to choose from. A touch outside of both closes the list, and so does
/// the back key.
class Dropdown : public Widget {
public:
    std::vector<std::string> options;
    /// Listed for templates; code uses `SetChoice`.
    int choice = 0;
    Ref<Label> label;
    /// Hidden until it is opened; its first child is the pattern of the rows, with a Button and a Label.
    Ref<SceneObject> list;
    Event<int> changed;

    void SetChoice(int choice) { Set(choice, true); }
    void SetSilently(int choice) { Set(choice, false); }
    void Open();
    void Close();
    bool IsOpen() const { return list && list->Active(); }

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnClick(const PointerEvent&) override;

private:
    void Set(int choice, bool tell);
    void Show();

    Connection touches_;
};

}  // namespace engine
