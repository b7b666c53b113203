#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/animation/Animated.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Template.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace Quvelo {

/// How often each motion that may follow the first one is chosen, in percent. On the root of a booth's template.
class BoothOutcomes : public engine::Component {
public:
    struct Outcome {
        std::string name;
        int32_t percent = 0;
    };
    std::vector<Outcome> outcomes;

    /// Drawn anew each time; "" when there is none.
    std::string Draw() const;
};

/// A small stage with avatars: a copy of a template, whose motion moves figures in its places. An avatar that stands in
/// for a figure is seen where that stands, as it stands and with its face, in each frame. What the template's names mean
/// is told in `docs/camera.md`.
class QuveloBooth : public engine::Component, public engine::PoseListener {
public:
    /// After the avatars have got their own forms.
    static constexpr int Order = 50;
    static constexpr std::string_view SLOT_PREFIX = "quvelo_slot_";
    static constexpr std::string_view MAIN_CAMERA_NAME = "main_camera";
    using Avatars = std::vector<engine::Ref<QuveloContext>>;
    /// By others it is lit and seen like what stands around it.
    enum class FilmedBy : uint8_t { ItsCamera, Others };

    /// The figures of the template's places, in their order.
    static std::vector<engine::SkinnedModel*> Figures(const engine::SceneObject& booth);
    /// Width through height that the template asks for; 0 for none.
    static float AspectRatio(engine::SceneObject& booth);

    /// A spot of its own where nobody looks. Whoever opens one destroys it.
    static engine::SceneObject& OpenStage();
    /// It plays. Places without an avatar keep their figures. The avatars are only borrowed.
    static QuveloBooth& Build(const engine::Template& content, engine::SceneObject& parent,
                              const Avatars& avatars, FilmedBy filmedBy = FilmedBy::ItsCamera);

    /// Films the booth once it is switched on. Null without one.
    engine::Camera* MainCamera() const { return camera_.Get(); }
    /// Wall and floor that stand before this camera, for whoever has nothing else behind the avatars.
    void ShowSet(bool isShown) const;
    size_t PlaceCount() const { return places_.size(); }
    /// Null where a figure stayed.
    QuveloContext* Avatar(size_t place) const;
    /// In the place with this number in its name.
    QuveloContext* AvatarOfSlot(int number) const;

    /// Of one run, in seconds.
    float Duration() const;
    /// Of as many whole runs as last so long.
    float GetDuration(float atLeast) const;
    /// Since the run began that plays now.
    double Time() const;
    void Play() { isPlaying_ = true; }
    void Pause() { isPlaying_ = false; }
    /// With the same outcome.
    void Restart();
    /// At once, and paused there.
    void ShowAt(double seconds);
    /// Nothing moves its figures any more: they stand as others turn their bones.
    void EndMotion() { motion_.clear(); }

    void OnPose() override;
    void OnLateFrame() override { MoveThings(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    struct Place {
        engine::Ref<engine::SceneObject> slot;
        engine::Ref<engine::SkinnedModel> figure;
        engine::Ref<QuveloContext> avatar;
        /// The figure's and the avatar's.
        std::vector<std::pair<engine::Ref<engine::SceneObject>, engine::Ref<engine::SceneObject>>>
            bones;
        std::vector<std::pair<size_t, size_t>> shapes;
    };
    /// Goes with a bone of an avatar as it went with the figure's.
    struct Thing {
        engine::Ref<engine::SceneObject> object;
        engine::Ref<engine::SceneObject> bone;
        /// On the figure's bone, as motions have it.
        LocalPose pose;
    };

    void FindMotion();
    void PutIn(Place& place, QuveloContext& avatar);
    void Hold(engine::SceneObject& thing, engine::SceneObject& figureBone,
              engine::SceneObject& bone);
    static void AddTouch(const Place& place, float height);
    void SetLayers(int layer);
    void FindThings(const Place& place, engine::SceneObject& bone);
    void ConnectPictures();
    void Follow();
    void MoveThings();

    std::vector<Place> places_;
    std::vector<Thing> things_;
    engine::Ref<engine::Camera> camera_;
    /// Those whose pictures are seen on things of the booth.
    std::vector<engine::Ref<engine::Camera>> otherCameras_;
    /// One after the other.
    std::vector<engine::Shared<engine::Clip>> motion_;
    engine::Ref<engine::ClipPlayer> player_;
    /// What moves by itself goes by the booth's clock, too.
    std::vector<engine::Ref<engine::ClipPlayer>> otherPlayers_;
    double time_ = 0;
    bool isPlaying_ = true;
};

}  // namespace Quvelo
