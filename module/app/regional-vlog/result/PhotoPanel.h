#pragma once

#include <map>

#include "engine/ui/Button.h"
#include "module/app/regional-vlog/film/FilmItems.h"
#include "module/app/regional-vlog/result/ItemPanel.h"

namespace QuveloHesparo {

/// The film's places for the user's photos.
class PhotoPanel : public ItemPanel {
public:
    engine::Ref<engine::Button> mModifyBtn;
    engine::Ref<engine::Button> mCurBtn;
    /// How to choose a photo.
    engine::Ref<engine::SceneObject> modifyTip;
    /// How to come back.
    engine::Ref<engine::SceneObject> topTip;
    /// Copied into each place: what is seen while it is empty, and the frame of the selected one.
    engine::Ref<engine::SceneObject> nothing;
    engine::Ref<engine::SceneObject> border;

    PhotoPanel() : ItemPanel(FilmStage::Layer::Photos) {}

    void PIP_OnOpenPhoto();
    void PIP_Cut();

    void OnFilm() override;
    void OnOpen() override;
    engine::RoutineOf<bool> OnConfirm() override;
    engine::RoutineOf<bool> OnCancel() override { return OnConfirm(); }
    void Fill(ItemCell& cell, FilmItem& item) override;
    void OnTapped(FilmItem& item) override;

protected:
    void OnSelected() override;

private:
    void PIP_ModifyItem(const std::string& path);
    void Show(FilmItem& place, const engine::Shared<engine::Texture>& photo);
    void ShowBorder(const FilmItem* selected);
    /// Only who can fill them sees the empty places: a film never shows them.
    void ShowEmpty(bool areSeen);

    /// Whole, by their places.
    std::map<engine::Ref<FilmItem>, engine::Shared<engine::Texture>> photos_;
    bool hasShownTip_ = false;
};

}  // namespace QuveloHesparo
