#pragma once

#include "module/app/camera/ar/ARContent.h"
#include "module/app/camera/booth/BoothGridCollectionView.h"
#include "module/app/media-editor/panels/DecoPopupPresenter.h"

/// Lists booths: all that can stand in a picture, and those of each keyword.
class DecoBoothPresenter : public DecoPopupTabPresenter<QuveloBoothContent>, public IBoothList {
public:
    /// Set before it opens: only booths for one avatar.
    bool useActionMode = false;

    void StartBooth(BoothGridCollectionViewCell& cell) override { OnSelectContent(&cell); }

protected:
    using Tabs = std::vector<Tab>;

    /// Where the booths can be used.
    virtual QuveloBoothContentVisibility Places() const = 0;
    virtual bool Takes(const QuveloBoothContent& booth) const;
    /// The catalogue's own.
    virtual engine::RoutineOf<std::vector<std::string>> Keywords();
    engine::RoutineOf<Tabs> InitializeTabs() override;

private:
    void AddTab(Tabs& tabs, const std::string& keyword, std::vector<Content> booths) const;
};
