#pragma once

#include <cmath>
#include <memory>
#include <string>
#include <vector>

#include "module/QUVELO.GUI/lists/MultiCollectionView.h"
#include "module/app/regional-vlog/service/VLogContent.h"

class RoundedRectangle;
namespace engine {
class Label;
}

namespace QuveloHesparo {

/// Items in columns, each as high as its picture needs. On a `MultiCollectionView`'s object.
template <typename T>
class VlogCollectionViewBase : public engine::Component,
                               public Quvelo::UI::ICollectionViewDelegate,
                               public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    engine::Ref<Quvelo::UI::CollectionViewCell> cellTemplate;
    /// What a cell has below its picture, with the gap to the next one.
    float extralCellOffset = 94;

    void SetData(std::vector<T> items) {
        items_ = std::move(items);
        auto& columns = *Object().template Get<Quvelo::UI::MultiCollectionView>();
        columns.SetDelegate(this);
        columns.ExcuteAllCollectionView(
            [](Quvelo::UI::CollectionView& column) { column.ReloadData(); });
    }
    const std::vector<T>& ListVideo() const { return items_; }

    int GetNumberOfCells(Quvelo::UI::CollectionViewBase&) override { return int(items_.size()); }
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller, int item,
                                                int) override {
        auto* cell = scroller.GetCellView(*cellTemplate);
        if (cell) cell->SetData(std::any(items_[size_t(item)]));
        return cell;
    }
    float GetCellViewSize(Quvelo::UI::CollectionViewBase&, int item) override {
        float width = engine::UiRect::Of(cellTemplate->Object()).Size().x;
        return std::floor(width / GetCellRatio(items_[size_t(item)]) + extralCellOffset);
    }

protected:
    /// Of its picture: width by height.
    virtual float GetCellRatio(const T& item) = 0;

private:
    std::vector<T> items_;
};

/// The templates of a tag.
class VlogCollectionView : public VlogCollectionViewBase<std::shared_ptr<const VLogContentBase>> {
protected:
    float GetCellRatio(const std::shared_ptr<const VLogContentBase>& item) override;
};

/// A template: its picture, its name, who made it, how often it was used. A click shows its preview.
class VlogCollectionViewCell
    : public Quvelo::UI::CollectionViewCellOf<std::shared_ptr<const VLogContentBase>> {
public:
    engine::Ref<RoundedRectangle> thumbnail;
    /// Until there is a picture.
    engine::Ref<engine::SceneObject> icon;
    engine::Ref<engine::SceneObject> newHot;
    engine::Ref<engine::Label> title;
    engine::Ref<engine::Label> nameTxt;
    engine::Ref<engine::Label> infoTxt;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
    /// A picture that couldn't be had is asked for again.
    bool AlwaysRefreshCell() const override;

    /// "12.3K"; more than that in China.
    static std::string UseText(const VLogContent& content);

private:
    void ShowPicture(const std::string& address);
};

}  // namespace QuveloHesparo
