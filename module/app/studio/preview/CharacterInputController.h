#pragma once

#include <optional>

#include "engine/graphics/Camera.h"
#include "engine/ui/Pointer.h"
#include "module/QUVELO/context/QuveloContext.h"

/// Lies over the view of an avatar, with the same rectangle as the camera's picture: a tap on the avatar clicks it, a drag
/// that begins on it turns it, half round over the screen's width.
class CharacterInputController : public engine::Component, public engine::PointerListener {
public:
    /// The user's own unless set.
    engine::Ref<engine::Camera> targetCamera;
    engine::Ref<Quvelo::QuveloContext> targetContext;
    engine::Event<> clicked;

    engine::Camera* TargetCamera();
    Quvelo::QuveloContext* TargetContext();
    /// Within its body's box as the camera sees it.
    bool IsCharacterHit(engine::ScreenPoint point);

    int PointerKinds() const override { return Clicks | Drags; }
    void OnClick(const engine::PointerEvent& event) override;
    void OnDragBegin(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnd(const engine::PointerEvent& event) override;

private:
    float initRotation_ = 0;
    /// The last one that took hold of the avatar turns it.
    std::optional<int> finger_;
};
