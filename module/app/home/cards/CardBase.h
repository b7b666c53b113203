#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/home/cards/Card.h"

class CardsController;

/// The view of a card. It comes back for other rows: what a card is in the middle of stands in its row or in a feature,
/// never here.
class CardBase : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<Card>> {
public:
    // --- Its parts, set in the template; all optional, hidden while they have nothing to show

    engine::Ref<engine::Label> headerText;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> descriptionText;
    engine::Ref<engine::Label> primaryButtonText;
    engine::Ref<engine::Label> secondaryButtonText;
    engine::Ref<engine::Label> tertiaryButtonText;
    engine::Ref<engine::Graphic> thumbnailImage;
    engine::Ref<engine::SceneObject> primaryButton;
    engine::Ref<engine::SceneObject> secondaryButton;
    engine::Ref<engine::SceneObject> tertiaryButton;
    /// The ground of header, title and description.
    engine::Ref<engine::SceneObject> textPanel;

    // --- Asked of the template, which has no hooks and no card: look only at what is passed

    virtual bool IsValid(const Card& /*card*/) const { return true; }
    /// The template's own.
    virtual float GetCardHeight(const Card& card, float width) const;
    /// All rows of its type, each time a list is shown: one request for all of them.
    virtual void OnListed(const Card::List& /*cards*/) const {}

    void RefreshCellView() override;
    /// The header's refresh button.
    virtual void RefreshCellView(bool /*force*/) { RefreshCellView(); }
    virtual void OnPrimaryButtonClick();
    virtual void OnSecondaryButtonClick();
    virtual void OnTertiaryButtonClick();
    /// The list that it is in.
    ::CardsController* CardsController() const;

    void OnEnable() override;

protected:
    /// Texts and picture from the row.
    virtual void UpdateDefaultContents();
    /// What must be waited for; ends when the cell gets another row or is hidden, which begins it anew.
    virtual engine::Routine ReloadContents() { co_return; }

private:
    engine::Routine LoadContents();

    engine::RoutineHandle loading_;
    bool isLoaded_ = true;
};

/// A card that shows the things on it. Without valid ones it isn't listed.
template <typename T>
class ReferenceableCardBase : public CardBase {
public:
    /// Its children show them, one each.
    engine::Ref<engine::SceneObject> contentsPanel;

    bool IsValid(const Card& card) const override {
        auto* referenceable = dynamic_cast<const ReferenceableCard<T>*>(&card);
        return referenceable && !referenceable->FilteredReferences().empty();
    }
    void RefreshCellView() override {
        CardBase::RefreshCellView();
        ShowThings();
    }
    void RefreshCellView(bool force) override {
        constexpr int page = 3;
        if (force && GetCard()) GetCard()->Shuffle(page);
        RefreshCellView();
    }

protected:
    ReferenceableCard<T>* GetCard() const {
        return dynamic_cast<ReferenceableCard<T>*>(Data().get());
    }
    virtual void Show(engine::SceneObject& /*child*/, const std::shared_ptr<T>& /*thing*/) {}

private:
    void ShowThings() {
        if (!contentsPanel || !GetCard()) return;
        auto things = GetCard()->FilteredReferences();
        for (size_t i = 0; i < contentsPanel->ChildCount(); ++i) {
            engine::SceneObject& child = contentsPanel->Child(i);
            child.SetActive(i < things.size());
            if (i < things.size()) Show(child, things[i]);
        }
    }
};
