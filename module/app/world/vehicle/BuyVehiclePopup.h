#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/world/screen/BuyConfirmPopup.h"
#include "module/app/world/screen/WorldList.h"
#include "module/app/world/vehicle/VehicleSettings.h"

namespace QuveloWorld {

/// A vehicle to choose, by its picture.
class WorldVehicleItemCellView
    : public Quvelo::UI::CollectionViewCellOf<engine::Shared<WorldVehicleObjectSetting>> {
public:
    engine::Ref<engine::Picture> picture;
    /// Seen while it is chosen.
    engine::Ref<engine::SceneObject> mark;

    void RefreshCellView() override;

protected:
    void OnIsSelectedChanged(bool value) override { mark->SetActive(value); }
};

/// Lets the user choose one of the vehicles that are rented or sold at a place.
class BuyVehiclePopup : public BuyConfirmPopup {
public:
    using Vehicle = engine::Shared<WorldVehicleObjectSetting>;
    engine::Ref<WorldList> list;
    /// What has the price.
    engine::Ref<engine::SceneObject> cost;

    /// Null: none of them. Without a content they are free.
    static engine::RoutineOf<Vehicle> Choose(std::vector<Vehicle> vehicles,
                                             std::optional<QuveloContent> content);

    void OnConfirm() override;

private:
    void Show(std::vector<Vehicle> vehicles, const std::optional<QuveloContent>& content);

    std::vector<Vehicle> vehicles_;
    std::shared_ptr<Vehicle> choice_ = std::make_shared<Vehicle>();
};

}  // namespace QuveloWorld
