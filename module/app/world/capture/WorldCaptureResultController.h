#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "engine/graphics/Texture.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/video/VideoPlayer.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/UnsavedWork.h"
#include "module/app/world/capture/FeedPost.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A picture or film wasn't saved: as the phone is full, or for the reason in that text.
void TellNotSaved(std::string_view text = "QW_Toast_Capture_NotSaved");

/// A picture or film of the world, and what can be done with it: kept, sent on, posted, or shown to the room.
class WorldCaptureResultController : public WorldBasePopup, public UnsavedWork {
public:
    /// Somebody else's picture can only be looked at.
    enum class Mode : int32_t { Normal, MyShare, OtherShare };

    /// The picture or film stands in the middle of this one, as large as it fits in.
    engine::Ref<engine::SceneObject> frame;
    engine::Ref<engine::Picture> resultPreviewImage;
    engine::Ref<engine::VideoPlayer> resultPreviewVideo;
    engine::Ref<engine::SceneObject> videoTimerPanel;
    engine::Ref<engine::Label> videoTimerText;
    engine::Ref<engine::Label> sharerNameText;
    engine::Ref<engine::SceneObject> saveButton, editButton, shareButton, ingameShareButton,
        feedButton;

    // --- One of these before it opens

    /// Whom a post of it mentions: those on it, unless they are named.
    void ShowPicture(engine::Shared<engine::Texture> picture, ICapture::ContentType type,
                     std::vector<std::string> mentions = {});
    /// On its way into its file. Without one it closes again.
    void ShowFilm(engine::Answer<std::filesystem::path> film, ICapture::ContentType type);
    /// By a user, who may be the one in front of it.
    void ShowShared(engine::Shared<engine::Texture> picture, const std::string& user);

    Mode mode() const { return mode_; }
    /// Not while somebody asks the user something.
    void SetInteractable(bool isInteractable);
    bool HasUnsavedWork() const override;
    std::string LossText() const override;
    /// What the user hasn't kept yet stays: it can't be taken again.
    void TakeAway() override;
    /// Asks before that is lost.
    void OnCancel() override;

    // --- Its buttons

    void SaveCaptureImage() {
        if (saving_.Done()) saving_ = Start(Save(false));
    }
    /// And goes on in the maker's camera application, which opens its album.
    void SaveCaptureImageWithTarnel() {
        if (saving_.Done()) saving_ = Start(Save(true));
    }
    void ShareCaptureImage() { Start(SendOn()); }
    void IngameShareCaptureImage() { Start(ShowToRoom()); }
    void OnClickUploadFeed();
    void ReplayVideo();

    void OnStart() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    engine::Routine PlayFilm();
    static engine::Routine AskToCancel(engine::Ref<WorldCaptureResultController> self);
    /// Empty until it is there.
    std::filesystem::path File() const;
    void Refresh();
    void Fit();
    /// "" when it can't be written, which the user hears.
    engine::RoutineOf<std::string> Write(std::filesystem::path folder) const;
    engine::Routine Save(bool openWithTarnel);
    engine::Routine SendOn();
    engine::Routine ShowToRoom();
    /// Goes on when the screen is left.
    static engine::Routine Post(engine::Ref<WorldCaptureResultController> self,
                                FeedPost::Content content);

    engine::Shared<engine::Texture> picture_;
    /// None for pictures.
    std::optional<engine::Answer<std::filesystem::path>> film_;
    ICapture::ContentType type_{};
    Mode mode_ = Mode::Normal;
    std::string sharer_;
    /// Who else is on the picture.
    std::vector<std::string> mentions_;
    bool isPosted_ = false;
    /// In the album, a picture. Of films somebody else knows it.
    bool isSaved_ = false;
    engine::RoutineHandle saving_;
    /// While it is posted.
    std::optional<Loading::LoadingScope> posting_;
};

}  // namespace QuveloWorld
