#pragma once

#include <string>

#include "engine/ui/Graphic.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

// The small parts that popups are put together from; their templates stand in "world/parts".

namespace QuveloWorld {

/// Beside a button: agrees to the popup that it stands in, or cancels it.
class PopupButton : public engine::Component {
public:
    bool confirms = false;

    void OnCreate() override;
    void Press();
};

/// Brings a rectangle in from the edge that its anchors hang on; its pivot lies on that edge.
class SlideAnimation : public QuveloUIAnimation {
protected:
    void OnUpdate(float value) override;
};

/// Beside a `ScrollView` on a card, shows a text of any length: what is higher than `most`, or than the card may become
/// inside of what it lies in, scrolls. Upright there is room for twice `most`.
class LongText : public engine::Component, public engine::LayoutSource {
public:
    engine::Ref<engine::Label> text;
    /// Design units.
    float most = 300;

    engine::LayoutSize WidthWish() const override { return text->WidthWish(); }
    engine::LayoutSize HeightWish() const override;

private:
    /// What the card's other things leave.
    float RoomOnCard() const;
    /// The card asks what all things on it need, this one too.
    mutable bool isAsking_ = false;
};

/// A text to choose in a list.
class ChoiceRow : public Quvelo::UI::CollectionViewCellOf<std::string> {
public:
    engine::Ref<engine::Label> label;
    /// Seen while it is chosen.
    engine::Ref<engine::SceneObject> mark;

    void OnCreate() override { OnIsSelectedChanged(isSelected()); }
    void RefreshCellView() override { label->text = Data(); }

protected:
    void OnIsSelectedChanged(bool value) override;
};

/// Somebody's face and name, and one line more.
class PersonView : public engine::Component {
public:
    engine::Ref<engine::Graphic> face;
    engine::Ref<engine::Label> name;
    engine::Ref<engine::Label> line;

    /// Without a picture the face is a silhouette.
    void Show(const std::string& shownName, const std::string& text, const std::string& thumbnail);
};

}  // namespace QuveloWorld
