#pragma once

#include "module/app/camera/save/QuveloNativeFeed.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/camera/screen/BasePopupPresenter.h"
#include "module/app/media-editor/decoration/EditStage.h"
#include "module/app/widgets/ToolTipManager.h"

/// Has a medium, and hands on what became of it: to the gallery and other applications, to the feed, or to the chat that
/// asked for it, which gets the file as the result.
class MediaFileEditor : public BasePopupPresenter {
public:
    enum class EditState : int32_t { SaveForLocal, SaveForShare, SaveForFeed };

    /// Set before it opens.
    KIVRA::Media MediaFile;
    std::vector<QuveloPhotoBoothCharacter> Members;

    /// Where a save goes in place of the gallery, without a watermark. Then a picture stays a picture.
    std::function<engine::Routine(engine::Ref<MediaFileEditor>, Medium)> SaveInstead;

    /// There are changes: leaving asks, saving draws anew.
    bool AskConfirmBack = false;
    /// In real time, before anything was loaded.
    double openedAt = 0;

    // Of the template: who is signed in sees one or the other.

    std::vector<engine::Ref<engine::SceneObject>> feedButton;
    std::vector<engine::Ref<engine::SceneObject>> sendButton;
    /// With `SaveInstead` the second one alone, in place of all others.
    engine::Ref<engine::SceneObject> saveButton;
    engine::Ref<engine::SceneObject> doneButton;
    int jpegQualityForFeed = 80;

    /// What the bubbles explain.
    enum Guide : int32_t { Decorating, Volumes, Cutting, LongVideos, BoothMembers };
    engine::Ref<ToolTipManager> guideBox;

    void Back();
    /// Also what was just taken: the camera is all that can bring it back.
    bool HasUnsavedWork() const override;
    std::string LossText() const override;
    void OnSave();
    void OnPosting();

    /// Whether a booth has the members that it came with.
    enum class BoothState : int32_t { none, original, change };
    void SendAnalyticsData(bool isVideo, BoothState member);

    /// A video that is larger than the feed takes, turned, or longer than a minute is made anew.
    static bool NeedsSmallerVideo(const std::filesystem::path& video);
    /// Of a video for the feed: its shorter side is that of what we save.
    static void CheckVideoSize(int32_t& width, int32_t& height, int32_t rotation);

    /// Tells that something couldn't be saved.
    static void Fail();

    void OnDestroy() override;

protected:
    void OnOpened() override;
    void OnBackKeyDown() override;
    void OnLeave() override;
    void OnChangedSticker() override;
    void Describe(AnalyticsContainer& analytics) const override;
    /// Null until the medium can be seen.
    EditStage* Stage() const { return stage_.Get(); }
    UiMode ModeOfMedium() const;
    /// One is open, in which the user edits what the clock shows.
    virtual bool HasTool() const { return false; }

private:
    static engine::Routine LoadMedium(engine::Ref<MediaFileEditor> self);
    static engine::Routine Export(engine::Ref<MediaFileEditor> self, EditState state);
    engine::RoutineOf<engine::Result<Medium>> Render(EditState state);
    bool UseWatermark() const;
    std::vector<QuveloPhotoBoothCharacter> MembersInPicture() const;
    engine::Json TellAll(bool isVideo);
    bool CanSave() const;
    void MarkKept();
    /// Empty for a photo.
    std::filesystem::path Film() const;
    /// Taken just now, and in nobody's gallery yet.
    bool IsNewPhoto() const { return Place == "camera" && stage_ && Film().empty() && !isKept_; }
    static engine::Routine PlayAgain(engine::Ref<MediaFileEditor> self);
    engine::Routine SaveForLocal(Medium medium, std::shared_ptr<void> saving);
    engine::Routine SaveForFeed(Medium medium, std::shared_ptr<void> saving);
    static engine::RoutineOf<engine::Result<>> Post(engine::Ref<MediaFileEditor> self,
                                                    UploadData data, std::filesystem::path film,
                                                    int asked);
    Medium Untouched() const;
    /// Since it was last drawn.
    bool IsChanged() const;
    bool WouldLoseChanges() const { return IsChanged() || isOnlyHere_; }
    bool IsSaving() const { return !saving_.expired(); }
    void GoBack();

    engine::Ref<EditStage> stage_;
    /// A save makes the medium smaller, though nobody has changed it; so for the phone's gallery, which takes what we have
    /// filmed as it is.
    bool isTooLarge_ = false;
    bool isTooLargeToKeep_ = false;
    /// As it was last drawn, and whether with a watermark.
    std::optional<Medium> drawn_;
    bool drewWatermark_ = false;
    /// Nowhere else: changes in `drawn_` that were to be kept or posted, or a new photo that was to be kept or found no
    /// room.
    bool isOnlyHere_ = false;
    /// Held until what is saved lies where it belongs or somebody else has it, to whatever end that comes.
    std::weak_ptr<void> saving_;
    /// It lies in the gallery, or was posted.
    bool isKept_ = false;
    /// The back key leads out, if anything does.
    bool hasPressedKey_ = false;
};
