#pragma once

#include <functional>
#include <string>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"
#include "module/app/world/shop/ShopGoods.h"

namespace QuveloWorld {

/// Asks how many of something, and sells them. It stays open until they are bought or the user gives up.
class WorldShopPopupConfirmView : public WorldBasePopup {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::Label> txtName;
    engine::Ref<engine::Label> txtPrice;
    engine::Ref<engine::SceneObject> coin;
    engine::Ref<engine::SceneObject> vokk;
    /// How many at once; hidden for what is sold one by one.
    engine::Ref<WorldList> bundles;
    /// Seen where there is no bag to take it from.
    engine::Ref<engine::SceneObject> elsewhere;

    static void Ask(const WorldShopData& goods, std::function<void()> bought);

    void OnConfirm() override;

private:
    void Show(const WorldShopData& goods);
    void SetCount(int count);
    int Count() const;

    WorldShopData data_;
    std::function<void()> bought_;
    engine::Latest<engine::Shared<engine::Texture>> picture_;
};

}  // namespace QuveloWorld
