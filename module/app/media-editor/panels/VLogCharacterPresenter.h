#pragma once

#include "module/app/media-editor/panels/DecoBoothPresenter.h"

/// Gives a booth with avatars for a slot of a film.
///
///     auto* popup = PopupExtensions::OpenPopuphPage<VLogCharacterPresenter>(*this, false);
///     popup->OnChosen.Add(*this, [this](const ARContent& choice) { … });
class VLogCharacterPresenter : public DecoBoothPresenter {
public:
    /// The booth and who takes part, as the shell proposes. The popup is closing by then.
    engine::Event<const ARContent&> OnChosen;

protected:
    QuveloBoothContentVisibility Places() const override {
        return QuveloBoothContentVisibility::All;
    }
    bool Takes(const QuveloBoothContent& booth) const override {
        return booth.CanUseCamera() && DecoBoothPresenter::Takes(booth);
    }
    void Apply(const Content& booth, const Asset& asset) override;

private:
    static engine::Routine Choose(engine::Ref<VLogCharacterPresenter> self, Content booth);
};
