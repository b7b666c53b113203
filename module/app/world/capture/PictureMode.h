#pragma once

#include <functional>

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

class IKController;

/// The world seen through a camera in the user's hands. The room knows that the user takes pictures.
class PictureMode : public WorldFeature {
public:
    /// What it sees: what the user sees, the user's face, or what one sees who only watches.
    enum class VIEW : int32_t { NORMAL, SELF, OBSERVER, DRONE };

    bool IsOn() const { return isOn_; }
    VIEW View() const { return view_; }

    void Enter();
    /// Here and now. `then` hears whether the room knows it.
    void Leave(std::function<void(bool isTold)> then = {});
    /// To the user's face and back, where that is possible.
    void ToggleView();
    void TellPictureTaken(bool isVideo) const;

    void Init() override;
    void Term() override;
    void OnRoomReentered() override;

private:
    VIEW FirstView() const;
    void Open();
    void Show(VIEW view);
    void OnWatched(VIEW view);
    void TellRoom(std::function<void(bool isTold)> then = {});

    bool isOn_ = false;
    VIEW view_ = VIEW::NORMAL;
    /// While the camera looks at the user's face.
    engine::Ref<engine::SceneObject> selfie_;
};

/// The camera looks into the user's face, and the avatar holds it, as long as this is there.
class SelfieView : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    engine::Ref<IKController> look_;
};

}  // namespace QuveloWorld
