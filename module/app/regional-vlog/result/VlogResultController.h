#pragma once

#include <map>
#include <optional>
#include <vector>

#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-vlog/film/FilmGestures.h"
#include "module/app/regional-vlog/film/FilmSlider.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"
#include "module/app/regional-vlog/result/ResultPanel.h"
#include "module/app/regional-vlog/service/VLogContent.h"

namespace engine {
class Label;
class Picture;
}  // namespace engine

namespace QuveloHesparo {

/// A template that the user has filled, as a film. It is changed in panels, of which one is open: first that of photos,
/// if there are places for some, then that of avatars, from which others lead to texts and back to photos. Once it is
/// confirmed, the film can be saved.
class VlogResultController : public PopupBase<bool> {
public:
    engine::Ref<engine::Picture> picture;
    engine::Ref<engine::SceneObject> playIcon;
    engine::Ref<engine::SceneObject> pauseIcon;
    engine::Ref<FilmSlider> progress;
    engine::Ref<engine::Label> leftTime;
    engine::Ref<engine::Label> rightTime;
    engine::Ref<ResultPanel> clips;
    engine::Ref<ResultPanel> texts;
    engine::Ref<ResultPanel> photos;
    engine::Ref<ResultPanel> save;
    /// These lead to panels that not every template has.
    engine::Ref<engine::SceneObject> textNavBtn;
    engine::Ref<engine::SceneObject> pipNavBtn;

    struct Slot {
        VLogVideoInfo info;
        VlogChoice choice;
    };
    /// True as soon as the first slot is filled; the others come later. When none can be, or the background isn't
    /// there, the user is told, and it closes.
    engine::RoutineOf<bool> Make(VLogContentDetail detail, std::vector<Slot> slots);

    // --- For its panels

    /// The hint that shows.
    engine::Ref<engine::SceneObject> tip;
    FilmStage& Film() const { return *film_; }
    bool HasFilm() const { return film_.Get() != nullptr; }
    /// As it is saved: some templates show the film nine times, in a grid.
    FilmStage& Whole() const { return grid_ ? *grid_ : *film_; }
    const VLogContent& Content() const { return content_; }
    /// As the slot was filled at first.
    const VlogChoice& First(const FilmItem& clip) const;
    FilmGestures& Fingers() const;
    /// Fingers move it; null for none.
    void Select(FilmItem* item) { Fingers().selected = engine::Ref<FilmItem>(item); }
    void OpenPanel(ResultPanel& panel);
    /// The film plays, or is dragged through its time.
    bool IsMoving() const { return progress->IsHeld() || film_->IsPlaying(); }
    /// The user would lose something with the film, until it is kept.
    void SetChanged(bool isChanged) { isChanged_ = isChanged; }
    bool IsChanged() const { return isChanged_; }
    /// Also what its panel hasn't confirmed yet.
    bool HasUnsavedWork() const override;
    /// The film stands above a popup's sheet as long as that is open.
    void MakeRoom(Popup& popup);

    // --- Its buttons

    void OnPlay();
    void OnTexts() { OpenPanel(*texts); }
    void OnPhotos() { OpenPanel(*photos); }
    void OnConfirm() { Leave(true); }
    void OnCancel() { Leave(false); }

protected:
    void OnBackKeyDown() override;

private:
    /// Its background; that gives the film its shape.
    engine::RoutineOf<bool> Begin();
    void Build(const VLogContentDetail& detail);
    float ColumnWidth() const;
    void Fit();
    void Watch(FilmStage& film);
    void ShowMoment();
    void Leave(bool isConfirmed);
    static engine::Routine Leaving(engine::Ref<VlogResultController> self, bool isConfirmed);
    static engine::Routine WaitForOthers(engine::Ref<VlogResultController> self);
    /// Somebody can't be had; a film without anybody isn't shown.
    void TellMissing();
    std::vector<VlogDataInfo*> Clips() const;

    VLogContent content_;
    engine::Ref<FilmStage> film_;
    engine::Ref<FilmStage> grid_;
    /// Which of the two the user sees.
    engine::Ref<FilmStage> shown_;
    std::map<const FilmItem*, VlogChoice> first_;
    engine::Ref<ResultPanel> panel_;
    /// Of the popup that is open above the panels.
    engine::Ref<engine::SceneObject> sheet_;
    engine::RoutineHandle leaving_;
    /// Until all that is in view is ready.
    std::optional<Loading::LoadingScope> waiting_;
    bool isChanged_ = false;
};

}  // namespace QuveloHesparo
