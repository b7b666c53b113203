#pragma once

#include <vector>

#include "engine/graphics/RenderTarget.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangleButton.h"
#include "module/app/camera/screen/CameraConst.h"

// Small parts of the camera's screen.

/// On a picture: shows what the AR camera sees, as sharp as the screen and of its shape.
class CameraPreview : public engine::Component {
public:
    /// The session has changed.
    void Show();
    void OnCreate() override;
    void OnDestroy() override;

private:
    engine::Shared<engine::RenderTarget> texture_;
};

/// The shutter. While a film is taken it is larger, with a ring that tells how much of its time is over.
class CameraRecordButton : public engine::Component {
public:
    /// What a full ring stands for, in seconds.
    int maxRecordingTime = int(CameraConst::MaxRecordSecs);
    engine::Ref<RoundedRectangle> progress;
    /// Shown once there is enough for a film.
    engine::Ref<engine::SceneObject> stopButton;

    void StartRecord();
    void StopRecord();

private:
    engine::Routine ShowProgress();
    void Resize(float size);

    bool isRecording_ = false;
};

/// Modes in a row, of which the chosen one stands in the middle: a swipe or a tap changes it. Stands on a list's object.
class SelectCenterCellScrollView : public engine::Component,
                                   public Quvelo::UI::ICollectionViewDelegate {
public:
    /// Keys of the text tables.
    std::vector<std::string> labels;
    engine::Ref<Quvelo::UI::CollectionViewCell> cell;
    /// By the user, or set to another one by code.
    engine::Event<> changed;

    int CurrentIndex() const;
    void SetCurrentIndex(int index);

    void OnCreate() override;
    int GetNumberOfCells(Quvelo::UI::CollectionViewBase& scroller) override;
    Quvelo::UI::CollectionViewCell* GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                int dataIndex, int cellIndex) override;

private:
    Quvelo::UI::CollectionView& View() const;
    void Center(bool atOnce);

    bool isReady_ = false;
};

/// A button that can't be used for now is paler.
class AdjustAlphaView : public engine::Component {
public:
    float normalAlpha = 1;
    float dimmedAlpha = 0.5F;
    engine::Ref<RoundedRectangleButton> button;
    std::vector<engine::Ref<engine::Graphic>> graphics;

    void AdjustAlpha(bool isActive);
};
