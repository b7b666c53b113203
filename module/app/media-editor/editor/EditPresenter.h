#pragma once

#include <functional>

#include "engine/ui/Picture.h"
#include "module/app/media-editor/decoration/DecoItemManager.h"
#include "module/app/media-editor/editor/MediaFileEditor.h"

/// The editor of photos and videos: the picture above, tools below.
class EditPresenter : public MediaFileEditor {
public:
    // Of the template.

    /// Shows the picture, as large as it fits into its parent.
    engine::Ref<engine::Picture> previewImage;
    engine::Ref<engine::SceneObject> deleteButton;

    void OnSticker();
    void OnText();
    void OnFilter();
    void OnBackground();
    void OnBorder();
    void OnVolume();
    void OnDelete();

    /// Calls back with an editor that isn't open yet; with none, once the user knows why.
    static void OpenGallery(const std::string& file, const std::string& hashTag,
                            std::function<void(Popup*)> opened);

protected:
    void OnChangedSticker() override;

private:
    static engine::Routine TellAndGiveUp(std::string key, std::function<void(Popup*)> opened);
    void ShowPreview();
    void OnStartedDecoModel(engine::SceneObject& object, double seconds);
    engine::Rect PreviewOnScreen() const;
};
