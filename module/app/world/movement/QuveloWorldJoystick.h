#pragma once

#include <optional>

#include "engine/ui/Button.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Pointer.h"

namespace QuveloWorld {

/// Where the thumb steers. Its object is the area that takes the thumb.
class QuveloWorldJoystick : public engine::Component, public engine::PointerListener {
public:
    static constexpr int Order = -100;

    /// The ring; comes to the thumb unless it is fixed.
    engine::Ref<engine::UiRect> base;
    /// In the ring's middle, as long as nobody steers.
    engine::Ref<engine::UiRect> handle;
    engine::Ref<engine::Picture> handleImage;
    bool isFixed = false;
    /// It points nowhere. The thumb keeps its place: it steers as soon as it may again.
    bool blockInput = false;

    /// x to the right, y ahead, at most 1 long. A keyboard's arrows count as a thumb.
    engine::Vector2 Direction() const;
    void SetInput(engine::Vector2 input);
    void ResetInput() { SetInput({0, 0}); }
    void ChangeFixed(bool joystickFixed);
    /// In design units, how far from its corner a thumb may begin to steer. The ring keeps its place.
    void SetArea(engine::Vector2 size);
    /// None: the plain handle.
    void SetHandleIcon(const engine::Shared<engine::Texture>& icon);

    void OnCreate() override;
    void OnDisable() override { End(); }
    void OnPause(bool paused) override;
    void OnFrame() override;
    /// Takes drags so that nothing below it does.
    int PointerKinds() const override { return Presses | Clicks | Drags; }
    void OnPress(const engine::PointerEvent& event) override;
    void OnClick(const engine::PointerEvent& event) override;
    void OnRelease(const engine::PointerEvent& event) override;

private:
    /// From the area's middle.
    std::optional<engine::Vector2> PointOf(engine::ScreenPoint thumb) const;
    /// Arrow keys count only where a thumb would: no question lies above.
    bool IsReachable() const;
    /// Beside the ring a finger gets what stands there in the world.
    engine::Button* IconBelow(engine::ScreenPoint thumb) const;
    void Steer(engine::ScreenPoint thumb);
    void End();

    engine::Vector2 input_;
    engine::Vector2 home_;
    /// Others don't disturb it.
    std::optional<int> finger_;
    engine::Ref<engine::Button> icon_;
};

}  // namespace QuveloWorld
