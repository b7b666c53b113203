#pragma once

#include "module/app/media-editor/panels/DecoPopupColorTabPresenter.h"

/// What lies behind: a colour, a picture of the catalogue, one of the phone's, or the avatar's room. Gives a content with
/// the background's id when it is another one than before.
class DecoBackgroundPresenter : public DecoPopupColorTabPresenter {
public:
    static constexpr const char* FixedCellAlbum = "LOCAL_ALBUM";
    static constexpr const char* FixedCellRoom = "LOCAL_ROOM";

    /// Other screens set their own before it opens.
    IBgController* controller = nullptr;

    void Save() override;
    void Cancel() override;

    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;
    void OnDestroy() override;

protected:
    void OnOpened() override;
    engine::RoutineOf<std::vector<Tab>> InitializeTabs() override;
    void OnTabs() override;
    void Apply(const Content& content, const Asset& asset) override;
    std::optional<std::string> PresentId() const override { return controller->Background().id; }
    void OnColor(CellProperty slot, engine::Color color) override;
    std::function<void()> Restorer() override;
    std::string CurrentColorId() const override;

private:
    void ChoosePhoto();
    void Choose(Backdrop background);

    /// None until it has opened.
    std::optional<Backdrop> before_;
};
