#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-vlog/film/VlogBoothRenderer.h"
#include "module/app/regional-vlog/pelk/PelkBoothController.h"
#include "module/app/regional-vlog/service/VLogContent.h"

namespace QuveloHesparo {

/// A clip that the film needs: empty, or with the pose that the user has chosen for it.
class ImportVideosViewPelkCell : public Quvelo::UI::CollectionViewCellOf<ContentsUtils::Booth> {
public:
    engine::Ref<RoundedRectangle> icon;
    engine::Ref<engine::Label> videoLengthTex;
    engine::Ref<engine::SceneObject> clearContentButton;

    void ClearVideoContent();

    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
};

/// Fills a template of the film application Pelk with poses of avatars, one for each of its clips, and hands their
/// pictures over; or the template alone.
class PelkImportController : public PopupBase<bool>, public Quvelo::UI::ICollectionViewDelegate {
public:
    engine::Ref<Quvelo::UI::CollectionView> cellView;
    engine::Ref<ImportVideosViewPelkCell> cell;
    engine::Ref<PelkBoothController> booths;
    engine::Ref<engine::Label> importInfoText;
    engine::Ref<engine::Button> nextStepBut;

    /// Set before it opens.
    PelkContent pelkContent;

    /// Where the pictures lie; the film application reads them there.
    static std::filesystem::path ResulPicUrl();

    // --- Its buttons

    void OnNext();
    void Skip();
    void Clear(int slot);

    void OnStart() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    struct Slot {
        /// Without a booth it is empty.
        VlogChoice choice;
        /// Its picture, once it is saved.
        std::filesystem::path file;
    };
    void OnBoothCardSelected(const ContentsUtils::Booth& booth);
    void Fill(int slot, VlogChoice choice);
    void Show();
    size_t SelectVideoCount() const;
    /// Not while the last hint can still be read.
    void Hint(const char* key, double seconds);
    void Tell(const char* event, const std::vector<std::pair<const char*, std::string>>& values);

    engine::Routine SavePhoto();
    engine::RoutineOf<engine::Result<>> SavePictures();
    engine::Routine OnSkip();
    /// Or offers to get the application. False: the user doesn't want it.
    static engine::RoutineOf<bool> OpenPelk(std::string link);

    std::vector<Slot> slots_;
    /// Those that were emptied before.
    std::set<int> cleared_;
    engine::RoutineHandle leaving_;
    double lastToastTime_ = -1000;
};

}  // namespace QuveloHesparo
