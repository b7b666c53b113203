/*
 * Puts seven in-memory controllers in the place of the real ones for as long as one object lives.
 * The constructor builds a small scene tree with a camera, a background renderer and the children
 * "2D" and "3D", then hands pointers to its own members to KivraAdapter; the destructor hands over
 * nulls. A test fills the public fields to choose what the getters give, and reads them to see
 * what the setters were told. Recording is the one part that runs over several frames: it goes on
 * until another call clears its flag.
 */
#pragma once

#include <algorithm>
#include <utility>

#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/app/camera/ar/Controllers.h"

/// Stands in for the camera framework where only a screen is tested: set its clock, read what was set.
class FakeControllers {
public:
    struct FakeBg : IBgController {
        Backdrop shown;
        // Has an id from the start and isn't touched by SetBackground, so the room's backdrop can
        // be told from the one that is shown.
        Backdrop room{.id = "LOCAL_ROOM"};
        Backdrop Background() const override { return shown; }
        void SetBackground(Backdrop background) override { shown = std::move(background); }
        // Empty both before the first call and after a call that clears the color.
        std::optional<engine::Color> viewColor;
        void SetEditViewColor(std::optional<engine::Color> color) override { viewColor = color; }
        Backdrop RoomBackground() override { return room; }
    } bg;

    struct FakeFilter : IFilterController {
        ColorFilter shown;
        // Differs in shape from the 8 by 8 image of CaptureSquare, so the result tells which
        // capture was used.
        engine::Image picture{8, 16};
        ColorFilter Filter() const override { return shown; }
        void SetFilter(ColorFilter filter) override { shown = std::move(filter); }
        engine::RoutineOf<engine::Image> CaptureFullScreen() override { co_return picture; }
        engine::RoutineOf<engine::Image> CaptureSquare() override { co_return engine::Image(8, 8); }
    } filter;

    struct FakeRender : IRenderController {
        // Filled by the constructor of FakeControllers; both getters below dereference it.
        engine::Ref<engine::Camera> camera;
        bool hasWatermark = false;
        engine::Camera& ArCamera() const override { return *camera; }
        KIVRA::BackgroundRenderer& ArCameraBg() const override {
            return *camera->Object().Get<KIVRA::BackgroundRenderer>();
        }
        void SetHashcodeWatermark(bool isShown) override { hasWatermark = isShown; }
    } render;

    struct FakeRecord : IRecordController {
        /// What a recording or a photo gives. A recording ends when it is told to.
        engine::Result<std::filesystem::path> film = engine::Error{"nothing was filmed"};
        // Stays empty unless a test sets it, and Capture then gives an empty one.
        engine::Shared<engine::Texture> photo;
        bool isRecording = false;
        double seconds = 0;
        // Ignores the length that is asked for: without StopRecording or DropFilm it never
        // finishes.
        engine::RoutineOf<engine::Result<std::filesystem::path>> Record(double /*seconds*/,
                                                                        bool /*useMic*/) override {
            isRecording = true;
            const double began = engine::Time::Real();
            while (isRecording) co_await engine::NextFrame{};
            // Real time up to the frame that notices the stop. Until then Seconds() still gives
            // the length of the recording before.
            seconds = engine::Time::Real() - began;
            co_return film;
        }
        void StopRecording() override { isRecording = false; }
        // Ends the wait as StopRecording does; Record still returns whatever film holds.
        void DropFilm() override { isRecording = false; }
        float Progress() const override { return isRecording ? 0.5F : 0; }
        int Turn() const override { return 0; }
        double Seconds() const override { return seconds; }
        engine::RoutineOf<engine::Shared<engine::Texture>> Capture() override { co_return photo; }
    } record;

    struct FakeVideo : IVideoController {
        double duration = 0;
        double time = 0;
        bool isPlaying = false;
        engine::Shared<engine::SoundClip> sound;
        double Duration() const override { return duration; }
        double Time() const override { return time; }
        bool IsPlaying() const override { return isPlaying; }
        void SetPlaying(bool plays) override { isPlaying = plays; }
        // Pauses as well, and takes the time as given, without holding it to the duration.
        engine::Answer<> GoTo(double seconds) override {
            isPlaying = false;
            time = seconds;
            return engine::Result<>(engine::Nothing());
        }
        bool HasSound() const override { return bool(sound); }
        void SetDuration(double seconds) override { duration = seconds; }
        engine::Shared<engine::SoundClip> Sound() const override { return sound; }
        bool IsSoundKnown() const override { return true; }
    } video;

    struct FakeMusic : IMusicController {
        engine::Ref<engine::SoundSource> source;
        engine::SoundSource* MusicSource() const override { return source.Get(); }
        void SetMusicSource(engine::SoundSource* chosen) override { source = chosen; }
    } music;

    /// Whatever is placed stands at once, as an empty object.
    struct FakePlacement : IPlacementController {
        engine::Ref<engine::SceneObject> root;
        std::vector<Content> contents;
        bool showsPlanes = false;
        engine::SceneObject& Ui2DParent() const override { return *root->Child("2D"); }
        engine::SceneObject& Ui3DParent() const override { return *root->Child("3D"); }
        std::vector<Content> ArObjectsOnPlane() const override { return contents; }
        // The list and the caller share one object, so a later ReplaceObjectOnPlane shows in both.
        engine::RoutineOf<Content> AddObjectOnPlane(ARContent wish, bool isActive) override {
            auto content = std::make_shared<ARContent>(std::move(wish));
            // The id is read from content because wish has been moved from by now.
            content->BaseGo = engine::SceneObject::Create(content->BoothContent.id, Ui3DParent());
            content->BaseGo->SetActive(isActive);
            contents.push_back(content);
            co_return content;
        }
        engine::RoutineOf<Content> ReplaceObjectOnPlane(Content former, ARContent wish) override {
            // Has to come before the assignment, which overwrites every field: the new content
            // keeps the former one's place in the scene.
            wish.BaseGo = former->BaseGo;
            *former = std::move(wish);
            co_return former;
        }
        // Finds the entry by the scene object's address. An object that isn't listed changes
        // nothing, and the scene object itself isn't destroyed here.
        void RemoveObjectOnPlane(const engine::SceneObject& object) override {
            std::erase_if(contents,
                          [&object](const Content& one) { return one->BaseGo.Get() == &object; });
        }
        void SetDetectedPlaneDisplay(bool isActive) override { showsPlanes = isActive; }
        void Reset() override { contents.clear(); }
    } placement;

    FakeControllers() {
        auto& root = engine::SceneObject::Create("FakeControllers");
        root.Survive();
        engine::SceneObject::Create("2D", root);
        engine::SceneObject::Create("3D", root);
        render.camera = root.Add<engine::Camera>([](auto& camera) { camera.order = -1; });
        root.Add<KIVRA::BackgroundRenderer>();
        placement.root = root;
        // Comes last, when the camera and the root that the getters dereference are there.
        Install(&bg, &filter, &render, &record, &video, &music, &placement);
    }
    // Without this the adapter would keep pointers to members that are gone. What was installed
    // before isn't put back.
    ~FakeControllers() { Install(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr); }
    // A copy's destructor would install nulls while the original is still in use.
    FakeControllers(const FakeControllers&) = delete;

private:
    // The typed parameters tell the adapter which controller is meant even for a null; a bare
    // nullptr has no interface type.
    static void Install(IBgController* bg, IFilterController* filter, IRenderController* render,
                        IRecordController* record, IVideoController* video, IMusicController* music,
                        IPlacementController* placement) {
        KivraAdapter::Install(bg);
        KivraAdapter::Install(filter);
        KivraAdapter::Install(render);
        KivraAdapter::Install(record);
        KivraAdapter::Install(video);
        KivraAdapter::Install(music);
        KivraAdapter::Install(placement);
    }
};
