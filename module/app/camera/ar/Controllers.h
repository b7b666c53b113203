#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/audio/SoundSource.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneObject.h"
#include "module/KIVRA/session/IReplay.h"
#include "module/KIVRA/session/Sessions.h"
#include "module/KIVRA/view/BackgroundRenderer.h"
#include "module/app/camera/ar/ARContent.h"

// What screens ask of the camera framework. They never touch it themselves: they hold it, load a session, and ask the
// controllers. Values go in and come out whole: whoever cancels puts the former one back.

class Popup;

// --- What lies behind and over the picture ---------------------------------------------------------

/// Colours as ids of backgrounds: "COLOR_" and rrggbbaa.
struct ColorId {
    static std::string ConvertToBgId(engine::Color color);
    /// Of 6 or 8 digits, else none.
    static std::optional<engine::Color> ParseToColor(std::string_view digits);
    /// Of a background's whole id; none for other things.
    static std::optional<engine::Color> Read(std::string_view id);
};

/// What is seen behind everything; the session's own picture when there is nothing in it.
struct Backdrop {
    /// Of the catalogue, "LOCAL_ROOM", or that of a colour.
    std::string id;
    engine::Color color;
    engine::Shared<engine::Texture> picture;
    /// The tab in which it was found.
    int keywordIndex = 0;

    static Backdrop Of(engine::Color color);
    /// Whether its id is that of a colour.
    bool IsColor() const { return ColorId::Read(id).has_value(); }
    /// Only a colour's id that ends with "00".
    bool IsTransparent() const { return IsColor() && id.ends_with("00"); }
    friend bool operator==(const Backdrop&, const Backdrop&) = default;
};

struct ColorFilter {
    std::string id;
    engine::Shared<engine::Texture> table;

    friend bool operator==(const ColorFilter&, const ColorFilter&) = default;
};

/// Each session remembers its own.
class IBgController {
public:
    virtual ~IBgController() = default;
    virtual Backdrop Background() const = 0;
    virtual void SetBackground(Backdrop background) = 0;
    /// What is seen where that is none or clear, in place of the session's own picture; nothing: that one again.
    virtual void SetEditViewColor(std::optional<engine::Color> color) = 0;
    /// The room of the user's avatar as it is now.
    virtual Backdrop RoomBackground() = 0;
};

class IFilterController {
public:
    virtual ~IFilterController() = default;
    virtual ColorFilter Filter() const = 0;
    virtual void SetFilter(ColorFilter filter) = 0;
    /// What the AR camera shows, with filter and watermark; the square from its middle.
    virtual engine::RoutineOf<engine::Image> CaptureFullScreen() = 0;
    virtual engine::RoutineOf<engine::Image> CaptureSquare() = 0;
};

class IRenderController {
public:
    virtual ~IRenderController() = default;
    virtual engine::Camera& ArCamera() const = 0;
    virtual KIVRA::BackgroundRenderer& ArCameraBg() const = 0;
    virtual void SetHashcodeWatermark(bool isShown) = 0;

    /// Background or filter have changed since the session was loaded.
    bool HasRenderDirty = false;
    bool IsBoothMode = false;
};

// --- What becomes of it ----------------------------------------------------------------------------

/// Of the live camera. Editors save by `KIVRA::Shoot`.
class IRecordController {
public:
    virtual ~IRecordController() = default;
    /// Ends after that time or with `StopRecording`. When nobody waits for it any more it ends, too, and the film belongs
    /// to `UnkeptFilms`, unless it is too short.
    virtual engine::RoutineOf<engine::Result<std::filesystem::path>> Record(double seconds,
                                                                            bool useMic) = 0;
    virtual void StopRecording() = 0;
    /// The user would rather lose it.
    virtual void DropFilm() = 0;
    /// 0 to 1 while it records, else 0.
    virtual float Progress() const = 0;
    /// How long the last film is, or is so far.
    virtual double Seconds() const = 0;
    /// How the last film or photo is turned so that it stands upright: clockwise, by quarters.
    virtual int Turn() const = 0;
    /// Turned as the phone is held. Null when there is nothing to be seen.
    virtual engine::RoutineOf<engine::Shared<engine::Texture>> Capture() = 0;
};

/// The one clock of what is edited.
class IVideoController : public KIVRA::IReplay {
public:
    using Trim = KIVRA::Trim;
    /// It plays round and round inside; `ShowAt` may go outside.
    Trim trim;

    /// Gives a photo or booths time, 0 takes it away; a video has its own.
    virtual void SetDuration(double seconds) = 0;
    /// For films, which mix it anew; null for a medium without one.
    virtual engine::Shared<engine::SoundClip> Sound() const = 0;
    /// It is read, or there is none.
    virtual bool IsSoundKnown() const = 0;
};

class IMusicController {
public:
    virtual ~IMusicController() = default;
    /// Null for none.
    virtual engine::SoundSource* MusicSource() const = 0;
    /// Plays and pauses with the session's clock.
    virtual void SetMusicSource(engine::SoundSource* source) = 0;
};

// --- What stands in it -----------------------------------------------------------------------------

class IPlacementController {
public:
    using Content = std::shared_ptr<ARContent>;

    /// Shares of the picture that a screen has covered: nobody's face comes to lie there.
    std::function<std::vector<engine::Rect>()> covered;
    /// Shares of the picture with faces that it shows: nobody comes to stand before them.
    std::vector<engine::Rect> faces;

    virtual ~IPlacementController() = default;
    /// In pixels of the screen, 0 in the middle. The first one is nearer.
    virtual engine::SceneObject& Ui2DParent() const = 0;
    virtual engine::SceneObject& Ui3DParent() const = 0;
    virtual std::vector<Content> ArObjectsOnPlane() const = 0;
    /// Null: it failed, or the user declined.
    virtual engine::RoutineOf<Content> AddObjectOnPlane(ARContent wish, bool isActive = true) = 0;
    /// The former one goes when the new one stands.
    virtual engine::RoutineOf<Content> ReplaceObjectOnPlane(Content former, ARContent wish) = 0;
    virtual void RemoveObjectOnPlane(const engine::SceneObject& object) = 0;
    virtual void SetDetectedPlaneDisplay(bool isActive) = 0;
    virtual void Reset() = 0;
};

/// What the camera asks of the media editor, which stands above it. The popups open on the screen on top.
struct IDecorationPopups {
    /// Null: these buttons do nothing, and booths are silent.
    static inline engine::Global<IDecorationPopups*> Installed;

    virtual ~IDecorationPopups() = default;
    virtual Popup* OpenSticker() = 0;
    virtual Popup* OpenBackground() = 0;
    virtual Popup* OpenFilter() = 0;
    virtual Popup* OpenMusic() = 0;
    virtual Popup* OpenText() = 0;
    virtual Popup* OpenCharacter(engine::SceneObject* chosen) = 0;
    /// Of a booth that brings some; true: it plays.
    virtual engine::RoutineOf<bool> PlayMusic(std::shared_ptr<const QuveloContent> track) = 0;
};

// --- The way to them -------------------------------------------------------------------------------

class KivraAdapter {
public:
    /// Each screen with a camera has one from `OnCreate` on. The first one makes the framework and hides the user's own
    /// avatar, the last one ends both.
    class Hold {
    public:
        Hold();
        ~Hold();
        Hold(const Hold&) = delete;
        Hold& operator=(const Hold&) = delete;
    };

    /// Answers once the session can be seen. False: there is no such session, then the former one goes on, or its medium
    /// can't be played.
    static engine::RoutineOf<bool> Load(KIVRA::Wish wish);

    /// `KivraAdapter::Get<IVideoController>()`; null while no session is loaded.
    template <typename Controller>
    static Controller* Get() {
        if (Controller* fake = *installed<Controller>) return fake;
        engine::SceneObject* session = Session();
        return session ? session->Get<Controller>() : nullptr;
    }
    /// For tests; null takes it away.
    template <typename Controller>
    static void Install(Controller* fake) {
        *installed<Controller> = fake;
    }

    /// Goes on while the screen is hidden, ends with the framework.
    static engine::RoutineHandle Start(engine::Routine routine);

private:
    static engine::SceneObject* Session();

    template <typename Controller>
    static inline engine::Global<Controller*> installed;
};
