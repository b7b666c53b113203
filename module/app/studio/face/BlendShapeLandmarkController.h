#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO/description/QuveloPropertyFlag.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/studio/face/LandmarkController.h"

/// The handles of a part of the face, and the blend shapes that they move.
class BlendShapeControllerDefinition : public engine::DataAsset {
public:
    enum class VisibleMask : int32_t { Hidden = -1, Always, Front, Side };
    struct Item {
        /// Also on the other side of the face.
        bool mirror = false;
        /// The shape that grows as the handle is dragged there; may be empty.
        std::string up;
        float upMultiplier = 1;
        std::string down;
        float downMultiplier = 1;
        std::string left;
        float leftMultiplier = 1;
        std::string right;
        float rightMultiplier = 1;
        /// The mesh's corner that it stays at, so far away.
        int vertexIndex = 0;
        float offsetX = 0;
        float offsetY = 0;
        VisibleMask visibleMask = VisibleMask::Always;
    };

    std::string prefix = "quvelo.";
    QuveloPropertyFlag group = QuveloPropertyFlag::None;
    int centerVertex = 0;
    engine::Vector3 centerOffset{0};
    std::vector<Item> definitions;
};

/// Tells when the slider beside it is pressed and released.
class SliderPointerHandler : public engine::Component {
public:
    engine::Event<> OnBeginDrag;
    engine::Event<> OnEndDrag;

    void OnCreate() override;
};

/// Reshapes a face: each handle moves one pair of opposed shapes sideways and one up and down. Two sliders
/// show and set the same balances.
class BlendShapeLandmarkController : public LandmarkController, public IFaceSliders {
public:
    std::string blendShapePrefix;
    /// A shape's whole weight.
    float blendShapeMultiplier = 1;
    /// Without one there are no handles.
    engine::Shared<BlendShapeControllerDefinition> definition;
    /// With the arrows that show where the handle can go.
    engine::Ref<engine::Fade> directionIndicator;
    engine::Ref<engine::SceneObject> leftArrow;
    engine::Ref<engine::SceneObject> rightArrow;
    engine::Ref<engine::SceneObject> upArrow;
    engine::Ref<engine::SceneObject> downArrow;
    engine::Ref<engine::Slider> horizontalSlider;
    engine::Ref<engine::Slider> verticalSlider;
    engine::Ref<SliderPointerHandler> horizontalSliderPointerHandler;
    engine::Ref<SliderPointerHandler> verticalSliderPointerHandler;
    engine::Event<> OnBeginBlendShapeChange;
    engine::Event<> OnEndBlendShapeChange;

    void SetSliderActive(bool active) override;
    /// Takes the shapes of all handles in view back.
    virtual void Reset(bool withAnimation);
    void OnStart() override;

protected:
    /// Its number and present weight; -1 and 0 when there is none.
    virtual void InitBlendShapeIndex(const std::string& name, int& index, float& weight);
    virtual void SetBlendShapeWeight(int index, float value);

    void UpdateLandmarks() override;
    int GetLandmarkCount() const override { return int(activeItems_.size()); }
    engine::Vector3 GetLandmarkPosition(int index) const override;
    void OnBeginDrag(int index) override;
    void OnDrag(int index, engine::Vector2 delta) override;
    void OnEndDrag(int) override { OnEndBlendShapeChange.Raise(); }

private:
    /// Two opposed shapes; the balance is the second one's weight less the first one's.
    struct Pair {
        int first = -1;
        int second = -1;
        bool Exists() const { return first >= 0 || second >= 0; }
    };
    struct ActiveItem {
        const BlendShapeControllerDefinition::Item* item = nullptr;
        bool isMirrored = false;
        bool operator==(const ActiveItem&) const = default;
    };
    /// The place of the handle that was dragged last; -1 when it isn't seen.
    int FocusedPlace() const;
    /// The corner on the other side of the face, as it is at rest: a mirrored place is wrong once the head leans.
    size_t Opposite(size_t corner) const;
    float Find(const std::string& first, const std::string& second, Pair& pair);
    void SetBalance(const Pair& pair, float balance);
    void ShowBalance(engine::Slider* slider, float balance);
    void Connect(engine::Slider* slider, SliderPointerHandler* handler, const Pair& pair);
    void ShowArrows();
    engine::Routine AnimateArrows();

    std::vector<ActiveItem> activeItems_;
    /// The handle that was dragged last.
    ActiveItem focused_;
    mutable std::map<size_t, size_t> opposites_;
    /// Those of the handle that was dragged last: left and right, up and down.
    Pair horizontal_;
    Pair vertical_;
    engine::Vector2 pressed_{0};
    engine::RoutineHandle directionIndicatorAnimation_;
};
