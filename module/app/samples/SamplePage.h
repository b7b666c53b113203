#pragma once

#include <functional>
#include <string>

#include "module/app/popup/Popup.h"
#include "module/app/samples/HomeMainButton.h"

/// A page for developers, with a button for each thing that can be tried. One that was opened in the test mode closes
/// once that is off and nothing lies above it.
class SamplePage : public PopupBase<bool> {
public:
    engine::Ref<engine::SceneObject> buttonLayout;
    engine::Ref<HomeMainButton> buttonTemplate;

    void OnStart() override;
    using PopupBase::Close;
    /// At once where it lies below something else.
    void Close() override;

protected:
    virtual void AddButtons() = 0;
    HomeMainButton& AddButton(const std::string& caption, std::function<void()> onClick);
};
