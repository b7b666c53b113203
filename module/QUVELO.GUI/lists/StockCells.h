#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/QUVELO.GUI/screen/QuveloText.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

// Cells that are ready for use.

/// A text, cut if wished for.
class TextCollectionViewCell : public Quvelo::UI::CollectionViewCellOf<std::string> {
public:
    engine::Ref<engine::Label> _text;
    bool isEllipsis = false;
    /// Letters of the alphabet count one, others two.
    int ellipsisByte = -1;

    std::string Text() const { return _text ? _text->text : std::string(); }
    void SetText(const std::string& value) {
        if (_text) _text->text = value;
    }
    void RefreshCellView() override;
};

/// As many texts as it has labels.
class TextsCollectionViewCell : public Quvelo::UI::CollectionViewCellOf<std::vector<std::string>> {
public:
    std::vector<engine::Ref<QuveloText>> _texts;
    void RefreshCellView() override;
};

/// A picture from an address, and a text.
class ImageTextCollectionViewCell
    : public Quvelo::UI::CollectionViewCellOf<std::pair<std::string, std::string>> {
public:
    engine::Ref<RoundedRectangle> _image;
    engine::Ref<QuveloText> _text;
    engine::Color _placeholderColor{1, 1, 1, 1};

    void SetImageUrl(const std::string& url);
    void RefreshCellView() override;
};

/// Keeps a place free.
class EmptyCollectionViewCell : public Quvelo::UI::CollectionViewCell {
public:
    void SetData(const std::any&) override {}
};

/// The cell of a `UIButtonList`: its label says how wide it should be.
class ButtonCellView : public Quvelo::UI::CollectionViewCell {
public:
    engine::Ref<engine::Label> label;
    float PreferredWidth() const { return label ? label->PreferredSize().x : 0; }
    /// Throws: it has none.
    void SetData(const std::any&) override;
};
