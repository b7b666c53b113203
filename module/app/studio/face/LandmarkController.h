#pragma once

#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Pointer.h"

/// Small handles on a figure as a camera shows it. What dragging one does is the subclass's business.
class LandmarkController : public engine::Component {
public:
    /// A handle.
    class LandmarkAnchor : public engine::Component, public engine::PointerListener {
    public:
        engine::Ref<LandmarkController> controller;
        int index = 0;

        int PointerKinds() const override { return Presses | Drags; }
        void OnPress(const engine::PointerEvent& event) override;
        void OnDrag(const engine::PointerEvent& event) override;
        void OnRelease(const engine::PointerEvent& event) override;
        void OnDragEnd(const engine::PointerEvent& event) override { OnRelease(event); }

    private:
        /// The one that the finger has taken, or -1: another may be nearer to it.
        int held_ = -1;
    };

    /// The main one unless set.
    engine::Ref<engine::Camera> targetCamera;
    /// Plain rings unless set.
    engine::Shared<engine::Texture> LandmarkSprite;
    engine::Shared<engine::Texture> SelectedLandmarkSprite;
    /// Covers the camera's view; this object unless set.
    engine::Ref<engine::UiRect> landmarkPanel;
    engine::Ref<engine::SkinnedModel> Target;
    float dragMultiplier = 2;
    /// Being dragged, or -1.
    int selectedLandmarkIndex = -1;
    /// Shown as chosen, or -1.
    int focusedIndex = -1;
    /// When a drag has ended.
    engine::Event<> LandmarkChanged;

    void OnCreate() override;
    void OnLateFrame() override;
    void OnDestroy() override;

protected:
    virtual void UpdateLandmarks();
    /// The handle on the screen; null before it was shown.
    engine::Picture* Landmark(int index) const {
        return size_t(index) < landmarks_.size() ? landmarks_[size_t(index)].Get() : nullptr;
    }
    virtual int GetLandmarkCount() const = 0;
    /// In the target's own space.
    virtual engine::Vector3 GetLandmarkPosition(int index) const = 0;
    virtual void OnBeginDrag(int index) = 0;
    /// How far it is from where it was pressed, in shares of the screen; y grows downwards.
    virtual void OnDrag(int index, engine::Vector2 delta) = 0;
    virtual void OnEndDrag(int index) = 0;

private:
    engine::UiRect& Panel() const;
    engine::Picture& MakeAnchor(int index);
    /// On the screen.
    int Nearest(engine::ScreenPoint point) const;

    std::vector<engine::Ref<engine::Picture>> landmarks_;
};
