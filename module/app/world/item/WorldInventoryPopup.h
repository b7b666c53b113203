#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/screen/TileView.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

class WorldInventoryBanner;

/// Something that the user has, or can do.
struct WorldInventoryData {
    /// An item's, or a fun action's; "" leads to the shop.
    std::string key;
    /// Of the content: "Item/Cake".
    std::string thumnail;
    std::string title;
    bool hasBadge = false;
    bool hasCount = false;
    bool isFavorite = false;
    int64_t startDate = 0;

    bool operator==(const WorldInventoryData&) const = default;
};

/// What the user has and can use here, to be used, or to be put into a quick slot while those are filled.
class WorldInventoryPopup : public WorldBasePopup, public IPopupOrientationChanged {
public:
    enum class TabType : uint8_t { Vehicle, Item, FunAction, Max };

    engine::Ref<engine::Label> title;
    engine::Ref<WorldList> list;
    /// By `TabType`.
    std::vector<engine::Ref<engine::Toggle>> tabs;
    engine::Ref<WorldInventoryBanner> banner;

    static void Toggle();
    /// On whom things are used now: who plays here and whose card is open; "" for nobody.
    static std::string Receiver();

    void OnClickCell(const WorldInventoryData& data);
    void OnLongPress();
    void AddFavoriteList(bool add, const std::string& key);
    /// One of them has been used up.
    void ReloadData();
    /// With that thing chosen; "" for none.
    void OpenShop(const std::string& key);

    void OnStart() override;
    void OnPostLandscape(bool initialCall) override;
    void OnPostPortrait(bool initialCall) override;

private:
    void ShowBanner(bool isUpright);
    engine::Routine LoadData();
    void Refresh();
    std::vector<WorldInventoryData> CurrentData() const;
    void AddItems(std::vector<WorldInventoryData>& data, std::string_view group,
                  bool hasCount) const;

    TabType tab_ = TabType::Item;
    /// Whose card was open before, for things that work on others; "" for the user.
    std::string target_;
    Arrival arrival_ = Arrival::Waits;
    /// What the user has, by its id.
    std::map<std::string, QuveloContent> itemContents_;
    std::vector<std::string> favorites_;
    /// As the list has them.
    std::vector<WorldInventoryData> shown_;
    engine::RoutineHandle loading_;
};

class WorldInventoryCellView : public Quvelo::UI::CollectionViewCellOf<WorldInventoryData> {
public:
    void OnCreate() override;
    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;

private:
    WorldInventoryPopup* Popup() const { return Object().GetAbove<WorldInventoryPopup>(); }
    TileView& Tile() const { return *Object().Get<TileView>(); }
    void ShowCount() const;
};

}  // namespace QuveloWorld
