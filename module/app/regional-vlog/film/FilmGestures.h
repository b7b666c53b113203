#pragma once

#include "engine/ui/Gesture.h"
#include "module/app/regional-vlog/film/FilmStage.h"

namespace QuveloHesparo {

/// Fingers on the picture of a film: one moves the selected item, two scale and turn it, wherever
/// they touch the picture. Stands on the object that shows it.
class FilmGestures : public engine::Component {
public:
    engine::Ref<FilmStage> film;
    /// Nothing: fingers do nothing.
    engine::Ref<FilmItem> selected;
    /// By how much a single pinch enlarges.
    float maxRatio = 5;
    /// A lens moves by shares of the screen; else of its item, as it is seen.
    bool isLensOfScreen = false;
    /// Else only while it stands still.
    bool alsoPlaying = false;
    /// The fingers have changed something and leave.
    engine::Event<> edited;

    void OnCreate() override;

private:
    using Handler = void (FilmGestures::*)(const engine::Gesture&);
    void Recognise(engine::Gesture::Kind kind, Handler handler);
    void OnPan(const engine::Gesture& gesture);
    void OnPinch(const engine::Gesture& gesture);
    void OnRotate(const engine::Gesture& gesture);

    /// What the fingers hold. The other two are its own.
    engine::Ref<FilmItem> held_;
    FilmItem::Mover move_;
    FilmItem::Scaler scale_;
    float turned_ = 0;
    bool hasMoved_ = false;
};

}  // namespace QuveloHesparo
