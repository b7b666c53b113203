#pragma once

#include <string>
#include <vector>

#include "module/QUVELO.GUI/widgets/SwipeablePage.h"
#include "module/app/regional-vlog/maker/VLogController.h"
#include "module/app/regional-vlog/maker/VlogCollectionView.h"
#include "module/app/widgets/WhyEmpty.h"

namespace QuveloHesparo {

/// The templates of one tag.
class VlogTemplatePage : public SwipeablePageView<std::string> {
public:
    engine::Ref<VlogCollectionView> list;
    /// Until it is known whether there are any.
    engine::Ref<engine::SceneObject> waiting;
    /// In place of templates.
    engine::Ref<WhyEmpty> nothing;

    /// Of the templates, or of the tags, without which nobody can ask for any.
    void TellWhyEmpty(Arrival arrival, std::function<void()> askAgain);

    void OnStart() override;
    void RefreshView() override;
    /// Asks again for what couldn't be had.
    void OnActive() override;

private:
    engine::Latest<std::vector<VLogController::Template>> templates_;
    bool isMissing_ = true;
};

/// A page for each tag.
class VlogTemplatePager : public SwipeablePage<std::string> {
protected:
    bool IsValidIndex(int index) override;
    std::string GetData(int index) override;
    bool IsFlick(float way, double seconds) const override { return way > 120 && seconds < 0.2; }
};

}  // namespace QuveloHesparo
