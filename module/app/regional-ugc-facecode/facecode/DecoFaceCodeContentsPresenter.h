#pragma once

#include "engine/ui/Label.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/media-editor/panels/DecoPopupPresenter.h"

namespace QuveloHesparo {

class FaceCodeBoothCell
    : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<const QuveloBoothContent>> {
public:
    engine::Ref<RoundedRectangle> Thumbnail;
    /// Of one without a picture.
    engine::Ref<engine::Label> nameText;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
};

/// Booths in which a face may pose; the chosen one is its result.
class DecoFaceCodeContentsPresenter : public DecoPopupPresenter<QuveloBoothContent> {
protected:
    /// Whoever opened it does that.
    void Apply(const Content& /*content*/, const Asset& /*asset*/) override {}
};

}  // namespace QuveloHesparo
