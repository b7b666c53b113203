#pragma once

#include <any>
#include <functional>
#include <vector>

#include "module/QUVELO.GUI/lists/CollectionView.h"

namespace QuveloWorld {

/// A list of items of one type, beside its `CollectionView`. Rows show an item each; one may be chosen.
class WorldList : public engine::Component, public Quvelo::UI::ICollectionViewDelegate {
public:
    /// Copied for each item that is seen.
    engine::Ref<Quvelo::UI::CollectionViewCell> row;
    /// Seen while there is no item.
    engine::Ref<engine::SceneObject> empty;
    /// The cells of a grid share the list's width; else they keep theirs.
    bool fillsWidth = true;
    /// The place of the new choice, -1 for none.
    engine::Event<int> chosen;

    /// In place of all that it showed, from the beginning on and with nothing chosen, unless it keeps its place.
    template <typename T>
    void Show(std::vector<T> items, bool keepsPlace = false) {
        auto count = int(items.size());
        Set(
            count, [items = std::move(items)](size_t place) { return std::any(items[place]); },
            keepsPlace);
    }
    /// What its rows show has changed, but not the items.
    void Refresh();
    int Count() const { return count_; }

    /// -1: none.
    int Chosen() const;
    /// Also brings it into view.
    void Choose(int place);
    /// For lists that mark their choice themselves.
    void Reveal(int place);

    void OnCreate() override;
    void OnLateFrame() override;

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& view) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& view, int place,
                                                int cell) override;

private:
    void ScrollToRevealed();
    void Set(int count, std::function<std::any(size_t)> item, bool keepsPlace);
    Quvelo::UI::CollectionView& View() const;

    int count_ = 0;
    std::function<std::any(size_t)> item_;
    float fittedWidth_ = 0;
    int revealed_ = -1;
    uint64_t revealedUntil_ = 0;
};

}  // namespace QuveloWorld
