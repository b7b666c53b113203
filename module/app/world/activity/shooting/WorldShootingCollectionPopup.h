#pragma once

#include <vector>

#include "engine/ui/Label.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// The costumes for the shooting range: which the user has, and what they bring.
class WorldShootingCollectionPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> text_count;
    /// Time, aim and shots.
    std::vector<engine::Ref<engine::Label>> listEffect;
    /// What the next ones bring, and how many are missing.
    engine::Ref<engine::Label> text_next_effect, text_next_info;
    engine::Ref<WorldList> collectionView;

    static void Show();
    void OnStart() override;

private:
    engine::Routine Prepare();
    void TellWhyEmpty(Arrival arrival);
    void ShowEffects(int owned) const;
};

struct ShootingCostume {
    QuveloContent content;
    bool isOwned = false;
    bool operator==(const ShootingCostume& other) const {
        return content.id == other.content.id && isOwned == other.isOwned;
    }
};

class WorldShootingCollectionCellView : public Quvelo::UI::CollectionViewCellOf<ShootingCostume> {
public:
    void RefreshCellView() override;
};

}  // namespace QuveloWorld
