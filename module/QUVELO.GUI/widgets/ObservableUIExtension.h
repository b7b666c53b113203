/*
 * Binds a reader function to one property of a label, picture, slider, toggle, component or
 * button. Each helper hands engine::Watch the object as owner, the reader, and an action that
 * writes the value read into the object. The actions hold the object by plain reference, so the
 * watch must not outlive its owner.
 */
#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

/// Ties interface objects to values that are read once a frame, as long as the object lives.
class ObservableUIExtension {
public:
    template <typename Read>
    static void ObserveText(engine::Label& text, Read value, std::string_view format = "{0}") {
        // The format is copied into a string of its own, because the view passed in may be gone
        // when the action runs. An empty format stands for the bare value.
        engine::Watch(
            text, std::move(value),
            [&text, format = std::string(format.empty() ? "{0}" : format)](const auto& now) {
                // Turns a backslash followed by n into a real line break. This happens after
                // formatting, so it also applies to such pairs inside the value.
                text.text = engine::Text::Replace(engine::Format(format, now), "\\n", "\n");
            });
    }
    /// Nothing is seen until the picture has come.
    template <typename Read>
    static void ObserveImageFromURL(engine::Graphic& image, Read value) {
        engine::Watch(image, std::move(value), [&image](const std::string& url) {
            // An unset colour is made opaque white before the download is requested; a tint
            // already chosen is kept.
            if (image.color == engine::Color()) image.color = {1, 1, 1, 1};
            TextureDownloaderExtensions::SetTextureFromUrl(image, url, engine::Color32(0, 0, 0, 0));
        });
    }
    template <typename Read>
    static void ObserveValue(engine::Slider& slider, Read value) {
        engine::Watch(slider, std::move(value), [&slider](float now) { slider.SetValue(now); });
    }
    template <typename Read>
    static void ObserveToggle(engine::Toggle& toggle, Read value) {
        engine::Watch(toggle, std::move(value), [&toggle](bool now) { toggle.SetOn(now); });
    }
    template <typename Read>
    static void ObserveEnabled(engine::Component& component, Read value) {
        engine::Watch(component, std::move(value),
                      [&component](bool now) { component.SetEnabled(now); });
    }
    template <typename Button, typename Read>
    static void ObserveInteractable(Button& button, Read value) {
        // `Button` is a template parameter, so a type with its own `interactable` field, such as
        // ImageButton, fits too.
        engine::Watch(button, std::move(value), [&button](bool now) { button.interactable = now; });
    }
};
