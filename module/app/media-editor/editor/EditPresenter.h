#pragma once

#include <functional>

#include "engine/ui/Picture.h"
#include "module/app/camera/screen/QuveloCameraController.h"
#include "module/app/media-editor/decoration/DecoItemManager.h"
#include "module/app/media-editor/editor/BoothLoading.h"
#include "module/app/media-editor/timeline/EditTimeline.h"

/// The editor of photos, videos and booths: the picture above, tools below.
class EditPresenter : public MediaFileEditor {
public:
    // Of the template.

    /// What the tools leave.
    engine::Ref<engine::SceneObject> room;
    /// Shows the picture there, as large as it fits.
    engine::Ref<engine::Picture> previewImage;
    engine::Ref<engine::SceneObject> deleteButton;
    engine::Ref<engine::SceneObject> musicTool;
    engine::Ref<EditTimeline> timeline;

    void OnTrimming();
    void OnSticker();
    void OnText();
    void OnMusic();
    void OnCharacter();
    void OnFilter();
    void OnBackground();
    void OnBorder();
    void OnVolume();
    void OnDelete();

    void AddPopup(Popup& popup) override;

    /// Calls back with an editor that isn't open yet; with none, once the user knows why.
    static void OpenGallery(const std::string& file, const std::string& hashTag,
                            std::function<void(Popup*)> opened);
    /// What the camera has taken. Not open yet.
    static PopupBase<std::string>* OpenShot(const QuveloCameraController::Shot& shot);
    /// Not open yet. A booth that can't be had closes it, once the user knows.
    static EditPresenter* OpenBooth(const QuveloBoothContent& booth,
                                    std::vector<QuveloPhotoBoothCharacter> members,
                                    const std::string& hashTag);

protected:
    void OnBackKeyDown() override;
    void OnChangedSticker() override;
    bool HasTool() const override { return timeline->HasTool(); }

private:
    static engine::Routine TellAndGiveUp(std::string key, std::function<void(Popup*)> opened);
    void ShowPreview();
    engine::Vector4 RoomMargins() const;
    float SheetHeight() const;
    engine::Vector2 PictureSize() const;
    float ScaleInto(engine::Vector2 space) const;
    void GiveTimeFor(double seconds);
    void ConnectGuides();
    void MakeRoomForBackground(Popup& popup);
    void ChangeTapped(engine::SceneObject& thing);
    engine::Rect PreviewOnScreen() const;

    /// As it was before a tap.
    engine::Ref<engine::SceneObject> chosen_;
};
