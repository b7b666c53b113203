#pragma once

#include "engine/ui/Button.h"
#include "module/app/media-editor/decoration/EditFrame.h"
#include "module/app/media-editor/panels/DecoPopupColorTabPresenter.h"

/// The frame: how large the medium is in it, its shape and its colour.
class DecoBorderPresenter : public DecoPopupColorTabPresenter {
public:
    /// Set by whoever opens it.
    IBorderController* controller = nullptr;

    /// In percent, to both sides of 0.
    engine::Ref<engine::Slider> screenScaler;
    engine::Ref<engine::UiRect> customSliderFill;
    engine::Ref<engine::Label> screenScaleText;
    /// Named after the view modes.
    std::vector<engine::Ref<engine::Toggle>> ratios;
    /// Set by whoever needs that shape: no other one is offered.
    bool keepsShape = false;
    /// The shape is another one, and kept.
    engine::Event<> OnChangedRatio;

    void Save() override;
    void Cancel() override;

protected:
    void OnOpened() override;
    engine::RoutineOf<std::vector<Tab>> InitializeTabs() override { co_return {}; }
    void Apply(const Content& /*content*/, const Asset& /*asset*/) override {}
    void OnColor(CellProperty slot, engine::Color color) override;
    std::function<void()> Restorer() override;
    std::string CurrentColorId() const override;

private:
    static Backdrop Behind();
    void SetAround(const EditFrame& frame, const Backdrop& behind);
    void SetScale(float percent);
    void ShowScale();

    /// None until it has opened.
    std::optional<EditFrame> before_;
    Backdrop behindBefore_;
    int lastWhole_ = 0;
};
