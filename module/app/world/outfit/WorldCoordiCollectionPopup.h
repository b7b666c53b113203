#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/catalogue/QuveloCharacterCoordi.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/outfit/Outfit.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// The user's saved outfits, of which one is put on.
class WorldCoordiCollectionPopup : public WorldPopupOf<Outfit> {
public:
    engine::Ref<WorldList> list;
    engine::Ref<engine::Button> equipButton;

    void OnStart() override;
    void OnConfirm() override;

private:
    engine::Routine Load();
    void Tell(Arrival arrival);
    void UpdateSelectedIndex(int index);
    void OnContents(const std::vector<QuveloContent>& contents,
                    const QuveloCharacterCoordiDetail& detail);
    /// Something of it isn't the user's any more. Says so.
    bool HasExpired() const;

    std::vector<QuveloCharacterCoordiModel> outfits_;
    engine::Latest<std::vector<QuveloContent>> contents_;
    Outfit picked_;
    /// Milliseconds since 1970 UTC; none when all of it stays the user's.
    std::optional<int64_t> minExpireTime_;
};

class WorldCoordiCollectionCellView : public Quvelo::UI::CollectionViewCellOf<std::string> {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<engine::SceneObject> selectedMark;

    void OnCreate() override { OnIsSelectedChanged(isSelected()); }
    void RefreshCellView() override;

protected:
    void OnIsSelectedChanged(bool value) override { selectedMark->SetActive(value); }
};

}  // namespace QuveloWorld
