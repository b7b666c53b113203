/*
 * Opens a popup with a row of vehicles and hands back the one that the user confirms. Choose
 * creates the popup, has Show fill it and then waits for its end; OnConfirm writes the pick into a
 * shared slot that Choose reads afterwards.
 */
#include "module/app/world/vehicle/BuyVehiclePopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/ui/Layout.h"
#include "module/app/room-common/Extensions.h"

ENGINE_COMPONENT(QuveloWorld::WorldVehicleItemCellView, "QuveloWorld.WorldVehicleItemCellView",
                 picture, mark)
ENGINE_COMPONENT(QuveloWorld::BuyVehiclePopup, "QuveloWorld.BuyVehiclePopup", list, cost)

namespace QuveloWorld {

void WorldVehicleItemCellView::RefreshCellView() {
    VezeZurozu::Net::Extensions::LoadItem(*picture, Data()->icon);
}

engine::RoutineOf<BuyVehiclePopup::Vehicle> BuyVehiclePopup::Choose(
    std::vector<Vehicle> vehicles, std::optional<QuveloContent> content) {
    auto* popup = WorldBasePopup::Create<BuyVehiclePopup>();
    if (!popup) co_return nullptr;
    popup->Show(std::move(vehicles), content);
    // This second owner keeps the slot alive once the popup is gone. The slot starts as null, so
    // an end without OnConfirm gives null.
    std::shared_ptr<Vehicle> choice = popup->choice_;
    auto end = popup->Open();
    co_await end;
    co_return *choice;
}

void BuyVehiclePopup::Show(std::vector<Vehicle> vehicles,
                           const std::optional<QuveloContent>& content) {
    SetContent({.title = "QW_Popup_Vehicle_Rental",
                .text = "",
                .confirm = content ? "QW_Gesture_Buy" : "QW_Button_Rental",
                .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    cost->SetActive(content.has_value());
    if (content) SetPrice(content->price, content->isVokk);

    constexpr float cell = 160;
    constexpr float widest = 480;
    // 160 for each picture, up to 480: two vehicles give 320, and from three on the width stays at
    // 480.
    list->Object().Get<engine::LayoutElement>()->preferred.x =
        std::min(cell * float(vehicles.size()), widest);
    vehicles_ = vehicles;
    list->Show(std::move(vehicles));
    list->Choose(0);
}

void BuyVehiclePopup::OnConfirm() {
    int place = list->Chosen();
    if (place >= 0) *choice_ = vehicles_[size_t(place)];
    Close();
}

}  // namespace QuveloWorld
