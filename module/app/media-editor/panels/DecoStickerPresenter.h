#pragma once

#include "module/app/media-editor/panels/DecoPopupPresenter.h"

/// Puts a sticker onto the picture, and gives its content.
class DecoStickerPresenter : public DecoPopupTabPresenter<QuveloContent> {
protected:
    void Apply(const Content& content, const Asset& asset) override;
};
