#pragma once

#include "engine/ui/Button.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-vlog/film/VlogBoothRenderer.h"
#include "module/app/studio/shop/CoordiCollectionView.h"
#include "module/app/widgets/WhyEmpty.h"

namespace QuveloHesparo {

/// The user's saved outfits, for each place in a booth where his own avatar stands. Its result is the choice with
/// them; without a booth when it was cancelled.
class DovCoordiCollectionView : public PopupBase<VlogChoice> {
public:
    /// Set before it opens.
    VlogChoice choice;

    // Of the template.

    /// The first cell is what the user wears now.
    engine::Ref<CoordiCollectionView> coordiView;
    engine::Ref<engine::SceneObject> noCoordiView;
    /// In its place when nobody knows whether there are any.
    engine::Ref<WhyEmpty> why;
    /// Of one place; its "Photo" shows who stands there.
    engine::Ref<engine::Toggle> profilePic;

    void OnConfirm();
    void OnGoShop();

    void OnStart() override;

private:
    engine::Routine FetchCoordi();
    void ShowPlaces();
    void SelectPlace(int32_t place);
    void OnCellClick(int index);

    int32_t place_ = 0;
};

}  // namespace QuveloHesparo
