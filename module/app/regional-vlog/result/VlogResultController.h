#pragma once

#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "module/app/popup/Popup.h"
#include "module/app/regional-vlog/film/FilmStage.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"
#include "module/app/regional-vlog/service/VLogContent.h"

namespace engine {
class Label;
class Picture;
}  // namespace engine

namespace QuveloHesparo {

/// A template that the user has filled, as a film to watch and to keep.
class VlogResultController : public PopupBase<bool> {
public:
    engine::Ref<engine::Picture> picture;
    engine::Ref<engine::SceneObject> pauseIcon;
    engine::Ref<engine::Slider> progress;
    engine::Ref<engine::Label> timeText;

    struct Slot {
        VLogVideoInfo info;
        VlogChoice choice;
    };
    /// True as soon as the first slot is filled; the others come later. False when none can be.
    engine::RoutineOf<bool> Make(VLogContentDetail detail, std::vector<Slot> slots);
    FilmStage& Film() const { return *film_; }
    const VLogContent& Content() const { return content_; }

    // --- Its buttons

    void OnPlay();
    void OnSave();

private:
    void Build(const VLogContentDetail& detail);
    void ShowMoment();
    engine::Routine Save();
    void Tell() const;

    VLogContent content_;
    engine::Ref<FilmStage> film_;
    std::vector<engine::Ref<VlogDataInfo>> clips_;
    bool isSaving_ = false;
};

}  // namespace QuveloHesparo
