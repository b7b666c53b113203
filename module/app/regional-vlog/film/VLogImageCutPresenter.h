#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/ui/Gesture.h"
#include "engine/ui/Picture.h"
#include "module/app/popup/ArPopupBase.h"

namespace engine {
class Toggle;
}

namespace QuveloHesparo {

/// The user moves and enlarges a picture below a frame, and keeps what is inside. Gives that part with all its pixels, or
/// nothing.
class VLogImageCutPresenter : public ArPopupBase<engine::Shared<engine::Texture>> {
public:
    enum class CutRatioEnum : int32_t {
        /// That of a place which the picture shall fill.
        None,
        /// As the user drags the corner.
        Auto,
        Ratio9To16,
        Ratio3To4,
        Ratio1To1,
        Ratio4To3,
        Ratio16To9,
    };

    engine::Ref<engine::Picture> mBgImage;
    /// The same picture again, bright, below the frame.
    engine::Ref<engine::Picture> mBotImage;
    /// What fingers touch; it is as large as the picture in its frame.
    engine::Ref<engine::UiRect> area;
    engine::Ref<engine::UiRect> mCutMask;
    /// Two upright ones, two level ones.
    std::vector<engine::Ref<engine::UiRect>> mLines;
    engine::Ref<engine::SceneObject> mCorner;
    engine::Ref<engine::SceneObject> mRatioTab;

    /// With a free frame.
    void Initialize(engine::Shared<engine::Texture> picture);
    /// In the shape of a place that it shall fill.
    void Initialize(engine::Shared<engine::Texture> picture, engine::Vector2 target);
    void SetEditViewRatio(CutRatioEnum ratio);
    void Save();

    void OnCreate() override;

private:
    using Gesture = engine::Gesture;
    void Recognise(engine::SceneObject& object, Gesture::Kind kind,
                   void (VLogImageCutPresenter::*handler)(const Gesture&));
    void OnPan(const Gesture& gesture);
    void OnPinch(const Gesture& gesture);
    void OnCorner(const Gesture& gesture);
    /// The largest frame of that shape on the whole picture.
    void Frame(float shape);
    void ShowFrame(engine::Vector2 size);
    void Place(engine::Vector2 position);

    engine::Shared<engine::Texture> picture_;
    CutRatioEnum ratio_ = CutRatioEnum::None;
    /// The whole picture on the screen, before it is enlarged.
    engine::Vector2 fitted_;
    engine::Vector2 frame_;
    /// Its place and width when the fingers came down.
    engine::Vector2 before_;
    float taken_ = 0;
};

}  // namespace QuveloHesparo
