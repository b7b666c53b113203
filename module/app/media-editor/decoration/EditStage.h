#pragma once

#include <vector>

#include "engine/audio/Tracks.h"
#include "module/KIVRA/ACConfig.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/media-editor/decoration/DecoItem.h"
#include "module/app/media-editor/decoration/EditFrame.h"

/// All that the user has decided, and nothing else.
struct Edit {
    Backdrop background;
    ColorFilter filter;
    EditFrame frame;
    IVideoController::Trim trim;
    float videoVolume = 1;
    float musicVolume = 1;
    /// The oldest first.
    std::vector<DecoModel> items;

    friend bool operator==(const Edit&, const Edit&) = default;
};

/// What lies under the timeline, a minute at most. Things count in shares of it, the clock in seconds.
struct EditLine {
    double begin = 0;
    double seconds = 0;

    float ShareOf(double time) const;
    double TimeOf(float share) const { return begin + double(share) * seconds; }
};

/// A medium with all that lies over and behind it, while its session is loaded. Stands beside the screen; the preview,
/// thumbnails and what is saved are its pictures.
class EditStage : public engine::Component, public IBorderController {
public:
    /// After the clock.
    static constexpr int Order = 20;

    /// That of the session; it never changes.
    KIVRA::Media medium;
    /// Of its pictures, in pixels; the phone's own measure unless set.
    int shorterSide = 0;
    /// There is a timeline: things come and go, and play.
    bool IsRunning = false;

    /// With everything as it has been moved.
    Edit Now() const;
    /// False: something of it can't be had; the rest is there.
    engine::RoutineOf<bool> Show(Edit edit);
    /// Everything as at that moment, and still; answered once it can be drawn.
    engine::Answer<> ShowAt(double seconds);
    /// The same for whoever has moved the clock himself.
    void Follow();
    /// A booth is the medium: its picture, and its motion with the clock, unless it is one for photos. `touched` has what
    /// fingers on its avatars move; null for nothing.
    void ShowBooth(Quvelo::QuveloBooth& booth, engine::Shared<engine::RenderTarget> picture,
                   const engine::SceneObject* touched = nullptr);

    bool HasBooth() const { return bool(booth_); }
    /// Null without one.
    engine::Camera* BoothCamera() const;

    /// As it is now. The picture belongs to the AR camera.
    static engine::RenderTarget& Draw();
    /// The same with all pixels that the medium has, at most so many on the longer side.
    engine::Image DrawLarge(int longest) const;

    /// The medium's and its tracks', at both volumes; 0 is where the trimmed part begins.
    std::vector<engine::SoundTrack> Sounds() const;

    EditLine Line() const;
    /// Where in a longer medium the line begins.
    void SetLineBegin(double seconds) { lineBegin_ = seconds; }

    /// False: no stickers, texts and avatars, until it is true again.
    void SetActiveAllItems(bool isActive);

    const EditFrame& Frame() const override { return frame_; }
    void SetFrame(EditFrame frame) override;

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void FollowMedium();
    void SetUnits(float high);
    static void Resize(int shorterSide);
    engine::Shared<engine::Texture> Shown() const;
    void FollowClock();
    void MoveBooth(const IVideoController& clock);
    void DrawStillBooth();
    bool StaysShown(const DecoItem& item) const;

    /// The medium's picture, and the canvas that it lies on.
    engine::Ref<engine::SceneObject> image_;
    engine::Ref<engine::SceneObject> space_;
    engine::Ref<Quvelo::QuveloBooth> booth_;
    bool boothMoves_ = false;
    engine::Shared<engine::RenderTarget> boothPicture_;
    double boothTime_ = -1;
    /// How a still one was last seen: its camera's place, shift and angle, the light, and whether before its set.
    struct View {
        engine::Matrix4 place{0};
        engine::Vector3 lens;
        engine::Color light;
        bool hasSet = true;
        bool operator==(const View&) const = default;
    } boothView_;
    EditFrame frame_;
    float unitsHigh_ = 0;
    double lineBegin_ = 0;
    struct {
        KIVRA::ACConfig::CameraViewMode mode;
        KIVRA::ACConfig::CameraViewMode original;
        engine::Vector2 size;
    } formerView_{};
    bool areItemsShown_ = true;
    bool isPlaying_ = false;
};
