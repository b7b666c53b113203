#pragma once

#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/world-protocol/Forward.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Shows what the user has caught.
class WorldFishingRewardView : public WorldBasePopup {
public:
    /// A box with something in it, a fish that brings money, or only the fish.
    enum class TYPE : int32_t { TREASURE, ITEM, FISH };

    engine::Ref<engine::Label> nameText;
    engine::Ref<engine::SceneObject> groupFish;
    engine::Ref<engine::SceneObject> groupTreasure;
    engine::Ref<engine::Label> size;
    engine::Ref<engine::Label> cost;
    engine::Ref<engine::SceneObject> iconCoin;
    engine::Ref<engine::SceneObject> iconVokk;
    /// Caught for the first time; larger than ever.
    engine::Ref<engine::SceneObject> iconNew;
    engine::Ref<engine::SceneObject> iconRecord;
    /// Bronze, silver, gold.
    std::vector<engine::Ref<engine::SceneObject>> iconGrade;
    engine::Ref<engine::Picture> thumbnail;
    /// Tells after a while how to close it.
    engine::Ref<engine::SceneObject> closeGuide;

    static TYPE TypeOf(const qwpb::FishingResult& result);
    /// "S", "M", "L" or "XL" for a length in centimetres.
    static std::string SizeClass(double length);
    /// "23.5cm".
    static std::string SizeText(double length);

    /// Before it opens.
    void SetContent(const qwpb::FishingResult& result, const std::string& treasureBoxName);

protected:
    void OnOpened() override;

private:
    void ShowFish(const qwpb::FishingResult& result, bool isPaid);
};

}  // namespace QuveloWorld
