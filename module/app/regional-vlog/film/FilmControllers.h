#pragma once

#include "module/QUVELO.Common/camera/PostProcessingLUT.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/regional-vlog/film/FilmStage.h"

namespace QuveloHesparo {

/// What popups for decoration may change about a film as a whole: its colours, also in a recording. On the film's object.
class FilmControllers : public engine::Component, public IFilterController {
public:
    static FilmControllers& Of(FilmStage& film) {
        return film.Object().GetOrAdd<FilmControllers>();
    }

    ColorFilter Filter() const override { return filter_; }
    void SetFilter(ColorFilter filter) override;
    engine::RoutineOf<engine::Image> CaptureFullScreen() override;
    engine::RoutineOf<engine::Image> CaptureSquare() override;

private:
    ColorFilter filter_;
};

}  // namespace QuveloHesparo
