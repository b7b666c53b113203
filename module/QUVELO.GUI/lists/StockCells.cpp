/*
 * Copies the item a list cell holds into its labels and picture whenever the cell is refreshed.
 * The button cell is the exception: it has a label of its own and refuses data.
 */
#include "module/QUVELO.GUI/lists/StockCells.h"

#include <stdexcept>

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Strings.h"

ENGINE_COMPONENT(TextCollectionViewCell, "TextCollectionViewCell", _text, isEllipsis, ellipsisByte)
ENGINE_COMPONENT(TextsCollectionViewCell, "TextsCollectionViewCell", _texts)
ENGINE_COMPONENT(ImageTextCollectionViewCell, "ImageTextCollectionViewCell", _image, _text,
                 _placeholderColor)
ENGINE_COMPONENT(EmptyCollectionViewCell, "EmptyCollectionViewCell")
ENGINE_COMPONENT(ButtonCellView, "ButtonCellView", label)

void TextCollectionViewCell::RefreshCellView() {
    // A limit of 0 or less leaves the text whole, even with isEllipsis set.
    bool cuts = isEllipsis && ellipsisByte > 0;
    SetText(cuts ? TextExtension::SubStringByteWithPostfix(Data(), ellipsisByte, "...") : Data());
}

void TextsCollectionViewCell::RefreshCellView() {
    // All or nothing: three labels and two strings leave the labels as they were.
    if (_texts.size() != Data().size()) return;
    for (size_t i = 0; i < _texts.size(); ++i) {
        if (_texts[i]) _texts[i]->text = Data()[i];
    }
}

void ImageTextCollectionViewCell::SetImageUrl(const std::string& url) {
    if (!_image) return;
    TextureDownloaderExtensions::SetTextureFromUrl(*_image, url,
                                                   engine::Color32(_placeholderColor));
}

void ImageTextCollectionViewCell::RefreshCellView() {
    // The pair holds the picture's address first, then the text.
    SetImageUrl(Data().first);
    if (_text) _text->text = Data().second;
}

// Throws on each call, so a list that hands items to its cells can't use this one.
void ButtonCellView::SetData(const std::any&) {
    throw std::logic_error("a button of a list has no item");
}
