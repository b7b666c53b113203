#pragma once

#include <any>
#include <string>

#include "engine/ui/Pointer.h"

namespace Quvelo::UI {

class CollectionViewBase;

/// A row of a list. It comes back for other items when its own has left the window.
class CollectionViewCell : public engine::Component, public engine::PointerListener {
public:
    /// Cells of one identifier can stand in for each other.
    std::string cellIdentifier;
    /// A click changes the selection; and may choose again what is chosen.
    bool clickable = true;
    bool canMultipleClick = false;

    int cellIndex = 0;
    int dataIndex = 0;

    bool Active() const { return active_; }
    void SetActive(bool active);
    bool isSelected() const { return isSelected_; }
    void SetSelected(bool value);
    CollectionViewBase* View() const;
    /// As it waits for its next item.
    void Recycle();

    virtual void SetData(const std::any& value) = 0;
    /// Draws its item anew.
    virtual void RefreshCellView() {}

    int PointerKinds() const override { return Clicks; }
    void OnClick(const engine::PointerEvent& event) override;

protected:
    virtual void OnActiveChanged(bool /*active*/) {}
    /// Also turns a toggle beside it.
    virtual void OnIsSelectedChanged(bool value);

private:
    friend class CollectionViewBase;
    engine::Ref<CollectionViewBase> collectionView_;
    bool active_ = false;
    bool isSelected_ = false;
};

/// With an item of one type, drawn when another one comes.
template <typename T>
class CollectionViewCellOf : public CollectionViewCell {
public:
    std::string Place;

    const T& Data() const { return data_; }
    void SetData(T value) {
        if (hasData_ && value == data_ && !AlwaysRefreshCell()) return;
        data_ = std::move(value);
        hasData_ = true;
        RefreshCellView();
    }
    /// Throws std::bad_any_cast for another type.
    void SetData(const std::any& value) override { SetData(std::any_cast<T>(value)); }
    virtual bool AlwaysRefreshCell() const { return false; }

private:
    T data_{};
    bool hasData_ = false;
};

}  // namespace Quvelo::UI
