#pragma once

#include "module/app/media-editor/panels/DecoPopupPresenter.h"

/// Puts a sticker onto the picture, and gives its content.
class DecoStickerPresenter : public DecoPopupTabPresenter<QuveloContent> {
public:
    /// Set before it opens: it only gives the content, for editors without the camera's picture.
    bool onlyGives = false;

    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

protected:
    void Apply(const Content& content, const Asset& asset) override;
};
