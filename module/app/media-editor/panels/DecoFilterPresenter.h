#pragma once

#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/panels/DecoPopupPresenter.h"

/// Changes the picture's colours by a table. Gives the filter when it is another one than before.
class DecoFilterPresenter : public DecoPopupPresenter<QuveloContent> {
public:
    /// Other screens set their own before it opens.
    IFilterController* controller = nullptr;

    void OnClearFilter();
    void Save() override;
    void Cancel() override;

    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

protected:
    void OnOpened() override;
    void Apply(const Content& content, const Asset& asset) override;
    std::optional<std::string> PresentId() const override { return controller->Filter().id; }

private:
    static engine::Routine List(engine::Ref<DecoFilterPresenter> self);

    /// None until it has opened.
    std::optional<ColorFilter> before_;
    /// What the service calls them, by their ids.
    engine::Json names_;
};
