#pragma once

#include "module/app/studio/shop/QuveloContentCellView.h"

/// A thing of the catalogue in a popup over the picture. A tap chooses it, also while it is locked.
class CameraRenderedContentCellView : public QuveloRenderedContentCellView {
public:
    // All optional.
    engine::Ref<engine::SceneObject> selection;
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> subTitle;

    void SetTitle(const std::string& value) { Show(title, value); }
    void SetSubTitle(const std::string& value) { Show(subTitle, value); }

    void OnClick(const engine::PointerEvent& event) override;

protected:
    void OnIsSelectedChanged(bool value) override;

private:
    static void Show(const engine::Ref<engine::Label>& label, const std::string& value);
};
