#pragma once

#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/world/gesture/GestureLists.h"
#include "module/app/world/screen/TileView.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// What the user's avatar can do, to be played, or to be put into a quick slot while those are filled.
class WorldGesturesPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> title;
    engine::Ref<WorldList> list;
    engine::Ref<WorldList> categories;
    /// Gestures go on until the avatar does something else.
    engine::Ref<engine::Toggle> repeatToggle;
    /// Seen where one can go shopping, and while the chosen one has yet to be bought.
    engine::Ref<engine::SceneObject> shop;
    engine::Ref<engine::SceneObject> buy;

    static void Toggle();

    void OnTap(const GestureLists::Entry& entry);
    void OnLongPress();
    void OnStar(const GestureLists::Entry& entry);
    void OnToggleRepeat();
    void PurchaseSelectedItem();
    void OpenShop();
    /// The one that was tapped last.
    const std::string& Selected() const { return isSelfie_ ? selectedSelfie_ : selected_; }

    void OnStart() override;

private:
    engine::Routine Reload();
    void Refresh();
    void ShowButtons();
    void SendFilterAnalytics() const;
    VIEW_OPTION Option() const;

    GestureLists lists_;
    /// As the list has them.
    std::vector<GestureLists::Entry> shown_;
    /// The user sees the avatar from before it.
    bool isSelfie_ = false;
    std::string selected_;
    std::string selectedSelfie_;
    engine::RoutineHandle loading_;
};

class WorldGestureCellView : public Quvelo::UI::CollectionViewCellOf<GestureLists::Entry> {
public:
    void OnCreate() override;
    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;

private:
    WorldGesturesPopup* Popup() const { return Object().GetAbove<WorldGesturesPopup>(); }
    TileView& Tile() const { return *Object().Get<TileView>(); }
};

}  // namespace QuveloWorld
