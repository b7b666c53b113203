#pragma once

#include <functional>

#include "engine/base/Event.h"
#include "module/QUVELO.GUI/widgets/ColorPicker.h"

/// A free colour picker for other screens, with buttons that keep or drop the choice. The template `studio/parts/ARColors`
/// is hidden until it opens.
class ARShopColorController : public engine::Component {
public:
    engine::Ref<ColorPicker> colorPicker;
    /// While the user still chooses.
    engine::Event<engine::Color> SelectedColorChanged;

    void Open(std::function<void()> cancelled, std::function<void()> saved, engine::Color color);
    void Save();
    void Cancel();
    void Close();

    void OnCreate() override;

private:
    std::function<void()> cancelCallback_;
    std::function<void()> saveCallback_;
};
