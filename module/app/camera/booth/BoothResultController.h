#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Gesture.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"
#include "module/QUVELO.Renderer/QuveloRenderer.h"
#include "module/app/camera/booth/BoothBanner.h"
#include "module/app/camera/booth/BoothHandler.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/popup/Popup.h"

/// A booth with the avatars that the user chose. Fingers move what it shows; it can be saved, sent on and posted.
class BoothResultController : public PopupBase<bool> {
public:
    enum class SaveType : int32_t { None, Share, Upload };

    /// Where the picture may stand, and the picture, which has the booth's shape.
    engine::Ref<engine::SceneObject> frame;
    engine::Ref<engine::Picture> resultImage;
    /// Helps to place things while fingers move them.
    engine::Ref<engine::SceneObject> gridView;
    engine::Ref<engine::Toggle> hashCodeWatermarkToggle;
    engine::Ref<BoothBanner> banner;
    /// Not for special editions.
    std::vector<engine::Ref<engine::SceneObject>> specialEditionHides;

    // Set before it opens.

    QuveloBoothContent content;
    std::vector<QuveloPhotoBoothCharacter> characters;
    std::string HashTag;
    bool specialEdition = false;

    /// A page over the caller. Null when there is none.
    static BoothResultController* ShowBoothResult(QuveloBoothContent content,
                                                  std::vector<QuveloPhotoBoothCharacter> characters,
                                                  std::string hashTag,
                                                  engine::SceneObject* lastPage = nullptr);

    // Its buttons.

    void ChangeMembers();
    void Save() { Start(OnSave(SaveType::None)); }
    void Share();
    void Upload();
    void ToggleWatermark();
    void CloseResult() { Close(); }

    Quvelo::QuveloBooth* Booth() const { return shown_ ? shown_->Booth() : nullptr; }

    void OnStart() override;
    void OnLateFrame() override { Fit(); }

protected:
    void OnOpened() override;
    void OnClosing() override;
    void OnBackKeyDown() override {}

private:
    /// Else it stands still.
    bool IsVideo() const;
    void ListenToFingers();
    void OnGesture(engine::Gesture& gesture);

    using Characters = std::vector<QuveloPhotoBoothCharacter>;
    /// The former booth goes when this one stands.
    engine::Routine RenderBooth(Characters members);
    engine::RoutineOf<std::shared_ptr<Quvelo::QuveloRendering>> Render(Characters members);
    engine::Routine ShowNotice();
    /// A photo stands still: it is drawn when something has changed.
    void Draw();
    void Fit();

    engine::Routine OnSave(SaveType type);
    engine::Routine Keep(Medium medium);
    engine::RoutineOf<std::optional<Medium>> TakeMedium(SaveType type);
    engine::RoutineOf<engine::Result<std::filesystem::path>> Film(Medium::MediaType type,
                                                                  std::string progress);
    engine::Routine UploadMedia(Medium medium);
    using Texts = std::vector<std::pair<std::string, std::string>>;
    void Report(const std::string& event, const Texts& more) const;

    /// Everything else of the scene, while this is open.
    std::vector<engine::Ref<engine::Component>> resting_;
    std::shared_ptr<Quvelo::QuveloRendering> shown_;
    engine::Ref<engine::SceneObject> watermark_;
    std::unique_ptr<BoothTransformHandler> transformHandler_;
    engine::Ref<engine::Gesture> drag_;
    engine::Ref<engine::Gesture> pinch_;
    engine::Ref<engine::Gesture> twist_;
    /// Where they stood when the last one came or went.
    struct {
        engine::Vector2 moved;
        float scale = 1;
        float turned = 0;
    } began_;
    /// Of the last one.
    engine::Vector2 filmSize_;
    bool isFirstRender_ = true;
    bool isSaving_ = false;
};
